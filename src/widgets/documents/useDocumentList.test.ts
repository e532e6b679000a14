import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { ServerConfig } from '@/core/base/serverConfig'
import { useDocumentList, type DocumentQuery } from './useDocumentList'

type Filter = { supplierId: string }
const getPage = vi.fn(async (_query: DocumentQuery<Filter>, page: number) => ({
  rows: [{ sn: `JH${page}` }],
  page,
  totalPage: 2
}))
const getTotals = vi.fn(async (_query: DocumentQuery<Filter>) => ({ statusCode: 1, count: 2 }))

beforeEach(() => vi.clearAllMocks())
afterEach(() => vi.useRealTimers())
const listOf = (undoneIsFilter = true) =>
  effectScope().run(() =>
    useDocumentList<{ sn: string }, Filter, { count: number }>({
      noFilter: () => ({ supplierId: '' }),
      sidx: 'businessTime',
      undoneIsFilter,
      getPage,
      getTotals
    })
  )!
const askedFor = () => getPage.mock.calls.map(([{ supplierId, orderStatus }, page]) => [supplierId, orderStatus, page])

test('filters count from 查询 on, for all pages and the totals; 清除 alone changes nothing on show', async () => {
  const documents = listOf()
  documents.startAnew()
  documents.form.value.supplierId = '7'
  documents.showRevokeOrder.value = true
  documents.filterHandler()
  await vi.waitFor(() => expect(documents.list.tableOption.loading).toBe(false))
  documents.resetFilterForm()
  expect(documents.isFiltered.value).toBe(false)
  await documents.list.getList()
  expect(askedFor()).toEqual([
    ['', 2, 1],
    ['7', 9, 1],
    ['7', 9, 2]
  ])
  expect(documents.totals.value).toMatchObject({ count: 2 })
  expect(getTotals).toHaveBeenLastCalledWith(expect.objectContaining({ supplierId: '7', orderStatus: 9 }))

  // What isn't known is no zero.
  getTotals.mockRejectedValueOnce(new Error('no network'))
  await documents.refresh()
  expect(documents.totals.value).toBeUndefined()
  expect(askedFor().at(-1)).toEqual(['', 9, 1])
})

test('where undone documents are a list of their own, 清除 stays in it', () => {
  const documents = listOf(false)
  documents.showRevokeOrder.value = true
  expect(documents.isFiltered.value).toBe(false)
  documents.resetFilterForm()
  expect(documents.showRevokeOrder.value).toBe(true)
})

test('a scanned number opens its document, unless something else was opened meanwhile', async () => {
  const documents = listOf()
  await nextTick()
  const scan = (code: string) => ServerConfig.scannerCallbackFunction!(code)
  await scan('JH1')
  expect(documents.searchKey.value).toBe('JH1')
  expect(documents.opened.value).toEqual({ sn: 'JH1' })
  documents.opened.value = undefined
  const found = scan('JH1')
  documents.isAdding.value = true
  await found
  expect(documents.opened.value).toBeUndefined()
})

test('a scanned number that is found only after 查询 opens then', async () => {
  const documents = listOf()
  await nextTick()
  getPage.mockResolvedValueOnce({ rows: [], page: 1, totalPage: 1 })
  await ServerConfig.scannerCallbackFunction!('JH1')
  expect(documents.opened.value).toBeUndefined()
  documents.filterHandler()
  await vi.waitFor(() => expect(documents.opened.value).toEqual({ sn: 'JH1' }))
})

test('what is booked after midnight is seen, whatever number was looked for; filters stay', async () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 23) })
  const documents = listOf()
  documents.startAnew()
  documents.form.value.supplierId = '7'
  documents.filterHandler()
  documents.searchKey.value = 'JH0'
  vi.setSystemTime(new Date(2026, 2, 11, 1))
  documents.booked()
  const [query] = getPage.mock.lastCall!
  expect(query).toMatchObject({ searchKey: '', supplierId: '7', endTime: new Date(2026, 2, 11, 23, 59, 59, 999) })
})

test('a visit shows what 查询 or 清除 has left, and nothing that 取消 has dropped; the filter button says so', () => {
  const documents = listOf()
  documents.showRevokeOrder.value = true
  documents.filterHandler()
  documents.showRevokeOrder.value = false
  documents.form.value.supplierId = '7'
  documents.visit()
  expect([documents.form.value.supplierId, documents.isFiltered.value]).toEqual(['7', true])
  documents.resetFilterForm()
  documents.form.value.supplierId = '7'
  documents.visit()
  expect(documents.isFiltered.value).toBe(false)
  expect(askedFor()).toEqual([
    ['', 9, 1],
    ['', 9, 1],
    ['', 2, 1]
  ])
})
