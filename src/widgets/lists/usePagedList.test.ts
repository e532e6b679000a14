import { expect, test, vi } from 'vitest'
import { refused } from '@/core/base/backend/reply'
import { showFail } from '@/core/base/messages'
import { fromRows, usePagedList, type Page } from './usePagedList'
import { useSummedList } from './useSummedList'

vi.mock('@/core/base/messages')

/** A backend whose replies the test lets go one by one. */
const slowBackend = () => {
  const waiting: {
    page: number
    reply: (rows: string[], totalPage?: number) => Promise<void>
    fail: () => Promise<void>
  }[] = []
  const nextTurn = () => new Promise<void>((resolve) => setTimeout(resolve))
  const fetchPage = (page: number) =>
    new Promise<Page<string>>((resolve, reject) =>
      waiting.push({
        page,
        reply: (rows, totalPage = 3) => (resolve({ rows, page, totalPage }), nextTurn()),
        fail: () => (reject(new Error('no network')), nextTurn())
      })
    )
  return { waiting, fetchPage }
}

test('pages are appended until the last one, and a failed page keeps the rows and can be asked for again', async () => {
  const { waiting, fetchPage } = slowBackend()
  const list = usePagedList(fetchPage)
  void list.getList()
  void list.getList()
  expect(waiting).toHaveLength(1)
  await waiting[0]!.reply(['a'], 2)
  void list.getList()
  await waiting[1]!.fail()
  expect(list.tableOption).toMatchObject({ list: ['a'], fail: true, loading: false })
  void list.getList()
  await waiting[2]!.reply(['b'], 2)
  expect(waiting.map(({ page }) => page)).toEqual([1, 2, 2])
  expect(list.tableOption).toMatchObject({ list: ['a', 'b'], fail: false })
  expect(list.finished).toBe(true)
})

test('what an older filter brings changes nothing, whether it comes early, late or not at all', async () => {
  const { waiting, fetchPage } = slowBackend()
  const list = usePagedList(fetchPage)
  const loads = [list.restartList(), list.restartList(), list.restartList()]
  await waiting[0]!.fail()
  expect(list.tableOption).toMatchObject({ fail: false, loading: true })
  await waiting[2]!.reply(['new'])
  await waiting[1]!.reply(['old'])
  expect(list.tableOption).toMatchObject({ list: ['new'], loading: false })
  expect(await Promise.all(loads)).toEqual([false, false, true])

  void list.renewList()
  void list.restartList()
  await waiting[4]!.reply(['newest'])
  await waiting[3]!.reply(['new'])
  expect(list.tableOption.list).toEqual(['newest'])
})

test('at an opening the rows stay until as many fresh ones are there, and when those never come', async () => {
  const { waiting, fetchPage } = slowBackend()
  const list = usePagedList(fetchPage)
  void list.getList()
  await waiting[0]!.reply(['a'])
  void list.getList()
  await waiting[1]!.reply(['b'])
  void list.renewList()
  await waiting[2]!.reply(['new'])
  // Meanwhile somebody has scrolled to the end.
  void list.getList()
  await waiting[3]!.reply(['a'])
  expect(list.tableOption).toMatchObject({ list: ['a', 'b'], pagination: { page: 2 } })
  await waiting[4]!.reply(['b'])
  expect(list.tableOption).toMatchObject({ list: ['new', 'a', 'b'], pagination: { page: 3 }, loading: false })
  expect(waiting.map(({ page }) => page)).toEqual([1, 2, 1, 2, 3])

  void list.renewList()
  await waiting[5]!.fail()
  expect(list.tableOption).toMatchObject({ list: ['new', 'a', 'b'], fail: false })
})

test('what was saved far down shows before the pages above it are there, and nothing stands twice meanwhile', async () => {
  const { waiting, fetchPage } = slowBackend()
  const list = usePagedList(fetchPage)
  for (const [index, rows] of [['a', 'b'], ['c', 'd'], ['e']].entries()) {
    void list.getList()
    await waiting[index]!.reply(rows)
  }
  void list.renewList((row) => row === 'd')
  // Another one has come to the list's head, and all have moved on.
  await waiting[3]!.reply(['b', 'D'])
  expect(list.tableOption.list).toEqual(['a', 'b', 'D', 'e'])
  await waiting[4]!.reply(['new', 'a'])
  await waiting[5]!.reply(['c', 'e'])
  expect(list.tableOption.list).toEqual(['new', 'a', 'b', 'D', 'c', 'e'])
  expect(waiting.map(({ page }) => page)).toEqual([1, 2, 3, 2, 1, 3])
})

test('a refused page says why, and can be asked for again', async () => {
  const reply = { page: 1, total: 1, records: 1, rows: ['LS1'] }
  const ask = vi.fn(async () => reply).mockResolvedValueOnce({ statusCode: 0, content: '没有权限' } as never)
  const { getList, tableOption } = usePagedList(() => ask().then(fromRows))
  await getList()
  expect(showFail).toHaveBeenCalledExactlyOnceWith('没有权限')
  expect(tableOption).toMatchObject({ list: [], fail: true })
  await getList()
  expect(tableOption).toMatchObject({ list: ['LS1'], fail: false })
})

test('sums that failed along with the rows come with them at the next try, where older ones stay on show, too', async () => {
  const failure = refused({ statusCode: 0, content: '系统繁忙' })
  const sums = (sum: number) => ({ statusCode: 1, sum })
  const getPage = vi.fn().mockResolvedValue({ rows: [{}], page: 1, totalPage: 1 })
  const getTotals = vi.fn().mockResolvedValue(sums(9))
  const { list, totals, restart } = useSummedList(() => ({}), { getPage, getTotals, keepsTotals: true })
  await restart()
  getPage.mockRejectedValueOnce(failure)
  getTotals.mockRejectedValueOnce(failure).mockResolvedValue(sums(5))
  await restart()
  expect(totals.value).toEqual(sums(9))
  await list.getList()
  expect([list.tableOption.list.length, totals.value]).toEqual([1, sums(5)])
  expect(getTotals).toHaveBeenCalledTimes(3)
})
