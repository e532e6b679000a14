import { getSaleDetailListSum, getSaleGroupByOrderList, type OrderListQuery, type OrderListRow } from '@/api/documents'
import type { Id } from '@/api/replies'
import { showText } from '@/core/base/messages'
import type { Amount } from '@/core/base/money'
import { isSale } from '@/core/trade/documentAmounts'
import { mayOrTell } from '@/core/store/rights'
import { useDocumentList, type DocumentKind, type DocumentQuery } from '@/widgets/documents/useDocumentList'
import { fromRows } from '@/widgets/lists/usePagedList'
import { keepRetailOnly, retailOnly } from './retailOnly'

const noFilter = () => ({
  storehouseId: '' as Id,
  salerId: '' as Id,
  clientId: '' as Id,
  accountId: '' as Id,
  payType: '',
  /** The merchant's order number of a scan payment. */
  transactionSn: '',
  goods: '',
  /** 1: sales with a return, 0: those without. */
  isRelatedReject: '' as 0 | 1 | '',
  sourceTerminal: retailOnly()
})
type Filter = ReturnType<typeof noFilter>
export interface SaleTotals {
  saleNumber: number
  sumQuantity: number
  sumTrueAmount: Amount
}

/** Sales (1), returns and exchanges (2), or all of them. */
export function useSaleDocuments(
  businessType: OrderListQuery['businessType'],
  add?: DocumentKind<OrderListRow, Filter, SaleTotals>['add']
) {
  const asked = ({
    searchKey: ordersSn,
    goods: searchKey,
    transactionSn,
    isRelatedReject,
    ...query
  }: DocumentQuery<Filter>) => ({
    ...query,
    transactionSn: transactionSn.trim(),
    businessType,
    orderDimension: 1,
    ordersSn,
    searchKey: searchKey.trim(),
    ...(businessType === 1 && { isRelatedReject })
  })
  return useDocumentList<OrderListRow, Filter, SaleTotals>({
    noFilter,
    sidx: 'businessTime',
    undoneIsFilter: true,
    add,
    typingPause: 500,
    scannedFilter: 'transactionSn',
    async getPage(query, page, isNewest) {
      const { sidx, sord, transactionSn } = query
      const found = fromRows(await getSaleGroupByOrderList({ page, sidx, sord }, asked(query)))
      if (transactionSn && isNewest() && page === 1 && !found.rows.length) showText('没有此商家订单号的数据。')
      return found
    },
    getTotals: (query) => getSaleDetailListSum(asked(query)),
    onVisit: () => ({ sourceTerminal: retailOnly() }),
    onFilter: ({ sourceTerminal }) => keepRetailOnly(sourceTerminal),
    mayOpen: (row) =>
      mayOrTell(isSale(row) ? 'wholesaleOrderView' : 'wholesaleRejectOrderView', '权限不足，请联系贵公司负责人授权')
  })
}
