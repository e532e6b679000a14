import type { Amount } from '@/core/base/money'
import type { GoodsNarrowing, GoodsRow } from './goods'
import type { Listed, Id, OptionListPage, PageQuery, ReplyWith, RowsPage, SearchQuery, ServerReply } from './replies'
import { as, post, write } from './rows'

/* Purchases, stocktakes and transfers. */

export interface PurchaseListRow {
  ordersSn: string
  businessTime: number
  supplierName?: string
  storehouseName?: string
  quantity: number
  trueTotalAmount: Amount
  handlerName?: string
}

export interface PurchaseQuery {
  beginTime?: string | Date
  endTime?: string | Date
  /** 1 purchases, 2 their returns. */
  itemType: 1 | 2
  /** 2 valid, 9 undone. */
  orderStatus: number
  ordersSn?: string
  supplierId?: Id
  handlerId?: Id
  storehouseId?: Id
}

export interface PurchasedGoods {
  goodsSn: string
  goodName: string
  colorId: Id
  colorName?: string
  sizeId: Id
  sizeName?: string
  quantity: number
  price: Amount
  discount?: number
  truePrice?: Amount
  amount?: Amount
  trueAmount: Amount
  packetNumber?: number
  remark?: string
  showOrder?: number
}

export interface PurchaseDetail {
  order: {
    purchaseSn: string
    supplierId?: Id
    supplierName?: string
    depotId?: Id
    depotName?: string
    storeId?: Id
    handlerName?: string
    businessTime: number
  }
  orderGoods: Listed<PurchasedGoods>
}

/** The header and the lines as JSON texts. */
export interface PurchaseOrderRequest {
  order: string
  goods: string
  /** The goods are in the warehouse at once. */
  isWin?: true
}

export interface StoreOrderRow {
  orderNo: string
  updateTime: number
  /** 1 the whole warehouse, 2 a part of it. */
  allStore: number
  storehouseId: Id
  storehouseName?: string
  beforeNumber?: number
  number?: number
  profitNumber?: number
  userName?: string
}

export interface StoreOrderQuery extends PageQuery {
  orderStatus: number
  orderType: 2
  orderNo?: string
  userId?: Id
  storehouseId?: Id
  allStore?: number | ''
  beginTime?: string
  endTime?: string
}

export interface StoreOrderLine {
  goodsSn: string
  goodName: string
  factoryPrice?: Amount
  colorName?: string
  sizeName?: string
  /** Stock before, and what was counted. */
  number: number
  quantity: number
  profitNumber: number
}

export interface StoreOrderRequest {
  storeOrder: { allStore: number; storehouseId: Id; storeId: Id }
  /** number: what was counted. */
  storeOrderDtList: { goodsSn: string; colorId: Id; sizeId: Id; number: number; beforeNumber: number }[]
}

export interface TransferListRow {
  orderNo: string
  businessTime: number
  outStorehouseName?: string
  inStorehouseName?: string
  number: number
  userName?: string
}

export interface TransferQuery extends PageQuery {
  status?: number
  isShowPrintCounts?: 1
  beginTime?: string | Date
  endTime?: string | Date
  orderNo?: string
  userId?: Id
  inStorehouseId?: Id
  outStorehouseId?: Id
}

export interface TransferredGoods {
  goodsSn: string
  goodName: string
  colorName?: string
  sizeName?: string
  transferNumber: number
  outBeforeNumber?: number
  inBeforeNumber?: number
}

export interface TransferDetail {
  order: {
    orderNo: string
    outStorehouseName?: string
    inStorehouseName?: string
    submitUserName?: string
    updateTime: number
    transferNumber: number
    status?: number
  }
  orderGoods: Listed<TransferredGoods>
}

/** The header and the lines as JSON texts. */
export interface TransferOrderRequest {
  storeTransferOrder: string
  goods: string
}

