import { uniq } from 'es-toolkit'
import { PROMOTION_TYPE } from '@/core/base/constants'
import { Decimal, sum } from '@/core/base/money'
import { fixedPriceSkuKey, standInFixedPrice } from './fixedPrice'
import { type BoughtGoods, standInOwnGifts, standInTiers } from './ladderRules'
import {
  effectOf,
  getFixedPriceTip,
  getPromitionTip,
  getPromotionAmount,
  getPromotionDiscount,
  type PromotionTip
} from './tips'
import type { CartSku, GroupEvaluation, Id, SalesPromotionDTO } from './types'

/** What documents list under promotionType beside the promotions that goods join. */
type OrderOffer = 'CLIENT_POINT_AS_DISCOUNT' | 'CLIENT_POINT_AS_AMOUNT' | 'COUPON' | 'DOUYIN_VOUCHERS'
type GoodsPromotion = Exclude<keyof typeof PROMOTION_TYPE, OrderOffer>
export type GoodsPromotionType = (typeof PROMOTION_TYPE)[GoodsPromotion]
/** Something for each of them, in the order in which they are offered. */
export type ByPromotion<Value> = Record<GoodsPromotion, Value>

const KIND_OF_TYPE = {
  [PROMOTION_TYPE.SALES_PROMOTION]: effectOf,
  [PROMOTION_TYPE.FIXED_PRICE]: () => 'fixedPrice' as const,
  [PROMOTION_TYPE.SPECIAL_PRICE]: () => 'specialPrice' as const
} satisfies Record<GoodsPromotionType, (promotion: SalesPromotionDTO) => string>

/** What a promotion is to the shop. Sales promotions are of one type, and told apart by what they give. */
export type PromotionKind = ReturnType<(typeof KIND_OF_TYPE)[GoodsPromotionType]>

/** All that one kind of promotion does differently from another. */
interface CommonTraits {
  // Words
  /** On a badge. */
  badge: string
  /** Where there is room for more, and for all sales promotions the same. */
  family: string
  nameOf: (promotion: SalesPromotionDTO) => string | undefined
  /** In which form its rules are shown. */
  rules: 'tiers' | 'bundles' | 'none'
  /** First and last day; nothing where it has no end. */
  periodOf: (promotion: SalesPromotionDTO) => [from?: number, to?: number] | undefined
  /** Where its group stands, and what has to change in the cart to keep up with it. */
  tip: (group: GroupEvaluation, terms?: { isDirectSale?: boolean }) => PromotionTip
  /** What a group that has met it is told. */
  reached: (group: GroupEvaluation) => string

  // Goods
  /** The goods that take part: those that the backend lists for the promotion, those of some categories, or all. */
  covers: (promotion: SalesPromotionDTO) => 'listed' | Id[] | undefined
  /** Where the promotion's group stands; nothing where there is no condition to meet. */
  stand: (promotion: SalesPromotionDTO, bought: BoughtGoods) => Partial<GroupEvaluation>
  /** The SKUs in its group that get nothing out of the promotion. */
  leavesOut: (group: GroupEvaluation) => CartSku[]

  // Money
  /** Off the whole group, and up to the cap where it could be more; null where the SKUs' own prices hold all it gives. */
  takesOff: ((group: GroupEvaluation, cap: Decimal) => Decimal) | null
  /** What the customer saves, as requests name it. */
  worth: (group: GroupEvaluation) => Decimal
  /** The rate of its goods comes once the group has reached it. */
  isRatedByGroup: boolean
  /**
   * The promotion's price takes the place of the goods' own: such a promotion has no condition, comes before others, may
   * hold its goods fast, and isn't for goods that cost nothing. Neither points nor a discount over the order go on top.
   */
  setsPrice: boolean
}

interface SalesPromotionTraits extends CommonTraits {
  /**
   * One of 满减送: it says which prices of members count. The backend names each piece's share of it, and points may pay
   * for the rest where the company allows it. Gifts in the cart belong to promotions of this type.
   */
  isSalesPromotion: true
  /** Once the condition is met, the cashier picks gifts. */
  givesGifts: boolean
}
interface OtherTraits extends CommonTraits {
  isSalesPromotion: false
  givesGifts: false
}
type PromotionTraits = SalesPromotionTraits | OtherTraits

