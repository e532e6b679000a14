import type { Amount } from '@/core/base/money'
import type { PaidMember } from './members'
import type { Id, Listed, PageQuery, ReplyWith, RowsPage, ServerReply } from './replies'
import type { ReportQuery } from './reports'
import { as, post, write } from './rows'

/** Cashback and coupons that a sale has earned. */
export interface ConsumeBackRecord {
  discountAmount?: Amount
  giftAmount?: Amount
  /** 1 it stands, 0 it was taken back. */
  consumeBackBalanceStatus?: number | null
  /** The receipt that booked the cashback. */
  receiptSn?: string
  /** A list, or its JSON text. */
  awardCoupon?: unknown[] | string
  /** The coupons among them that are still valid. */
  consumeBackCouponUserList?: Listed<{ couponCode: string }>
}

/** A document in a list. */
export interface OrderListRow {
  ordersSn: string
  businessTime: number
  /** "销售单" or "销售退货单". */
  businessType: string
  frontType?: number
  lstRejectSaleOrders?: Listed<unknown>
  /** 0: no member. */
  clientId: Id
  clientName?: string
  clientCellphone?: string
  cellPhone?: string
  memberGrade?: string
  quantity: number
  refundedNum?: number
  trueTotalAmount: Amount
  alreadyPaid?: Amount
  accountName?: string | null
  accountNames?: string
  /** JSON text of a list of { payType }. */
  payTypes?: string
  sourceTerminal?: number
  salerName?: string
  /** The warehouse and its shop; 0 for one that all share. */
  houseStoreId?: Id
  storehouseName?: string
  depotId?: Id
  depotName?: string
  orderPayway?: string
  remark?: string
  consumeBackPromotionRecord?: ConsumeBackRecord | null
}

export interface OrderListQuery extends ReportQuery, PageQuery {
  /** 1 sales, 2 returns. */
  businessType?: number | ''
  orderDimension?: number
  ordersSn?: string
  /** The merchant's order number of a scan payment. */
  transactionSn?: string
  /** Of sales: 1 with a return, 0 without. */
  isRelatedReject?: number | ''
}

export interface OrderHeader {
  id?: Id
  ordersSn: string
  frontSn?: string
  optimisticLockVersion?: number
  /** 2 valid, 9 undone. */
  state?: number
  /** 1 sale, 2 return or exchange. */
  itemType?: number
  sourceTerminal?: number
  clientId: Id
  cellPhone?: string
  paidMember?: PaidMember | null
  payTypes?: string
  accountId?: Id
  accountName?: string
  depotId?: Id
  depotName?: string
  storeId?: Id
  salerId?: Id
  salerName?: string
  discount?: number
  totalAmount?: Amount
  trueTotalAmount?: Amount
  finalAmount?: Amount
  wipeZero?: Amount
  otherCost?: Amount
  alreadyPaid?: Amount
  businessTime?: number
  deliveryType?: number
  deliveryDesc?: string
  handlerId?: Id
  remark?: string
}

export interface OrderLine {
  id?: Id
  /** 1 goods that the customer takes, 2 goods that come back. */
  type?: number
  goodsId?: Id
  goodsSn: string
  goodName: string
  imgUrl?: string
  colorId: Id
  colorName?: string
  sizeId: Id
  sizeName?: string
  colorIds?: string
  sizeIds?: string
  colorIdNoHiddens?: string | null
  sizeIdNoHiddens?: string | null
  retailPriceArea?: Amount
  price: Amount
  truePrice?: Amount
  /** Percent. */
  discount?: number
  quantity: number
  amount?: Amount
  trueAmount: Amount
  promotionType?: number | null
  promotionId?: Id | null
  /** "gift" for a gift. */
  promotionEffect?: string
  /** Owed pieces that were cancelled. */
  withdrawNumber?: number
  clientPointState?: number
  isReplenish?: number
}

/** What a promotion took off a document; promotionParam is JSON text. */
export interface OrderPromotion {
  promotionType: number
  promotionId?: Id | null
  promotionName?: string
  promotionAmount?: Amount
  promotionDiscount?: Amount
  promotionClientPoint?: number
  promotionParam?: string
}

export interface CombinedPay {
  accountId: Id
  accountName?: string
  amount: Amount
  type: string
}

/** A document that belongs to another one. */
export interface LinkedOrder {
  frontType?: number
  state?: number
  businessTime?: number
  itemType?: number
  sourceTerminal?: number
  accountId?: Id
  accountName?: string
  saleCombinedPays?: Listed<CombinedPay>
  finalAmount?: Amount
  alreadyPaid?: Amount
  lstWholesaleOrdersDt: Listed<OrderLine>
}

export interface TradeRefund {
  userName?: string
  refundAmount: Amount
  refundStatus: string
  createTime?: number
  mainPayType?: string
  reasonType?: number
  refundSn?: string
  remark?: string
}

interface OrderDetail {
  order: OrderHeader
  orderGoods: Listed<OrderLine>
  orderPromotions?: Listed<OrderPromotion>
  saleCombinedPays?: Listed<CombinedPay>
  consumeBackPromotionRecord?: ConsumeBackRecord | null
  /** JSON text of the salespeople's shares. */
  salerInfo?: string
}

