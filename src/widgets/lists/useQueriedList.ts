import { isEqual } from 'es-toolkit'
import { usePagedList, type Page } from './usePagedList'

/**
 * A list whose filters may change while it is on show, or hidden beside another: its pages all belong to the query that
 * the first one was asked with. A screen that shows it again calls catchUp, which starts it anew if that is outdated.
 */
export function useQueriedList<T, Query>(
  query: () => Query,
  fetchPage: (page: number, query: Query, isNewest: () => boolean) => Promise<Page<T>>
) {
  let asked: Query | undefined
  const list = usePagedList<T>((page, isNewest) => {
    if (page === 1) asked = query()
    return fetchPage(page, asked!, isNewest)
  })
  return Object.assign(list, {
    catchUp: () => void (isEqual(asked, query()) || list.restartList())
  })
}
