import { computed, reactive, toRaw } from 'vue'
import type { OptionListPage, RowsPage } from '@/api/replies'
import { latest } from '@/core/base/latest'
import { showFail } from '@/core/base/messages'
import { isSuccess, refusalText, refused } from '@/core/base/reply'

/** One page of any list, whatever the backend calls its parts. */
export interface Page<T> {
  rows: T[]
  /** This page, from 1, and how many there are. */
  page: number
  totalPage: number
  /** Rows in all pages together, where the backend tells. */
  total?: number
}

/** A refusal holds no rows: taken for a page, it would empty the list or say that there is nothing. */
export function accepted<T extends object>(reply: T & { content?: string }): Partial<T> {
  if (!isSuccess(reply)) throw refused(reply)
  return reply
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
 *   <lh-table v-bind="suppliers.table" pull-refresh :column="columns" />
 *
 * A load that a newer one has replaced changes nothing any more, however late its reply comes: the load gives false, and
 * what fetchPage does besides, with totals or a notice, asks isNewest first.
 */
export function usePagedList<T>(fetchPage: (page: number, isNewest: () => boolean) => Promise<Page<T>>) {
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

  async function loadNext() {
    const isNewest = newest()
    tableOption.fail = false
    try {
      const { rows, page, totalPage, total = 0 } = await fetchPage(tableOption.pagination.page + 1, isNewest)
      if (!isNewest()) return false
      const before = page > 1 ? toRaw(tableOption.list) : []
      tableOption.list = [...before, ...rows] as typeof tableOption.list
      tableOption.pagination = { page, totalPage, total }
    } catch (error) {
      if (!isNewest()) return false
      // Of a request that failed the user has been told already.
      const refusal = refusalText(error)
      if (refusal) showFail(refusal)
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
    return loadNext()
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

  return reactive({ tableOption, finished, table, getList, refreshList, restartList })
}
