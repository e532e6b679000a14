import { isEqual } from 'es-toolkit'
import { usePagedList, type Page } from './usePagedList'

/**
 * A list whose filters may change while it is on show, or hidden beside another: its pages all belong to the query that
 * the first one was asked with. A screen that shows it again calls catchUp, which starts it anew if that is outdated.
 */
export function useQueriedList<T, Query>(
  query: () => Query,
  fetchPage: (page: number, query: Query, isNewest: () => boolean, before: readonly T[]) => Promise<Page<T>>
) {
  let asked: Query | undefined
  let isOld = false
  const list = usePagedList<T>((page, isNewest, before) => {
    if (page === 1) {
      asked = query()
      isOld = false
    }
    return fetchPage(page, asked!, isNewest, before)
  })
  return Object.assign(list, {
    /** What was saved comes first. */
    catchUp(isSaved?: (row: T) => boolean) {
      if (!isEqual(asked, query())) void list.restartList()
      else if (isOld) void list.renewList(isSaved)
    },
    /** The screen is opened again, and rows may have changed: it wants fresh ones as soon as it catches up. */
    age: () => void (isOld = true)
  })
}
