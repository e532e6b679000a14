import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { setAliLog } from '@/core/base/log'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { useHomeScan } from './useHomeScan'

vi.mock('@/core/base/log', async (original) => ({ ...(await original<object>()), setAliLog: vi.fn(async () => {}) }))
vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

const [WHITE, S, M] = [1, 1, 2]
const stock = (storehouseId: number, sizeId: number, number: number) => ({
  storehouseId,
  storehouseName: `仓${storehouseId}`,
  colorId: WHITE,
  sizeId,
  number
})
const replies: Record<string, () => unknown> = {}
const stockFound = () => vi.waitFor(() => expect(lookup.scanPopupState.stockInfo).toBeDefined())
let lookup: ReturnType<typeof useHomeScan>
const scan = (code: string) => ServerConfig.scannerCallbackFunction?.(code)

beforeEach(() => {
  localStorage.clear()
  vi.mocked(setAliLog).mockClear()
  appStore.commit('user/SET_USER_LOGIN_INFO', {
    userVO: { id: 7, cid: 1 },
    accessResource: ['goodsStoredView']
  } as never)
  const goods = { id: 5, goodsSn: 'T1', name: 'T恤', skuBarCode: '690', skuColorId: WHITE, skuSizeId: M }
  replies.searchGoodsForApp = () => ({ statusCode: 1, object: { optionList: [goods] } })
  replies.getGoodsStoredCountInfo = () => [stock(1, S, 4), stock(2, S, 1), stock(2, M, 2)]
  replies.goodsMedias = () => ({ statusCode: 1, goodsAlbumList: [] })
  vi.mocked(httpRequest).mockImplementation(
    async ({ url }) => Object.entries(replies).find(([name]) => url.includes(name))![1]() as never
  )
  lookup = useHomeScan()
  lookup.startHomeScanListen()
})
afterEach(() => lookup.stopHomeScanListen())

test('a piece that this warehouse never had is shown where it is; all of them together only when asked for', async () => {
  scan('690')
  await stockFound()
  const { scanPopupState: state } = lookup
  expect(state).toMatchObject({
    selectedStorehouseId: 2,
    stockInfo: { number: 3, list: [{ sizeId: M }, { sizeId: S }] }
  })
  expect(state.autoStorehouseTip).toBe('本仓无此规格，已切到有该规格记录的仓库：仓2')
  lookup.setScanMergeStock(true)
  expect(state.stockInfo).toMatchObject({
    number: 7,
    list: [
      { sizeId: M, number: 2 },
      { sizeId: S, number: 5 }
    ]
  })

  lookup.closeHomeScanPopup()
  scan('T1')
  await stockFound()
  expect(state).toMatchObject({ mergeStock: true, highlightColorId: undefined })
})

test('payment codes go to no log; a closed lookup shows nothing any more', async () => {
  scan('134567890123456789')
  scan('dropped meanwhile')
  lookup.closeHomeScanPopup()
  await new Promise((resolve) => setTimeout(resolve))
  expect(lookup.scanPopupState).toMatchObject({ visible: false, goodsList: [] })
  expect(JSON.stringify(vi.mocked(setAliLog).mock.calls)).not.toMatch(/1345|dropped/)
})

test('stock that failed can be asked for again', async () => {
  const found = replies.getGoodsStoredCountInfo!
  replies.getGoodsStoredCountInfo = () => ({ statusCode: 0, content: '仓库盘点中' })
  scan('T1')
  await stockFound()
  expect(lookup.scanPopupState).toMatchObject({ stockLoadFailed: true, stockErrorMessage: '仓库盘点中' })
  replies.getGoodsStoredCountInfo = found
  lookup.retryScanStock()
  await stockFound()
  expect(lookup.scanPopupState).toMatchObject({ stockLoadFailed: false, stockInfo: { number: 4 } })
})

test('other searches name list and picture in other ways; without an album the goods have their own picture', async () => {
  const goods = { id: 5, goodsSn: 'T1', goodsName: 'T恤', imgUrl: 'https://pictures.example/1.png' }
  replies.searchGoodsForApp = () => ({ statusCode: 1, rows: [goods] })
  scan('T1')
  await stockFound()
  const picture = goods.imgUrl
  expect(lookup.scanPopupState.goodsList).toMatchObject([{ goodsName: 'T恤', imageURL: picture }])
  expect(lookup.scanPopupState.albumImages).toEqual([picture])

  replies.goodsMedias = () => ({
    statusCode: 1,
    object: { goodsAlbumList: [{ imgUrl: 'b' }, { imgUrl: 'a', type: 1 }] }
  })
  scan('T1')
  await vi.waitFor(() => expect(lookup.scanPopupState.albumImages).toEqual(['a', 'b']))
})
