import { debounce } from 'es-toolkit'
import { toRef } from 'vue'
import type { OptionListPage } from '@/api/replies'
import { fromOptions, usePagedList } from './usePagedList'

const SEARCH_DELAY = 200

/** A list that the backend searches and pages: each use below says whom it asks and how its screens call it. */
export function useSearchedList<T>(ask: (query: { page: number; searchKey: string }) => Promise<OptionListPage<T>>) {
  let searchKey = ''
  const list = usePagedList<T>((page) => ask({ page, searchKey }).then(fromOptions))
  const restart = (key = '') => {
    searchKey = key
    return list.restartList()
  }
  return {
    pagination: toRef(() => list.tableOption.pagination),
    list: toRef(() => list.tableOption.list as T[]),
    loading: toRef(() => list.tableOption.loading),
    fail: toRef(list.tableOption, 'fail'),
    finished: toRef(() => list.finished),
    more: list.getList,
    restart,
    search: debounce(restart, SEARCH_DELAY)
  }
}
