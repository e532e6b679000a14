import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest, type RequestDescription } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { type ReadGoods, type TagGoods, useTagGoods } from './tagGoods'
import { type Tags, useTags } from './tags'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/log')

/** What the backend sells, by bar code. */
const GOODS: Record<string, object> = {
  S1: { goodsSn: 'A', colorId: 1, sizeId: 1, name: '衬衫' },
  S2: { goodsSn: 'A', colorId: 1, sizeId: 2, name: '衬衫' },
  '690000000001': { goodsSn: 'B', colorId: 0, sizeId: 0, name: '帽子' }
}
let asked: string[][]
let answer: (codes: string[]) => unknown
const found = (codes: string[]) => ({
  optionList: codes.flatMap((code) => (GOODS[code] ? { ...GOODS[code], skuBarCode: code } : []))
})

let tags: Tags
let goods: TagGoods
let document: string[]
const addGoodsList = vi.fn((list: ReadGoods[]) => {
  document.push(...list.map(({ goodsSn, sizeId, rfidQuantity }) => `${goodsSn}-${sizeId} × ${rfidQuantity}`))
})
const failed = vi.fn()
/** So many tags of each bar code. */
function read(codes: Record<string, number>) {
  const rows = Object.entries(codes).flatMap(([skuCode, count]) =>
    Array.from({ length: count }, (_, no) => ({ epc: `${skuCode}-${no}`, unicode: `${skuCode}00${no}`, skuCode }))
  )
  tags.ingestTagRows(rows)
  goods.scheduleBarcodeFlush()
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  asked = []
  document = []
  answer = found
  vi.mocked(httpRequest).mockImplementation(async ({ data, params }: RequestDescription) => {
    const codes = (data as { skuBarCodes?: string[] }).skuBarCodes ?? [(params as { searchKey: string }).searchKey]
    asked.push(codes)
    return answer(codes) as never
  })
  tags = useTags()
  goods = useTagGoods({ tags, addGoodsList, log: vi.fn(), failed })
})

test('a basket is asked for together, and stands in the document by colour and size', async () => {
  read({ S1: 2 })
  await vi.advanceTimersByTimeAsync(150)
  read({ S1: 3, S2: 1 })
  await vi.advanceTimersByTimeAsync(50)
  expect(asked).toEqual([['S1', 'S2']])
  expect(document).toEqual(['A-1 × 3', 'A-2 × 1'])
  expect(tags.state).toMatchObject({ matched: 4, unmatched: 0 })
  expect([tags.state.coveredMap.A, failed.mock.calls.length]).toEqual([4, 0])
})

test('twenty tags don’t wait for more', async () => {
  read({ S1: 20 })
  await vi.advanceTimersByTimeAsync(0)
  expect(document).toEqual(['A-1 × 20'])
})

test('what the tag system calls otherwise is found by the tag’s own code; the rest is named, and can be tried again', async () => {
  tags.ingestTagRows([{ epc: 'E', unicode: '69000000000100007', skuCode: 'X1' }])
  read({ X2: 1 })
  await vi.advanceTimersByTimeAsync(200)
  expect(document).toEqual(['B-0 × 1'])
  expect(tags.state).toMatchObject({ matched: 1, unmatched: 1, retryableCount: 1 })
  expect(failed).toHaveBeenCalledTimes(1)

  const success = vi.spyOn(messages, 'showSuccess').mockImplementation(() => {})
  GOODS.X2 = { goodsSn: 'C', colorId: 0, sizeId: 0 }
  await goods.retryFailed()
  expect(success).toHaveBeenCalledWith('已加入 1 件商品')
  expect(document).toEqual(['B-0 × 1', 'C-0 × 1'])
  delete GOODS.X2
})

test('goods that are known don’t wait for a tag that has none', async () => {
  answer = (codes) => (codes.includes('S1') ? found(codes) : new Promise(() => {}))
  read({ S1: 1, X1: 1 })
  await vi.advanceTimersByTimeAsync(200)
  expect([document, tags.state.matched]).toEqual([['A-1 × 1'], 1])
})

test('without a list of many, each bar code is asked for by itself', async () => {
  answer = (codes) => (codes.length > 1 ? { optionList: '<html>' } : found(codes))
  read({ S1: 1, S2: 1 })
  await vi.advanceTimersByTimeAsync(200)
  expect(asked).toEqual([['S1', 'S2'], ['S1'], ['S2']])
  expect(document).toEqual(['A-1 × 1', 'A-2 × 1'])
})

test('a backend that is away is asked four times, then only when the round ends or the cashier asks', async () => {
  answer = () => Promise.reject(new Error('offline'))
  read({ S1: 1 })
  await vi.advanceTimersByTimeAsync(60_000)
  const tries = asked.length
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked.length).toBe(tries)
  await goods.drainPendingBarcodes()
  expect(tags.state).toMatchObject({ queryFailed: 1, retryableCount: 1, matched: 0 })

  answer = found
  tags.requeueFailed()
  await goods.drainPendingBarcodes()
  expect(document).toEqual(['A-1 × 1'])
})

test('a document that can’t take the goods is given them again', async () => {
  addGoodsList.mockImplementationOnce(() => {
    throw new Error('busy')
  })
  read({ S1: 1 })
  await vi.advanceTimersByTimeAsync(200)
  expect([document, tags.state.matched]).toEqual([[], 0])
  await vi.advanceTimersByTimeAsync(200)
  expect([document, tags.state.matched]).toEqual([['A-1 × 1'], 1])
})

test('what was still being looked up when the sale ended is not for the next customer', async () => {
  let reply: (found: object) => void
  answer = () => new Promise((resolve) => (reply = resolve))
  read({ S1: 1 })
  await vi.advanceTimersByTimeAsync(200)
  tags.clear()
  goods.reset()
  reply!(found(['S1']))
  answer = found
  read({ S2: 1 })
  await vi.advanceTimersByTimeAsync(200)
  expect(document).toEqual(['A-2 × 1'])
  expect(tags.state).toMatchObject({ matched: 1 })
})
