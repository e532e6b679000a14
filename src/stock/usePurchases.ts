import {
  getPurchaseDetailListSum,
  getPurchaseGroupByOrderList,
  type PurchaseDetail,
  type PurchasedGoods,
  type PurchaseListRow
} from '@/api/stock'
import type { Id } from '@/core/base/ids'
import { permissionTips } from '@/core/base/constants'
import { type Amount, moneyText, sum } from '@/core/base/money'
import { minuteText } from '@/core/base/time'
import { type DocumentKind, type DocumentQuery, ownFilters, useDocumentList } from '@/widgets/documents/useDocumentList'
import { fromRows } from '@/widgets/lists/usePagedList'
import { daysAsTexts } from './times'

const noFilter = () => ({ storehouseId: '' as Id, supplierId: '' as Id, handlerId: '' as Id })
export type PurchaseFilter = ReturnType<typeof noFilter>
export interface PurchaseTotals {
  sumOrdersCount: number
  sumQuantity: number
  sumTrueAmount: Amount
}

/** What is bought (1), and what goes back to a supplier (2). */
export function usePurchases(
  itemType: 1 | 2,
  add?: DocumentKind<PurchaseListRow, PurchaseFilter, PurchaseTotals>['add']
) {
  const asked = (query: DocumentQuery<PurchaseFilter>) => ({
    itemType,
    orderStatus: query.orderStatus,
    ordersSn: query.searchKey,
    ...ownFilters(query)
  })
  return useDocumentList<PurchaseListRow, PurchaseFilter, PurchaseTotals>({
    noFilter,
    sidx: 'businessTime',
    tips: permissionTips.purchaseGroupByOrderListJSON,
    add,
    async getPage(query, page) {
      const { sidx, sord } = query
      const form = { ...daysAsTexts(query), ...asked(query) }
      return fromRows(await getPurchaseGroupByOrderList({ page, sidx, sord }, form))
    },
    getTotals: (query) =>
      getPurchaseDetailListSum({ beginTime: query.beginTime, endTime: query.endTime, ...asked(query) })
  })
}
export type Purchases = ReturnType<typeof usePurchases>

/** What stands beside a purchase's title. */
export const factsOf = (order?: PurchaseDetail['order']) =>
  [
    ['单据编号', order?.purchaseSn],
    ['供应商', order?.supplierName],
    ['仓库', order?.depotName],
    ['制单人', order?.handlerName],
    ['日期', minuteText(order?.businessTime)]
  ] as const

export const purchaseTotals = (lines: Pick<PurchasedGoods, 'quantity' | 'trueAmount'>[]) => ({
  quantity: sum(lines.map(({ quantity }) => quantity)).toNumber(),
  amount: moneyText(sum(lines.map(({ trueAmount }) => trueAmount)))
})
