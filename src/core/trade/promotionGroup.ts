import type { Decimal } from '@/core/base/money'
import type { CartLine, CartSku, GiftAllowance, LadderRule, PromotionGroup, SalesPromotionDTO } from './types'

/** Where a group stands against its promotion. Everything that shows, tests or books a promotion reads this. */
export interface GroupEvaluation {
  /** An empty record for SKUs that join none. */
  promotion: SalesPromotionDTO
  /** Lines and SKUs that are bought; gifts never count in any figure here. */
  bought: { line: CartLine; sku: CartSku }[]
  giftLines: CartLine[]
  /** Before discount, after the SKUs' own discounts, and the part of that on which points count. */
  amount: Decimal
  trueAmount: Decimal
  pointAmount: Decimal
  pieces: number
  /** What the threshold is compared with: the group's amount or pieces, of same-goods gifts those of the largest SKU. */
  value: Decimal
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

/** The cart by promotion: a group for each one joined, then what could join one but doesn't, then the rest. */
export function groupCart(_cartList: CartLine[]): PromotionGroup[] {
  throw new Error('not yet')
}

export function evaluateGroup(_group: PromotionGroup): GroupEvaluation {
  throw new Error('not yet')
}

/** What the promotion takes off the group's true prices, at most the cap: `trueAmount` in totals, `amount` in requests. */
export function promotionAmount(_evaluation: GroupEvaluation, _cap: Decimal): Decimal {
  throw new Error('not yet')
}

export interface CartTotals {
  totalAmount: string
  totalTrueAmount: string
  clientPointTotalTrueAmount: string
  promotionAmount: Decimal
}

export function cartTotals(_evaluations: GroupEvaluation[]): CartTotals {
  throw new Error('not yet')
}
