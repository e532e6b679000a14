import type { Id } from '@/core/base/ids'
import type { Amount, Decimal } from '@/core/base/money'

export type { Id }

/** A SKU's place in the world: goods, colour (0 = 均色), size (0 = 均码). */
export interface SkuKey {
  goodsSn: string
  colorId: Id
  sizeId: Id
}

/** One tier: from this value on (元 or 件), this benefit (元 off, a rate in 折, or gift pieces). */
export interface LadderRule {
  condition: Amount
  promotion: Amount
}

/** So many pieces together cost this amount. */
export interface FixedPriceRule {
  piece: number
  amount: Amount
}

/** What a sales promotion gives: money off, a rate, gifts. */
export type SalesEffect = 'reduce' | 'discount' | 'present'

/** A promotion of kind 400, 700 or 900; kind and id together tell it apart. An empty record stands for none. */
export interface SalesPromotionDTO {
  id?: Id
  promotionType?: number
  /** 1 while it is in force. */
  timeStatus?: number
  startTime?: number
  endTime?: number
  name?: string
  /** 400: LadderRule, 700: FixedPriceRule. */
  rulesList?: (LadderRule | FixedPriceRule)[] | null

  // 400
  salesPromotionName?: string
  salesPromotionConditionValue?: SalesEffect
  /** What its threshold counts: 0 pieces, anything else money. */
  salesPromotionCondition?: number
  salesPromotionConditionConfig?: Amount
  salesPromotionConditionDiscount?: Amount
  /** Set: once for every whole threshold. */
  repeatStatus?: number | boolean | null
  /** 2: in tiers, which promotionConfig holds as JSON text. */
  mode?: number
  promotionConfig?: string | null
  /** Set: the gifts are the goods bought, and each of them must reach the threshold by itself. */
  samePresentStatus?: number | boolean | null
  /** 1: the member's own discount counts too. */
  clientDiscountStatus?: number
  /** Unset: member prices don't count. */
  clientItemPriceStatus?: number | boolean | null
  /** Set: only the retail price counts. */
  retailPriceStatus?: number | boolean | null
  /** 1 listed goods, 3 categories, else all goods; the same for its gifts. */
  salesPromotionRange?: number
  giftSalesPromotionRange?: number
  /** The SKU it was served for takes part only as a gift. */
  isGift?: number | boolean | null
  lstGoodsCategoryDTO?: { categoryId: Id; isGift?: number | boolean | null }[]

  // 700
  /** One rule, again and again; or one bundle, priced by its number of pieces. */
  promotionResult?: 'fixed' | 'ladderFixed'
  promotionRange?: number
  lstGoodsCategoryId?: Id[]
  /** 2: without end. */
  effectiveTimeType?: number

  // 900
  activityId?: Id
  activityName?: string
  activityPrice?: Amount
  /** 1: the SKU can't leave it. */
  orderFixedJoinStatus?: number
  validBegin?: number
  validEnd?: number
}

/** Goods of one colour and size in the cart. Unit prices and amounts are texts with two decimals. */
/** What the cashier has set about a piece's price. */
export type HandPrices = Partial<Pick<CartSku, 'price' | 'discount' | 'truePrice'>>

export interface CartSku extends SkuKey {
  name?: string
  colorName?: string
  sizeName?: string
  multipleProp?: boolean
  quantity: number
  /** Before discount. */
  price: string
  /** In percent; 100 = none. */
  discount: number | string
  /** After the SKU's discount or special price. */
  truePrice: string
  /** Stays as it is when prices are asked for anew; goods of a promotion have none. */
  setByHand?: HandPrices
  /** The SKU's own price has yet to be asked for. */
  isProvisional?: boolean
  retailPriceArea?: string
  /** price × quantity. */
  amount: string
  /** truePrice × quantity. */
  trueAmount: string
  clientItemPrice?: string | number | null
  storePrice?: string | number | null
  /** The promotions it may join, and the one it joins. */
  lstSalesPromotionDTO?: SalesPromotionDTO[]
  promotionActivity?: SalesPromotionDTO
  /** The cashier chose that it joins none. */
  promotionOptOut?: boolean
  skuBarCode?: string
  barCode?: string
  packetNumber?: number
  isGift?: number
  /** Of a gift, and of what a held order brought. */
  promotionId?: Id | null
  promotionType?: number | null
  /** The SKU's share of what a sales promotion takes off. */
  salesPromotionAmount?: Amount
  /** Stock. */
  number?: number
}

/** Goods in the cart; a gift line holds gifts of one promotion alone. */
export interface CartLine {
  id?: Id
  goodId?: Id
  goodsSn: string
  name?: string
  imagine?: string
  retailPriceArea?: Amount
  /** Separated by commas; the second pair without the hidden ones. */
  sizeIds?: string
  colorIds?: string
  sizeIdNoHiddens?: string
  colorIdNoHiddens?: string
  quantity?: number
  /** 1: the member's prices and points count for these goods; 2: they don't. */
  clientPointState?: number
  multipleProp?: boolean
  isCodeLess?: boolean
  skuList: CartSku[]
}

/**
 * Part of the cart: what joins one promotion (one SKU a line, its gift lines last), what could join one but doesn't,
 * or what has none to join. The SKUs are the cart's own records.
 */
export type PromotionGroup = CartLine[]

/** How many pieces of itself a SKU earns as gifts. */
export interface GiftAllowance extends SkuKey {
  count: number
}

/** Where a group stands against its promotion. Everything that shows, tests or books a promotion reads this. */
export interface GroupEvaluation {
  /** An empty record for SKUs that join none. */
  promotion: SalesPromotionDTO
  /** What is bought; gifts never count in any figure here. */
  bought: { line: CartLine; sku: CartSku }[]
  giftLines: CartLine[]
  /** Before discount, after the SKUs' own discounts, and the part of that whose goods count for points. */
  amount: Decimal
  trueAmount: Decimal
  pointAmount: Decimal
  pieces: number
  /** What the threshold counts, over the whole group; for gifts of the same goods, of the largest SKU alone. */
  unit: '元' | '件'
  isMet: boolean
  /** The tier reached, the one to reach next and how much is missing to it. */
  rule?: LadderRule
  nextRule?: LadderRule
  missing: Decimal
  /** 元 off, a rate in 折, or gift pieces: what the tier reached yields, repeats included. */
  benefit: Decimal
  /** How many gifts each SKU earns, where the gifts are the goods bought. */
  allowances?: GiftAllowance[]
  /** What bundles at a fixed price take off; below 0 when they cost more than their pieces. */
  fixedPriceDiscount: Decimal
  /** fixedPriceSkuKey of the SKUs that stand in complete bundles. */
  bundled: ReadonlySet<string>
}

/** What a piece costs; a price that isn't there is null. */
export interface SkuPriceResult {
  price: string
  discount: number | string
  truePrice: string
  retailPriceArea: string
  amount: string
  trueAmount: string
  clientItemPrice: string | null
  storePrice: string | null
}

/** What prices read of a member; without an id there is none. */
export interface PricedMember {
  id?: Id
  /** In percent, as are the others: the member's own, the level's, the paid card's. */
  discount?: Amount
  clientPointDiscount?: Amount
  paidMember?: { discount?: Amount; discountStatus?: number } | null
  priceTypeId?: Id | null
}
