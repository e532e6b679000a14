import type { Amount } from '@/core/base/money'
import type { AvailableBalanceInfo } from '@/core/trade/balance'
import type { SkuPromotionEntry } from '@/core/trade/candidates'
import type { PointsCashOutRule } from '@/core/trade/points'
import type { PriceRow } from '@/core/trade/priceRows'
import type { SalesPromotionDTO, SkuKey } from '@/core/trade/types'
import type { DouYinCertificate, VoucherOrder } from '@/core/trade/vouchers'
import type { OrderHeader } from './documents'
import type { GoodsRow, GoodsSearch, GoodsSku, StockCountRow } from './goods'
import type { Coupon, Member, PaidMember, PayTrade } from './members'
import type { Listed, Id, OptionListPage, PageQuery, ReplyWith, RowsPage, ServerReply } from './replies'
import { as, post, write } from './rows'

export type { DouYinCertificate, PointsCashOutRule, SalesPromotionDTO }

/** How a member's points count. */
export interface ClientPointRule {
  /** 1: they give a discount. */
  discountState?: number
  /** 1: they can be taken for money. */
  offsetState?: number
}

export interface ClientGoodsPrices {
  goodsPricesList: Listed<PriceRow>
  goodsSkuPriceList: Listed<PriceRow>
  /** How often the member has bought them. */
  goodsTotalCountList: Listed<{ goodsSn: string; orderGoodsCount: number }>
}

export interface ScannedGoods extends GoodsRow {
  /** The code is a SKU's own. */
  isUnique?: boolean | number
  skuColorId?: Id
  skuSizeId?: Id
}

/** What the goods panel asks for, whichever of its lists it shows. */
export interface PanelSearch extends GoodsSearch {
  /** Where the search looks: "number", "code", "name", separated by commas. */
  dimensions?: string
  colorSizeHidden?: 0
  isSku?: 1
}

/** A sales promotion with its goods, gifts among them. */
export interface SalesPromotionDetail extends SalesPromotionDTO {
  giftGoodsType?: number
  lstGoodsDTO?: Listed<GoodsRow & { isGift?: number | boolean }>
}

interface PromotionQuery {
  clientId: Id
  comStoreId: Id
  dataVersion: 'v2'
  clientItemId?: Id
}

/** Gifts to choose from; the search text stands in each of the last five. */
export interface GiftSearch {
  salesPromotionId: Id
  isGift: 1
  giftGoodsType?: number
  goodsSn?: string
  name?: string
  barCode?: string
  skuSn?: string
  skuBarCode?: string
}

/** A held order. What the backend takes as records are JSON texts. */
export interface HeldOrderRequest {
  order: string
  goods: string
  delivery: string
  saleCombinedPays: string
  orderPromotions: string
  synClientDelivery: false
  goodsActivityId: ''
  superimposedCoupon: true
}

export interface SaleRequest extends HeldOrderRequest {
  ordersUesBalance?: string
  /** The customer's payment code, for scan pay alone. */
  authCode?: string
  /** True with a member. */
  isWout: boolean
  consumeBackBalanceStatus?: boolean
  consumeBackCouponStatus?: boolean
  verifyDouyinCoupon?: true
}

export interface ScanPayRequest extends Omit<SaleRequest, 'superimposedCoupon'> {
  /** Not in a quick payment. */
  superimposedCoupon?: true
}

export interface HeldOrderRow {
  id: Id
  ordersSn: string
  /** 0: no member. */
  clientId: Id
  clientName?: string
  clientCellphone?: string
  memberGrade?: string
  paidMember?: PaidMember | null
  depotName?: string
  finalAmount?: Amount
  trueTotalAmount?: Amount
  wipeZero?: Amount
  updateTime: number
  handlerId?: Id
  /** Article number to picture. */
  imgs?: Record<string, string>
  douyinCouponPromotionList?: Listed<unknown>
}

export interface HeldOrderQuery extends PageQuery {
  createTimeBegin: string
  createTimeEnd: string
  state: 1
  itemType: 1
  clientId: Id
  sourceTerminal: 2
  /** Only those that this user holds. */
  handlerId?: Id
}

/** What promotions take off one SKU; showOrder is its place in the request. */
export interface PromotionCalcGoods extends SkuKey {
  showOrder: number
  salesPromotionAmount?: Amount
  promotionAmount?: Amount
}

/** What a sale will earn its customer. */
export interface ConsumeBackResult {
  consumeBackAmountResult?: {
    consumeAmount?: Amount
    consumeBackAmount?: Amount
    ruleMinConsume?: Amount
    consumeBackPromotion?: { type?: number; backPercentage?: Amount; orderAmountRoundingMethod?: number | string }
    wholesaleOrdersDtVOList?: Listed<
      SkuKey & {
        id: Id
        goodName?: string
        specText?: string
        actualPayment?: Amount
        quantity?: number
        imagine?: string
      }
    >
  }
  consumeBackCouponResult?: {
    consumeAmount?: Amount
    ruleMinConsume?: Amount
    couponRuleVO?: { ruleType?: number; giftPercentage?: Amount; orderAmountRoundingMethod?: number | string }
    couponList?: Listed<Partial<Coupon> & { id: Id; shareTitle?: string }>
  }
  rebateAmount?: Amount
  cashbackAmount?: Amount
  consumeBackAmount?: Amount
  ruleHint?: string
  couponGiftInfo?: { ruleHint?: string }
}