export interface SaleOrderDetail extends OrderDetail {
  /** Returns, exchanges and cancelled debts, by document number. */
  lstSubOrderGoods?: Record<string, LinkedOrder>
  salePayTrade?: { refundAmount?: Amount; refundStatus?: string; salePayTradeRefundVOList?: Listed<TradeRefund> } | null
  extraData?: { couponIsCanUse?: boolean }
}

export interface ReturnOrderDetail extends OrderDetail {
  /** The sales it belongs to, by document number. */
  associatedOrder?: Record<string, LinkedOrder>
}

/** A sale with what can still be returned of it. */
export interface ReturnableSale {
  order: OrderHeader
  orderGoods: Listed<OrderLine & { refundQuantity?: number; goodsRefundAmount?: Amount }>
  saleCombinedPays?: Listed<CombinedPay>
  extraData?: { barpayAmount?: Amount; barpayRefundAmount?: Amount }
}

/** All but the payment code are JSON texts. */
export interface ReturnSaveRequest {
  order: string
  goods: string
  saleCombinedPays: string
  salePayTradeRefund?: string
  ordersUesBalance?: string
  authCode?: string
}

interface Undo {
  /** True: the vouchers that the sale used are given back. */
  refundPlatformCoupon?: true
}

const SALE = '/admin/inner/sale/'
const REPORT = '/admin/inner/report/retail/sale/'
const RECORD = '/admin/inner/finance/banlance/record/'

export const getSaleGroupByOrderList = post<RowsPage<OrderListRow>, PageQuery, OrderListQuery>(
  `${REPORT}saleGroupByOrderListJSON.ac`,
  as.queryBody
)
export const getSaleDetailListSum = post<
  ReplyWith<{ saleNumber: number; sumQuantity: number; sumTrueAmount: Amount }>,
  OrderListQuery
>(`${REPORT}saleDetailListSum.ac`, as.body)

export const getWholesaleOrder = post<ReplyWith<SaleOrderDetail>, { ordersSn: string }>(
  `${SALE}wholesaleOrdersGet.ac`,
  as.queryBody
)
/** The same for a member's history, which asks by a form. */
export const getOrderOfMember = post<ReplyWith<SaleOrderDetail>, { ordersSn: string }>(
  `${SALE}wholesaleOrdersGet.ac`,
  as.form
)
export const getRejectWholesaleOrder = post<ReplyWith<ReturnOrderDetail>, { ordersSn: string }>(
  `${SALE}rejectWholesaleOrdersGet.ac`,
  as.query
)
export const getRetailRejectWholesaleOrder = post<ReplyWith<ReturnableSale>, { ordersSn: string }>(
  `${SALE}retail/rejectWholesaleOrdersGet.ac`,
  as.query
)
/** Stock of the lines, and how many pieces of the returned ones the member can still bring back. */
export const getGoodsStoreAndReturnCountForReject = post<
  ReplyWith<{
    goodsSaleReturnList: Listed<{ serialNo: string; returnNum: number }>
    goodStoredList: Listed<{ serialNo: string; number: number; availableNumber?: number }>
  }>,
  { goodsList: string; clientId: Id; goodsReturnList: string }
>(`${SALE}getGoodsStoreAndReturnCountForReject.ac`, as.form)

/** Refused with 12001: object lists the article numbers that can't be used. */
export const confirmRejectOrders = write<ServerReply<{ ordersSn?: string } | string[]>, ReturnSaveRequest>(
  `${SALE}approvalConfirmRejectOrders.ac`,
  as.form
)
/** 10003: the customer has to confirm; the trade is then asked for. */
export const barpayRejectWholesaleOrders = write<
  ServerReply<{ ordersSn?: string; order?: OrderHeader; trade?: { tradeSn: string } }>,
  ReturnSaveRequest
>(`${SALE}barpayRejectWholesaleOrders.ac`, as.form)

/** 0: locked after too many wrong passwords. */
export const queryValidPasswordCount = post('/admin/queryValidPasswordCount.ac?lockConfigKey=refundValidPassword')
/** The password travels as its digest. */
export const validatePassword = post<
  ReplyWith<{ errorCount: number }>,
  { lockConfigKey: 'refundValidPassword'; password: string }
>('/admin/validPassword.ac', as.query)

export const destroyWholesaleOrder = write<ServerReply, { ordersSn: string }, Undo | void>(
  `${SALE}wholesaleOrderDestroy.ac`,
  as.queryBody
)
export const destroyRejectWholesaleOrder = write<ServerReply, { ordersSn: string }, Undo | void>(
  `${SALE}rejectWholesaleOrderDestroy.ac`,
  as.queryBody
)
export const cancelCouponUser = post<ServerReply, { couponCodeList: string[] }>(
  '/admin/coupon/cancelCouponUser.ac',
  as.body
)
/** What deleteReceipt wants to be sent besides the number. */
export const getDestroyReceiptableData = post<ServerReply<object>, { businessSn: string; oppositeSideId: Id }>(
  `${RECORD}getDestroyReceiptableData.ac`,
  as.body
)
export const deleteReceipt = write<ServerReply, { businessSn: string }>(`${RECORD}deleteReceipt.ac`, as.body)
