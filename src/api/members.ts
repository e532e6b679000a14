import type { Amount } from '@/core/base/money'
import type {
  Id,
  Listed,
  ListOption,
  NameCheck,
  OptionListPage,
  PageQuery,
  ReplyWith,
  RowsPage,
  SearchQuery,
  ServerReply
} from './replies'
import type { ReportQuery } from './reports'
import { address, as, cachedPost, post, write } from './rows'

/* Balances are the shop's ledger: a member who holds 100 yuan has -100 in every reply. */

export interface PaidMember {
  promotionName?: string
  /** Percent, in force while discountStatus is 1. */
  discount?: number
  discountStatus?: number
  clientExpireTime?: number | string | null
}

/** A member in the member list. */
export interface MemberListRow {
  id: Id
  clientId?: Id
  clientName: string
  cellphone?: string
  /** The level's name. */
  memberGrade?: string
  paidMember?: PaidMember | null
  /** The level's discount, and the member's own, in percent. */
  clientPointDiscount?: number
  discount?: number
  priceTypeName?: string
  clientScore?: number
  banlance?: Amount
  clientItemName?: string
  createTime?: number
  lastBusinessTime?: number | null
  /** 1: joined by scanning the member-card code. */
  registerSource?: number
}

/** A member in full. An edited one goes back whole, with the fields that only the backend knows. */
export interface Member {
  id: Id
  clientName: string
  name?: string
  cellphone?: string | null
  /** 1 a man, 2 a woman. */
  gender?: number | null
  headImg?: string
  birthday?: number | string | null
  clientItem?: Id
  clientItemName?: string
  clientLevelId?: Id
  memberGrade?: string
  /** The member's own discount, and the level's, in percent. */
  discount?: number
  clientPointDiscount?: number
  paidMember?: PaidMember | null
  score?: number
  /** The points as they are saved. */
  clientScore?: number
  totalScore?: number
  currentTotalIncomeScore?: number
  /** The balance is spelled like this by the member lists, as "balance" by the look-up for a sale. */
  banlance?: Amount
  balance?: Amount
  capitalBalance?: Amount
  giftBalance?: Amount
  couponCount?: number
  serialCardNumber?: string
  /** 0: all shops. */
  storeId?: Id
  storeName?: string
  provinceId?: Id | null
  cityId?: Id | null
  countyId?: Id | null
  address?: string
  remark?: string
  createTime?: number
  lastBusinessTime?: number | null
  /** The member's salesperson. */
  userId?: Id
  salerName?: string
  priceTypeId?: Id | null
  priceTypeName?: string
  showOrder?: number
}

/** What marketing knows about a member. */
export interface MemberTarget {
  clientId?: Id | null
  clientName?: string | null
  /** Form of address. */
  smCall?: string
  birthday?: string | null
  clientItem?: Id | null
  cellphone?: string | null
  sys?: string
}

export interface MemberSavePayload {
  clientVO: Partial<Member>
  targetInfoDTO: MemberTarget
  clientTagRelationVOList?: unknown[]
}

interface MemberQuery extends PageQuery {
  status?: 1
  clientLevelId?: Id
  searchDefaultClientLevel?: boolean
  /** The category. */
  clientItem?: Id
  userId?: Id
  storeId?: Id
  priceTypeId?: Id
  area?: string
  searchValue?: string
  likeSearchKey?: string
}

export interface MemberCategory {
  id: Id
  name: string
  description?: string
  priceStatus?: number
  sysType?: number
}

export interface ClientLevel {
  id: Id
  name: string
  /** Percent. */
  discount: number | string
  /** The smaller, the lower the level. */
  showOrder?: number
  /** 1: the level that members start with. */
  isDefault?: number
  pointTimes?: number | string | null
}

export interface ClientLevelBaseConfig {
  /** 1: the level's discount, 2: discountTypeValue for all, 3: each member's own. */
  discountType?: number
  discountTypeValue?: number | string
  /** 1: levels earn points at rates of their own. */
  clientLevelPointEnable?: number
}

export interface ClientLevelUpgradeRule {
  clientLevelId?: Id
  consumeUpgradeEnable?: number
  /** 1: over the last days, 2: since a date. */
  consumeUpgradeTimeType?: number
  consumeUpgradeTimeTypeValue?: number | string
  /** 1: money spent, 2: points earned. */
  consumeUpgradeCumulativeType?: number
  consumeUpgradeCumulativeTypeValue?: number | string
  rechargeUpgradeEnable?: number
  rechargeUpgradeAmount?: number | string
  inviteUpgradeEnable?: number
  inviteUpgradeCount?: number | string
  upgradeAwardEnable?: number
  upgradeAwardPoint?: number | string | null
  /** Ids, separated by commas. */
  upgradeAwardCoupons?: string | null
  giftCouponList?: unknown[] | null
}