/** What a sale paid by scan comes back with: the document, and the trade while the customer has to confirm. */
export interface ScanPayResult {
  id?: Id
  ordersSn?: string
  optimisticLockVersion?: number
  order?: OrderHeader
  trade?: { tradeSn: string }
}

/** The settlement account that takes what the shop receives for vouchers. */
export interface CouponReceivedAmountConfig {
  douyinCouponReceivedAmountEnabled?: boolean
  douyinCouponAccountId?: Id | null
  douyinCouponAccountName?: string
}

export interface CertificateInfo extends CouponReceivedAmountConfig, VoucherOrder {}

export interface VerifyResult {
  order_id: string
  certificate_id: string
  verify_id: string
}

const CLIENT = '/admin/inner/client/'
const SALE = '/admin/inner/sale/'
const GOODS = '/admin/inner/goods/'
const PROMOTION = '/admin/inner/salesPromotion/'
const DOUYIN = '/explatform/douyin/'

export const getClientWithPrices = post<ReplyWith<ClientGoodsPrices>, { storeId?: Id; id: Id; goodsSnArr: string[] }>(
  `${CLIENT}getClientWithPrices.ac`,
  as.bracketForm
)
export const getClient = post<
  ReplyWith<{
    objClient: Member
    paidMember: PaidMember | null
    clientPointRule: ClientPointRule | null
    clientItemPointAsAmount: PointsCashOutRule | null
  }>,
  { id: Id }
>(`${CLIENT}clientGet.ac?supportExchangeCoupon=1`, as.query)
export const queryCustomerPointRate = post<ServerReply<{ clientPointRule?: ClientPointRule }>, { clientId: Id }>(
  '/admin/consumerpoint/rate/queryCustomerPointRate.ac',
  as.query
)
export const getOrderClientPointCashOffsetInfo = post<ServerReply<PointsCashOutRule>, object>(
  '/bms/is/clientPoint/deductRuleInfo/getOrderClientPointCashOffsetInfo.ac',
  as.body,
  { base: 'cloudServer' }
)
/** JSON text of the SKUs. */
export const getGoodsListStoredCountNew = post<StockCountRow[], { storehouseId: Id; goodsList: string }>(
  '/admin/inner/storehouse/getGoodsListStoredCountNew.ac',
  as.form
)
/** The best match comes first. */
export const getGoodsScanSelectForOrder = post<
  Partial<OptionListPage<ScannedGoods>>,
  { searchKey: string; pointRuleId: null },
  { visibleStoreIdList?: Id[] }
>(`${GOODS}goodsScanSelectForOrder.ac`, as.queryForm)
/** The goods of many SKUs at once, by their bar codes. */
export const searchGoodsBySkuBarCodes = post<
  Partial<OptionListPage<GoodsRow>>,
  PageQuery & { orderType: 'wholesaleOrders'; dimensions: string; searchKey: ''; visibleStoreIdList: Id },
  { skuBarCodes: string[] }
>(`${GOODS}v2/searchGoodsBySkuBarCodes.ac`, as.queryBody)

/** As the goods panel asks: paging, member and warehouse apart from the search. */
export const searchGoodsForApp = post<
  ServerReply<OptionListPage<GoodsRow>>,
  PageQuery & { clientId?: Id; storehouseId?: Id },
  PanelSearch
>(`${GOODS}v2/searchGoodsForApp.ac`, as.queryForm)
export const getSaleApplyCouponGoods = post<
  ServerReply<OptionListPage<GoodsRow>>,
  PageQuery & { couponId: Id },
  PanelSearch
>('/admin/coupon/getSaleApplyCouponGoods.ac', as.queryForm)
export const queryPromotionGoodsList = post<
  ServerReply<OptionListPage<GoodsRow>>,
  PanelSearch & { promotionId: Id; promotionType?: number }
>('/admin/inner/promotionGoods/queryList.ac', as.body)

export const checkClientAllowUseCoupon = post<
  ServerReply<boolean>,
  { clientId: Id; orderSn?: string; storeId?: Id; supportDiscountCoupon: 1 }
>('/admin/coupon/clientAllowUseCoupon.ac', as.query)
export const querySalePromotionGoodsForSale = post<
  ServerReply<Partial<RowsPage<GoodsRow> & OptionListPage<GoodsRow>>>,
  PageQuery,
  GiftSearch
