import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { showText } from '@/core/base/messages'
import { useChosenShades } from './useChosenShades'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))
vi.mock('@/core/base/messages', () => ({ showText: vi.fn(), whileBusy: (_: string, work: () => unknown) => work() }))

const row = (id: number) => ({ id, name: `颜色${id}`, status: 1 })
const said = () => vi.mocked(showText).mock.calls.map(([text]) => text)
const answer = (answers: Record<number, boolean>) =>
  vi.mocked(httpRequest).mockResolvedValueOnce({
    statusCode: 1,
    object: { properties: Object.entries(answers).map(([colorId, canHide]) => ({ colorId, canHide })) }
  })

function opened(ids: number[], state = 'edit') {
  const shades = useChosenShades('color', () => ({ state, goodsSn: 'W1', originalIds: [1, 2, 3] }))
  shades.open({ list: ids.map(row), canHideMap: {}, hideCheckCache: {} })
  const now = () => [shades.enabled.value.map(({ id }) => id), shades.stopped.value.map(({ id }) => id)]
  return { shades, now }
}
beforeEach(() => void vi.clearAllMocks())

test('new goods lose any colour without a question, the last one too', async () => {
  const { shades, now } = opened([1], 'add')
  await shades.toggle(row(1))
  expect(now()).toEqual([[], []])
  expect(httpRequest).not.toHaveBeenCalled()
})

test('what has been in stock is stopped; the answer is remembered, and one colour stays', async () => {
  const { shades, now } = opened([1, 2])
  answer({ 1: false })
  await shades.toggle(row(1))
  expect(now()).toEqual([[2], [1]])
  await shades.toggle(row(2))
  expect(said()).toEqual(['停用成功', '商品颜色不能全部停用'])
  await shades.toggle(row(1))
  await shades.toggle(row(1))
  expect(now()).toEqual([[2], [1]])
  expect(httpRequest).toHaveBeenCalledTimes(1)
})

test.each([
  ['fails', () => vi.mocked(httpRequest).mockRejectedValueOnce(new Error('no network'))],
  ['is refused', () => vi.mocked(httpRequest).mockResolvedValueOnce({ statusCode: 0 })]
])('a check that %s takes nothing away, and the next try asks again', async (_name, fail) => {
  vi.spyOn(console, 'error').mockReturnValue()
  const { shades, now } = opened([1, 2])
  fail()
  await shades.toggle(row(1))
  expect(now()).toEqual([[1, 2], []])
  expect(said()).toEqual(['停用检查失败，请重试'])
  answer({ 1: true })
  await shades.toggle(row(1))
  expect(now()).toEqual([[2], []])
})

test('an answer that comes after the picker was opened anew changes nothing', async () => {
  const { shades, now } = opened([1, 2])
  answer({ 1: true })
  const late = shades.toggle(row(1))
  shades.open({ list: [1, 2].map(row), canHideMap: {}, hideCheckCache: {} })
  await late
  expect(now()).toEqual([[1, 2], []])
})

test('a whole group: saved colours of other groups stay, and what is dropped goes or is stopped', async () => {
  const { shades, now } = opened([1, 2, 3, 8])
  shades.chooseAll([2, 4].map(row))
  expect(now()).toEqual([[1, 3, 2, 4], []])
  answer({ 1: true, 2: false })
  await shades.dropAll([1, 2, 4].map(row))
  expect(now()).toEqual([[3], [2]])
  expect(said()).toEqual(['部分颜色停用成功'])
  shades.chooseAll(Array.from({ length: 28 }, (_, id) => row(id)))
  expect(said().at(-1)).toBe('选择的颜色过多，请减少勾选的颜色！')
})