export interface ClientLevelDowngradeRule {
  clientLevelId?: Id
  downgradeEnable?: number
  /** 1: at the end of the year, 2: after a time, 3 and 4: too little spent, or too few points, within a time. */
  downgradeType?: number
  /** 1 days, 2 months, 3 years. */
  downgradeTimeType?: number
  downgradeTimeTypeValue?: number | string
  downgradeTimeTypeConditionValue?: number | string
  downgradeClientLevelId?: Id
}

export interface UpdownRuleInfo {
  clientLevelId: Id
  clientLevelUpgradeRuleVO?: ClientLevelUpgradeRule
  clientLevelDowngradeRuleVO?: ClientLevelDowngradeRule
}

export interface Coupon {
  couponCode: string
  couponId?: Id
  couponName: string
  /** Anything else is a gift. */
  promotionType: 'reduce' | 'discount' | 'exchange' | (string & {})
  benifitAmount?: Amount
  discount?: number
  minConsume?: Amount
  validBegin?: number
  validEnd?: number
  isUseOfflineStore?: number
  isUseWechatShop?: number
  superimposed?: number
  /** 3 and 4: can't be used. */
  statues?: number
  promotionRange?: number
  lstGoodsCategoryId?: Listed<Id>
}

/** A coupon as an order sees it. */
export interface OrderCoupon extends Coupon {
  isCanUse?: boolean
  /** What is missing to the least spend. */
  shortage?: Amount
  couponApplyGoodsList?: Listed<{ goodsSn: string; trueAmount: Amount }>
  maxExchangeQuantity?: number
}

/** A coupon that rules may give. */
export interface CouponOffer {
  id: Id
  shareTitle?: string
  shareContent?: string
  isSelect?: boolean | number
}

interface CouponKinds {
  supportDiscountCoupon?: 1
  supportExchangeCoupon?: 1
}

export interface PointBaseConfig {
  /** Also the id of the promotion that takes points for cash. */
  id?: Id
  consumeEnable?: number
  consumeAmount?: number | string
  consumePointIncome?: number | string
  rechargeEnable?: number
  rechargeAmount?: number | string
  rechargePointIncome?: number | string
  /** 1: for ever, 2: until a day of the year, month 0 being every month. */
  pointAvailableType?: number
  pointAvailableTypeMonth?: number | string
  pointAvailableTypeDay?: number | string
}

export interface PointRecordRow {
  createTime?: number
  updateTime?: number
  businessType: number
  promotionType?: number
  businessSn?: string
  payAmount?: Amount
  point: number
}

export interface PointRecordQuery extends PageQuery {
  clientId: Id
  businessTypeList?: number[]
  businessSn?: string
  createTimeBegin?: string
  createTimeEnd?: string
}

/** One line of a member's balance ledger. */
export interface ClientRecordRow {
  businessSn: string
  /** 6 recharge, 31 sale, 32 return. */
  businessItem: number
  accountItemName?: string
  businessUserName?: string
  accountName?: string | null
  createTime: number
  realAmount?: Amount
  balanceDueAmount?: Amount
  oppositeSideBalance?: Amount
  oppositeSideId?: Id
}

export interface ClientRecordQuery extends PageQuery {
  clientId?: Id
  oppositeSideId?: Id
  businessItem?: string
  businessUserId?: Id
  createTimeBegin?: string
  createTimeEnd?: string
}

export interface ClientRecord extends Partial<ClientRecordRow> {
  handlerName?: string
  giftAmount?: Amount
  discountAmount?: Amount
}

export interface BoughtGoodsRow {
  goodsSn: string
  barCode?: string
  goodsName: string
  imgUrl?: string
  /** On average. */
  truePrice?: Amount
  quantity: number
  trueAmount?: Amount
}

export interface MemberCardCode {
  /** The picture, ready to be shown. */
  base64: string
  /** Status 1: the member card is open. */
  memberCardVO?: { status?: number }
}

/** A member who has just joined by scanning the code. */
export interface RecentMember {
  clientId?: Id
  clientName?: string
  headImg?: string
  cid?: Id
}

export interface RechargeRequest {
  accountId: Id
  accountItem: 6
  clientId: Id
  amount: Amount
  giftAmount?: Amount
  discountAmount?: Amount
  remark: string
  /** authCode: the customer's payment code. */
  payReqParam: { authCode: string; payType: string; channel: string; mchNo: null }
  recharge: true
  /** The chosen offer. */
  rechargeId: Id
  giftScoreEnable: number
  giftCouponEnable: number
  businessUserId: Id
}

export interface PayTrade {
  tradeStatus?: 'success' | 'wait' | 'fail' | 'close' | (string & {})
  tradeSn?: string
  errorMsg?: string
}