>(`${PROMOTION}querySalePromotionGoodsForSale.ac`, as.queryBody)
export const getGoodsSkuInfoForGift = post<
  ServerReply<(GoodsSku & { barCode?: string })[]>,
  { skuList: Pick<GoodsSku, 'goodId' | 'colorId' | 'sizeId' | 'colorName' | 'sizeName'>[] }
>(`${GOODS}getGoodsSkuInfoForGift.ac`, as.body)
export const querySalesPromotion = post<
  ServerReply<SalesPromotionDetail>,
  { isClientPoint: 0; ruleId: ''; salesPromotionId: Id }
>(`${PROMOTION}query.ac`, as.body)
export const queryPromotionRecordBySku = post<
  ServerReply<SkuPromotionEntry[]>,
  PromotionQuery & { lstPromotionGoods: SkuKey[] }
>('/admin/inner/promotionRecord/queryPromotionRecordBySku.ac', as.body)
export const queryPromotionRecordList = post<
  ServerReply<{
    salesPromotionList?: Listed<SalesPromotionDTO>
    fixedPricePromotionList?: Listed<SalesPromotionDTO>
    specialPriceActivity?: SalesPromotionDTO | null
  }>,
  PromotionQuery
>('/admin/inner/promotionRecord/queryList.ac', as.body)

export const saveWholesaleOrdersDraft = write<ServerReply, HeldOrderRequest>(
  `${SALE}wholesaleOrdersSaveDraft.ac`,
  as.form
)
export const getWholesaleOrdersList = post<RowsPage<HeldOrderRow>, HeldOrderQuery>(
  `${SALE}getWholesaleOrdersListJSON.ac`,
  as.query
)
export const deleteOrder = write<ServerReply, { ordersSn: string; refundPlatformCoupon?: true }>(
  `${SALE}orderDelete.ac`,
  as.query
)

/** JSON texts. */
export const calcOrderGoodsPromotionAmount = post<
  ServerReply<{ goods: Listed<PromotionCalcGoods> }>,
  { order: string; goods: string; orderPromotions: string }
>(`${SALE}calcOrderGoodsPromotionAmount.ac`, as.form)
export const getClientOrdersAvailableBalance = post<
  ServerReply<AvailableBalanceInfo>,
  { clientId: Id; ordersGoodsList: object[]; ordersPromotionList: object[]; orders: object }
>('/admin/inner/clientBalanceUseBaseConfig/getClientOrdersAvailableBalance.ac', as.body)
export const getConsumeBackResult = post<ServerReply<ConsumeBackResult>, object>(
  '/admin/inner/consumeBackPromotion/getConsumeBackResult.ac',
  as.body
)
export const confirmWholesaleOrders = write<ServerReply<{ ordersSn: string }> & { requestId?: string }, SaleRequest>(
  `${SALE}approvalConfirmWholesaleOrders.ac`,
  as.form
)
/** 1 paid, 10003 the customer has to confirm, 11001 a voucher was refused: object then lists the vouchers' orders. */
export const barpayWholesaleOrders = write<ServerReply<ScanPayResult | CertificateInfo[]>, ScanPayRequest>(
  `${SALE}barpayWholesaleOrders.ac`,
  as.form
)
export const queryTrade = post<ServerReply<PayTrade>, { tradeSn: string }>(`${SALE}queryTrade.ac`, as.queryUnderForm)
/** Ships all that the document holds. A failure is silent and resolves with nothing. */
export const outStoreByOneTime = post<ServerReply | undefined, { ordersSn: string }>(
  `${SALE}outStoreByOneTime.ac`,
  as.query,
  { ignoreError: true }
)

/** The shops on the voucher platform that this shop (0: none) is bound to. */
export const getComStorePoiList = post<ServerReply<{ poiId: string }[]>, Id>(
  `${DOUYIN}getComStorePoiList.ac`,
  as.value('comStoreId')
)
/** By the code, or by the link that a voucher's picture holds. */
export const getCertificateInfo = post<
  ServerReply<CertificateInfo>,
  { comStoreId: Id; code?: string; codeUrl?: string }
>(`${DOUYIN}getCertificateInfo.ac`, as.body)
/** Redeemed only with error_code 0. */
export const verifyCertificate = write<
  ServerReply<{
    data?: { error_code?: number; description?: string }
    certificate_verify_resp_list?: Listed<{ data?: { verify_results?: Listed<VerifyResult> } }>
  }>,
  {
    poi_id: string
    certificate_batch_verify_list: { encrypted_codes: string[]; order_id: string; verify_token: string }[]
  }
>(`${DOUYIN}verifyCertificate.ac`, as.body)
export const cancelCertificate = post<ServerReply, { certificate_id: Id; verify_id: string }>(
  `${DOUYIN}cancelCertificate.ac`,
  as.body
)
export const getCouponReceivedAmountConfig = post<ServerReply<CouponReceivedAmountConfig>>(
  `${DOUYIN}getCouponReceivedAmountConfig.ac`,
  as.none,
  { data: {}, ignoreError: true, muteNetworkError: true }
)