const PURCHASE = '/admin/inner/orders/purchase/'
const PURCHASE_REPORT = '/admin/inner/report/purchase/'
const STOREHOUSE = '/admin/inner/storehouse/'
const TRANSFER = `${STOREHOUSE}storeTransferOrder/`
const TRANSFER_REPORT = '/admin/inner/report/transfers/'

export const searchGoodsForSku = post<
  ServerReply<OptionListPage<GoodsRow>>,
  SearchQuery & GoodsNarrowing & { isSupplier: 1; notQueryHiddenColorSize?: boolean },
  { visibleStoreIdList?: Id[] }
>('/admin/inner/goods/v2/searchGoodsForSku.ac', as.queryForm)

export const getPurchaseGroupByOrderList = post<RowsPage<PurchaseListRow>, PageQuery, PurchaseQuery>(
  `${PURCHASE_REPORT}purchaseGroupByOrderListJSON.ac`,
  as.queryForm
)
export const getPurchaseDetailListSum = post<
  ReplyWith<{ sumOrdersCount: number; sumQuantity: number; sumTrueAmount: Amount }>,
  PurchaseQuery
>(`${PURCHASE_REPORT}purchaseDetailListSum.ac`, as.body)
export const getPurchase = post<ReplyWith<PurchaseDetail>, { purchaseSn: string }>(
  `${PURCHASE}purchaseGet.ac`,
  as.query
)
/** Refused with 12001: object lists the article numbers that can't be used, here and in the next one. */
export const confirmPurchase = write<ServerReply<string[]>, PurchaseOrderRequest>(
  `${PURCHASE}approvalConfirmPurchase.ac`,
  as.form
)
export const confirmRejectPurchase = write<ServerReply<string[]>, PurchaseOrderRequest>(
  `${PURCHASE}approvalConfirmRejectPurchase.ac`,
  as.form
)
export const destroyPurchaseOrder = write<ServerReply, { purchaseSn: string }>(
  `${PURCHASE}purchaseOrderDestroy.ac`,
  as.query
)
export const getRejectPurchase = post<ReplyWith<PurchaseDetail>, { purchaseSn: string }>(
  `${PURCHASE}rejectPurchaseGet.ac`,
  as.query
)
export const destroyRejectPurchaseOrder = write<ServerReply, { purchaseSn: string }>(
  `${PURCHASE}rejectPurchaseOrderDestroy.ac`,
  as.query
)

export const getStoreRecordGroupByOrderList = post<RowsPage<StoreOrderRow>, StoreOrderQuery>(
  '/admin/inner/report/store/storeRecordGroupByOrderListJSON.ac',
  as.query
)
export const getStoreOrderDetailList = post<RowsPage<StoreOrderLine>, { storeOrderNo: string; page: number }>(
  `${STOREHOUSE}storeOrderDetailListJSON.ac`,
  as.query
)
export const confirmRetailStoreOrder = write<ServerReply, StoreOrderRequest>(
  `${STOREHOUSE}confirmRetailStoreOrder.ac`,
  as.body
)
export const destroyStoreOrder = write<ServerReply, { orderNo: string; storehouseId: Id }>(
  `${STOREHOUSE}destroyStoreOrder.ac`,
  as.query
)

export const getTransfersRecordList = post<RowsPage<TransferListRow>, TransferQuery>(
  `${TRANSFER_REPORT}transfersRecordListJSON.ac`,
  as.query
)
export const getTransfersRecordDetailListSum = post<
  ReplyWith<{ transferCount: number; transferAllNumber: number }>,
  TransferQuery
>(`${TRANSFER_REPORT}transfersRecordDetailListSum.ac`, as.body)
export const getStoreTransferOrder = post<ReplyWith<TransferDetail>, { orderNo: string }>(
  `${TRANSFER}storeTransferOrderGet.ac`,
  as.query
)
export const saveStoreTransfer = write<ServerReply<string[]>, TransferOrderRequest>(
  `${TRANSFER}storeTransfer.ac`,
  as.form
)
export const destroyStoreTransferOrder = write<ServerReply, { orderNo: string }>(`${TRANSFER}orderDestroy.ac`, as.query)