/** A recharge offer. */
export interface MemberCardChargeConfig {
  id: Id
  rechargeAmount: number
  giftAmountStatus?: number
  giftAmount?: Amount
  giftScoreStatus?: number
  giftScore?: number
  giftCouponStatus?: number
  giftCoupon?: number | string
  couponList?: Listed<{
    id: Id
    couponName: string
    shareTitle?: string
    validBegin?: number
    validEnd?: number
    /** Absent or 0: can be given; 1 received already, 2 none left, 3 expired. */
    couponStatus?: number
  }>
}

const CLIENT = '/admin/inner/client/'
const LEVEL = '/admin/clientLevel/'
const COUPON = '/admin/coupon/'
const BALANCE = '/admin/inner/finance/banlance/'
const CLOUD = { base: 'cloudServer' } as const

export const getClientList = post<
  ServerReply<OptionListPage<MemberListRow> & { enableClientLevelDiscount?: boolean | number; currentDate?: number }>,
  MemberQuery
>(`${CLIENT}retail/clientListJSON.ac`, as.query)
export const queryRetailClientTotalBalance = post<
  ServerReply<{ totalClientCount: number; totalBalance: Amount; totalScore: number }>,
  MemberQuery
>(`${CLIENT}retail/queryRetailClientTotalBalance.ac`, as.query)
export const getRetailClientInfo = post<ServerReply<Member>, { clientId: Id }>(
  `${CLIENT}retail/getRetailClientInfo.ac?supportExchangeCoupon=1`,
  as.form
)
export const getClientSelect = post<OptionListPage<ListOption & { cellphone?: string }>, SearchQuery>(
  `${CLIENT}clientSelectJSON.ac`,
  as.query
)
/** False: another member has this name. */
export const checkClientUnique = post<NameCheck, { newName: string; clientId: Id }>(
  `${CLIENT}clientIsUnique.ac`,
  as.query
)
/** True: another member has this phone. */
export const checkClientPhoneUnique = post<ServerReply<boolean>, { cellphone: string; clientId: Id }>(
  `${CLIENT}clientPhoneIsUnique.ac`,
  as.query
)
export const addNewClientBaseInfo = write<ServerReply<{ clientEditResponseDTO: Member }>, MemberSavePayload>(
  `${CLIENT}newClientBaseInfoAdd.ac`,
  as.body
)
export const editNewClientBaseInfo = write<ServerReply, MemberSavePayload>(`${CLIENT}newClientBaseInfoEdit.ac`, as.body)
export const getTargetInfo = post<ServerReply<MemberTarget>, { clientId: Id }>(
  '/push/mss/target/is/targetInfoGet.ac',
  as.query,
  CLOUD
)
export const getSaleGroupByGoodList = post<
  RowsPage<BoughtGoodsRow>,
  ReportQuery & PageQuery & { businessType: 1 },
  PageQuery
>('/admin/inner/report/retail/sale/saleGroupByGoodListJSON.ac', as.bodyQuery)

export const getAllClientItems = post<MemberCategory[]>(`${CLIENT}item/getAllClientItems.ac`)
export const checkClientItemNameUnique = post<NameCheck, { newName: string }>(
  `${CLIENT}item/itemNameIsUnique.ac`,
  as.query
)
export const saveClientItem = write<ServerReply, Partial<MemberCategory>>(
  `${CLIENT}item/clientItemSaveOrUpdate.ac`,
  as.body
)
export const deleteClientItem = write<ServerReply, { id: Id }>(`${CLIENT}item/clientItemDelete.ac`, as.form)

export const getAllClientLevel = cachedPost<ServerReply<ClientLevel[]>>(`${LEVEL}allClientLevel.ac`)
/** True: the name is free. */
export const checkClientLevelUnique = post<ServerReply<boolean>, { name: string }>(
  `${LEVEL}clientLevelIsUnique.ac`,
  as.body
)
export const saveClientLevel = write<ServerReply, Partial<ClientLevel>>(`${LEVEL}clientLevelSaveOrUpdate.ac`, as.body)
export const updateAllClientLevelShowOrder = write<ServerReply, ClientLevel[]>(
  `${LEVEL}updateAllClientLevelShowOrder.ac`,
  as.body
)
export const deleteClientLevel = write<ServerReply, { id: Id }>(`${LEVEL}deleteClientLevel.ac`, as.body)
export const getClientLevelBaseConfigInfo = cachedPost<ServerReply<ClientLevelBaseConfig>>(
  `${LEVEL}baseConfig/getBaseConfigInfo.ac`
)
export const saveClientLevelBaseConfig = write<ServerReply, ClientLevelBaseConfig>(
  `${LEVEL}baseConfig/saveOrUpdateBaseConfig.ac`,
  as.body
)
export const getUpdownRuleInfo = post<ServerReply<UpdownRuleInfo>, { id: Id }>(
  `${LEVEL}updownRule/getUpdownRuleInfo.ac`,
  as.body
)
export const saveUpdownRuleInfo = write<ServerReply, UpdownRuleInfo>(
  `${LEVEL}updownRule/updownRuleInfoSaveOrUpdate.ac`,
  as.body
)

