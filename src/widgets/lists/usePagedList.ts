import { computed, reactive, toRaw } from 'vue'
import type { OptionListPage, RowsPage } from '@/api/replies'
import { accepted, refusalText } from '@/core/base/backend/reply'
import { unsay } from '@/core/base/backend/request'
import { latest } from '@/core/base/latest'
import { showFail } from '@/core/base/messages'

/** One page of any list, whatever the backend calls its parts. */
export interface Page<T> {
  rows: T[]
  /** This page, from 1, and how many there are. */
  page: number
  totalPage: number
  /** Rows in all pages together, where the backend tells. */
  total?: number
}

export function fromRows<T>(reply: RowsPage<T>): Page<T> {
  const { rows, page, total, records } = accepted(reply)
  return { rows: rows ?? [], page: Number(page) || 1, totalPage: Number(total) || 0, total: Number(records) || 0 }
}
export function fromOptions<T>(reply: OptionListPage<T>): Page<T> {
  const { optionList, currentPage, totalPage, totalCount } = accepted(reply)
  return {
    rows: optionList ?? [],
    page: Number(currentPage) || 1,
    totalPage: Number(totalPage) || 0,
    total: Number(totalCount) || 0
  }
}

/**
 * The list that loads page by page: behind every table and every searchable drop-down.
 *
 *   const suppliers = usePagedList((page) => getSupplierListData({ page, ...filter }).then(fromRows))
 *   onReopened(suppliers.renewList)
 *   <lh-table v-bind="suppliers.table" pull-refresh :column="columns" />
 *
 * A load that a newer one has replaced changes nothing any more, however late its reply comes: the load gives false, and
 * what fetchPage does besides, with totals or a notice, asks isNewest first. It also gets the rows of the pages before.
 */