const LISTED = 1
const CATEGORIES = 3
const coverage = (range: number | undefined, categories: Id[]) =>
  range === LISTED ? 'listed' : range === CATEGORIES ? categories : undefined

const savedOnPrices = ({ amount, trueAmount }: GroupEvaluation) => amount.minus(trueAmount)
const reduction = ({ benefit }: GroupEvaluation, cap: Decimal) => Decimal.min(benefit, cap)

const SALES_PROMOTION = {
  family: '满减送',
  nameOf: ({ salesPromotionName }) => salesPromotionName,
  rules: 'tiers',
  periodOf: ({ startTime, endTime }) => [startTime, endTime],
  tip: getPromitionTip,
  reached: () => '',
  covers({ salesPromotionRange, lstGoodsCategoryDTO }) {
    const bought = (lstGoodsCategoryDTO ?? []).filter(({ isGift }) => !isGift)
    return coverage(salesPromotionRange, uniq(bought.map(({ categoryId }) => categoryId)))
  },
  stand: standInTiers,
  leavesOut: ({ bought, isMet }) => (isMet ? [] : bought.map(({ sku }) => sku)),
  givesGifts: false,
  takesOff: null,
  isSalesPromotion: true,
  isRatedByGroup: false,
  setsPrice: false
} satisfies Partial<SalesPromotionTraits>

const PROMOTION_KINDS: Record<PromotionKind, PromotionTraits> = {
  reduce: {
    ...SALES_PROMOTION,
    badge: '满减',
    reached: (group) => `已减${getPromotionAmount(group)}元`,
    takesOff: reduction,
    worth: (group) => reduction(group, group.amount)
  },
  discount: {
    ...SALES_PROMOTION,
    badge: '满折',
    reached: (group) => `已打${getPromotionDiscount(group)}折`,
    stand: (promotion, bought) => standInTiers(promotion, bought, false),
    worth: savedOnPrices,
    isRatedByGroup: true
  },
  present: {
    ...SALES_PROMOTION,
    badge: '满送',
    stand: (promotion, bought) => (promotion.samePresentStatus ? standInOwnGifts : standInTiers)(promotion, bought),
    givesGifts: true,
    worth: ({ giftLines }) => sum(giftLines.flatMap(({ skuList }) => skuList.map(({ amount }) => amount)))
  },
  fixedPrice: {
    badge: '一口价',
    family: '一口价',
    nameOf: ({ name }) => name,
    rules: 'bundles',
    periodOf: ({ effectiveTimeType, startTime, endTime }) =>
      effectiveTimeType === 2 ? undefined : [startTime, endTime],
    tip: (group) => ({ text: getFixedPriceTip(group) }),
    reached: () => '已满足',
    covers: ({ promotionRange, lstGoodsCategoryId }) => coverage(promotionRange, lstGoodsCategoryId ?? []),
    stand: standInFixedPrice,
    leavesOut: ({ bought, bundled }) => bought.flatMap(({ sku }) => (bundled.has(fixedPriceSkuKey(sku)) ? [] : sku)),
    givesGifts: false,
    takesOff: ({ fixedPriceDiscount }) => fixedPriceDiscount,
    worth: ({ fixedPriceDiscount }) => fixedPriceDiscount,
    isSalesPromotion: false,
    isRatedByGroup: false,
    setsPrice: false
  },
  specialPrice: {
    badge: '特价',
    family: '限时特价',
    nameOf: ({ activityName, name }) => activityName || name,
    rules: 'none',
    periodOf: ({ validBegin, validEnd }) => [validBegin, validEnd],
    tip: () => ({ text: '' }),
    reached: () => '',
    covers: () => 'listed',
    stand: () => ({}),
    leavesOut: () => [],
    givesGifts: false,
    takesOff: null,
    worth: savedOnPrices,
    isSalesPromotion: false,
    isRatedByGroup: false,
    setsPrice: true
  }
}

export const isGoodsPromotion = (type?: number | null): type is GoodsPromotionType =>
  type !== undefined && type !== null && type in KIND_OF_TYPE

/** The row of a promotion; nothing for the empty record that stands for none. */
export const promotionTraits = (promotion?: SalesPromotionDTO | null): PromotionTraits | undefined =>
  promotion && isGoodsPromotion(promotion.promotionType)
    ? PROMOTION_KINDS[KIND_OF_TYPE[promotion.promotionType](promotion)]
    : undefined