/** Status 1: to be used, 3: used, 2: expired. */
export const getReceivedCouponList = post<
  RowsPage<Coupon>,
  CouponKinds & { clientId: Id; page: number; status: number }
>(`${COUPON}getReceivedCouponList.ac`, as.query)
export const getGoodsApplyCoupon = post<ServerReply<OrderCoupon[]>, object>(`${COUPON}getGoodsApplyCoupon.ac`, as.body)
export const getGoodsApplyMultiCoupon = post<ServerReply<OrderCoupon[]>, object>(
  `${COUPON}getGoodsApplyMultiCoupon.ac`,
  as.body
)
export const getApplyCoupon = post<ServerReply<Coupon[]>, CouponKinds & { clientId: Id; storeId?: Id }>(
  `${COUPON}getApplyCoupon.ac`,
  as.body
)
export const getAllCoupon = post<ServerReply<CouponOffer[]>, CouponKinds & { status: 6 }>(
  `${COUPON}getAllCoupon.ac`,
  as.body
)
export const getCouponByIds = post<ServerReply<CouponOffer[]>, CouponKinds & { idList: number[] }>(
  `${COUPON}getCouponByIds.ac`,
  as.body
)

export const getClientPointBaseConfigInfo = post<ServerReply<PointBaseConfig>>(
  '/bms/is/clientPoint/baseConfig/getBaseConfigInfo.ac',
  as.none,
  CLOUD
)
/** Either part by itself: how points are earned, or how long they last. */
export const saveClientPointBaseConfig = write<
  ServerReply,
  { baseConfigInfo: object } | { pointAvailableConfigInfo: PointBaseConfig }
>('/bms/is/clientPoint/baseConfig/saveOrUpdateBaseConfig.ac', as.body, CLOUD)
/** Sets the points of all members to zero. */
export const clearClientPoint = write<ServerReply, object>(`${BALANCE}clearClientPointV2.ac`, as.body)
export const getClientPointRecordList = post<RowsPage<PointRecordRow>, { page: number }, PointRecordQuery>(
  '/bms/is/clientPoint/record/clientPointRecordListJSON.ac',
  as.queryBody,
  CLOUD
)
export const getClientRecordPageList = post<ReplyWith<{ data: RowsPage<ClientRecordRow> }>, ClientRecordQuery>(
  `${BALANCE}record/clientRecordPageList.ac`,
  as.body
)
export const getClientRecord = post<ServerReply<ClientRecord>, { businessSn: string; oppositeSideId: Id }>(
  `${BALANCE}record/getClientRecord.ac`,
  as.body
)

/** Succeeds when the company has released the mini program that takes deposits. */
export const getCompanyReleaseLastVersion = post<ServerReply, Id>(
  '/push/wxa/deposit/is/getCompanyReleaseLastVersion.ac',
  as.value('cid'),
  CLOUD
)
/** The code by which customers join, with salerId as the person who invites them. */
export const createWxaQrcodeBase64 = (
  query: { salerId: Id },
  cid: Id,
  deposit: boolean,
  body: { sourceParam: string }
) =>
  post<ServerReply<MemberCardCode>>(
    address`/memberCard/${cid}/${deposit ? 'deposit' : 'common'}/createWxaQrcodeBase64.ac`,
    as.queryBody,
    { base: 'tmsServer' }
  )(query, body)
export const queryRecentCreateUserByMemberCode = post<ServerReply<RecentMember[]>>(
  `${CLIENT}queryRecentCreateUserByMemberCode.ac`
)
export const isOpenRecentScanMembershipCode = post<ServerReply<boolean>>(`${CLIENT}isOpenRecentScanMembershipCode.ac`)
export const clearRecentScanMembershipCodeClient = post<ServerReply, Id>(
  `${CLIENT}clearRecentScanMembershipCodeClient.ac`,
  as.value('clientId')
)

export const saveFastReceipt = write<
  ServerReply<{ fastReceiptVO?: { receiptSn: string; state: number }; salePayTradeVO?: PayTrade }>,
  RechargeRequest
>('/admin/inner/pay/fastReceipt.ac', as.body)
export const getTrade = post<ServerReply<{ salePayTradeVO?: PayTrade }>, { tradeSn: string }>(
  '/admin/inner/pay/getTrade.ac',
  as.query
)
export const getMemberCardChargeConfigListByClientId = post<ServerReply<MemberCardChargeConfig[]>, { clientId: Id }>(
  `${CLIENT}member/card/config/getMemberCardChargeConfigListByClientId.ac`,
  as.query
)
