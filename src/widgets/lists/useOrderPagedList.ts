import type { RowsPage } from '@/api/replies'
import { showText } from '@/core/base/messages'
import { fromRows, usePagedList } from './usePagedList'

/** What the loader itself reads of a list's filters. */
interface Filters {
  sidx?: string
  sord?: string
  /** The merchant order number: finding nothing by it is worth a word. */
  transactionSn?: string
}

/**
 * The document lists: sorting goes into the query, the filters into the body. Both records are the screen's and are
 * read anew for each page; after a change it calls restartList.
 */
export function useOrderPagedList<T, Query extends object, Body extends object>(
  fetchPage: (query: Query, body: Body) => Promise<RowsPage<T>>,
  extraQuery?: Partial<Query>,
  body?: Body
) {
  return usePagedList<T>(async (page, isNewest) => {
    const { sidx, sord, transactionSn }: Filters = body ?? {}
    const reply = fromRows(await fetchPage({ page, sidx, sord, ...extraQuery } as unknown as Query, body as Body))
    if (transactionSn && isNewest() && reply.page === 1 && !reply.rows.length) showText('没有此商家订单号的数据。')
    return reply
  })
}