export function usePagedList<T>(
  fetchPage: (page: number, isNewest: () => boolean, before: readonly T[]) => Promise<Page<T>>
) {
  const tableOption = reactive({
    /** The last page loaded (0 before the first), the pages there are, and the rows in all of them. */
    pagination: { page: 0, totalPage: 1, total: 0 },
    /** The rows of all pages loaded so far. */
    list: [] as T[],
    loading: false,
    /** The list starts again while its rows are still on show. */
    refreshing: false,
    /** The last load failed: the list shows its retry line. */
    fail: false
  })
  const finished = computed(() => tableOption.pagination.page >= tableOption.pagination.totalPage)
  const newest = latest()

  /** How many rows there are up to the end of each page. */
  let ends: number[] = []
  /** While fresh rows are on their way to take the place of those on show: how many pages of them. */
  let renewed = 0

  function tell(error: unknown) {
    // Of a request that failed the user has been told already.
    const refusal = refusalText(error)
    if (refusal) showFail(refusal)
  }

  async function loadNext() {
    const isNewest = newest()
    renewed = 0
    tableOption.fail = false
    try {
      const next = tableOption.pagination.page + 1
      const shown = next > 1 ? (toRaw(tableOption.list) as T[]) : []
      const { rows, page, totalPage, total = 0 } = await fetchPage(next, isNewest, shown)
      if (!isNewest()) return false
      const before = page > 1 ? toRaw(tableOption.list) : []
      tableOption.list = [...before, ...rows] as typeof tableOption.list
      tableOption.pagination = { page, totalPage, total }
      ends = [...ends.slice(0, before.length ? page - 1 : 0), tableOption.list.length]
    } catch (error) {
      if (!isNewest()) return false
      tell(error)
      // The list says so itself.
      unsay(error)
      tableOption.fail = true
      // Rows that were to be replaced go, or the line to tap for another try would stand far below them.
      if (!tableOption.pagination.page) tableOption.list = []
    }
    tableOption.loading = tableOption.refreshing = false
    return true
  }

  /** The next page; nothing while one is on its way, or after the last. */
  async function getList() {
    if (tableOption.loading || tableOption.refreshing || finished.value) return false
    tableOption.loading = true
    if (!renewed) return loadNext()
    // The next page comes with the fresh rows.
    renewed++
    return false
  }

  /** From the first page again with nothing on show: a new filter, another search text. */
  function restartList() {
    tableOption.list = []
    tableOption.pagination = { page: 0, totalPage: 1, total: 0 }
    tableOption.loading = true
    return loadNext()
  }

  /** From the first page again, with the rows on show until it is there: pull to refresh, or something was saved. */
  function refreshList() {
    if (!tableOption.list.length) return restartList()
    Object.assign(tableOption.pagination, { page: 0, totalPage: 1 })
    tableOption.refreshing = true
    return loadNext()
  }

  /** Fresh rows take the place of their page; those that stand in another one by now wait for that. */
  function showPage(number: number, fresh: T[]) {
    const shown = toRaw(tableOption.list) as T[]
    const before = shown.slice(0, ends[number - 2] ?? 0)
    const after = shown.slice(ends[number - 1])
    const idOf = (row: T) => (row as { id?: unknown }).id ?? row
    const others = new Set([...before, ...after].map(idOf))
    const rows = fresh.filter((row) => !others.has(idOf(row)))
    tableOption.list = [...before, ...rows, ...after] as typeof tableOption.list
    const shift = tableOption.list.length - shown.length
    ends = ends.map((end, index) => (index < number - 1 ? end : end + shift))
  }

  /**
   * The list is opened again, or something in it was saved: as many rows as stand there are asked for anew, and take
   * their place once they are all here. If they don't come, the old ones stay. What was saved needn't wait for the others:
   * its pages come first.
   */
  async function renewList(isSaved: (row: T) => boolean = () => false) {
    if (!tableOption.list.length) return restartList()
    const isNewest = newest()
    renewed = tableOption.pagination.page || 1
    Object.assign(tableOption, { fail: false, loading: false, refreshing: false })
    let rows: T[] = []
    let pagination = { page: 0, totalPage: 1, total: 0 }
    const freshEnds: number[] = []
    const early = new Map<number, Page<T>>()
    const shown = toRaw(tableOption.list) as T[]
    const pageOf = (index: number) => ends.findIndex((end) => index < end) + 1
    const savedPages = new Set(shown.flatMap((row, index) => (isSaved(row) ? pageOf(index) : [])))
    try {
      for (const number of savedPages) {
        const found = await fetchPage(number, isNewest, shown.slice(0, ends[number - 2] ?? 0))
        if (!isNewest()) return false
        early.set(number, found)
        showPage(number, found.rows)
      }
      for (let next = 1; next <= renewed && next <= pagination.totalPage; next++) {
        const found = early.get(next) ?? (await fetchPage(next, isNewest, rows))
        if (!isNewest()) return false
        const { rows: more, page, totalPage, total = 0 } = found
        rows = [...rows, ...more]
        freshEnds.push(rows.length)
        pagination = { page, totalPage, total }
      }
      tableOption.list = rows as typeof tableOption.list
      tableOption.pagination = pagination
      ends = freshEnds
    } catch (error) {
      if (!isNewest()) return false
      tell(error)
      // Whoever has scrolled to the end meanwhile waits for more.
      tableOption.fail = tableOption.loading
    }
    renewed = 0
    tableOption.loading = false
    return true
  }

  /** Everything that lh-table asks of its screen. */
  const table = computed(() => ({
    data: tableOption.list as T[],
    page: tableOption.pagination.page,
    totalPage: tableOption.pagination.totalPage,
    loading: tableOption.loading,
    refreshing: tableOption.refreshing,
    'onUpdate:refreshing': (refreshing: boolean) => void (tableOption.refreshing = refreshing),
    error: tableOption.fail,
    'onUpdate:error': (fail: boolean) => void (tableOption.fail = fail),
    onGetTableData: getList,
    onRefresh: refreshList
  }))

  return reactive({ tableOption, finished, table, getList, refreshList, renewList, restartList })
}
