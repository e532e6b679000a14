import type { RowsPage } from '@/api/replies'
import { showText } from '@/core/base/messages'
import { fromRows, usePagedList } from './usePagedList'

/** Filters of a list as its screen holds them: read anew for each page. */
interface Filters {
  sidx?: string
  sord?: string
  /** The merchant order number: finding nothing by it is worth a word. */
  transactionSn?: string
}

/** The document lists: sorting goes into the query, the filters into the body. */
export function useOrderPagedList<T>(
  fetchPage: (query: object, body?: object) => Promise<RowsPage<T>>,
  extraQuery?: object,
  body?: Filters & object
) {
  return usePagedList<T>(async (page) => {
    const reply = fromRows(await fetchPage({ page, sidx: body?.sidx, sord: body?.sord, ...extraQuery }, body))
    if (reply.page === 1 && !reply.rows.length && body?.transactionSn) showText('没有此商家订单号的数据。')
    return reply
  })
}
