import { Decimal, money } from '@/core/base/money'
import { promotionKey } from './cart'
import type { BoughtGoods } from './ladderRules'
import type { CartSku, FixedPriceRule, SalesPromotionDTO } from './types'

/** Bundles by their number of pieces, smallest first. */
export const fixedPriceRules = (promotion: SalesPromotionDTO) => (promotion.rulesList ?? []) as FixedPriceRule[]
/** So many pieces for so much. */
export const bundleText = ({ piece, amount }: FixedPriceRule) => `${piece}件${money(amount).toString()}`

export function pickFixedPriceRule(promotion: SalesPromotionDTO, pieces: number): FixedPriceRule | undefined {
  const rules = fixedPriceRules(promotion)
  if (promotion.promotionResult === 'fixed') return rules[0]
  if (promotion.promotionResult !== 'ladderFixed') return undefined
  const larger = rules.findIndex(({ piece }) => piece > pieces)
  return rules[(larger < 0 ? rules.length : larger) - 1]
}

/** A SKU within the promotion it joins. */
export const fixedPriceSkuKey = ({ colorId, sizeId, goodsSn, promotionActivity = {} }: CartSku) =>
  `${colorId}-${sizeId}-${goodsSn}-${promotionKey(promotionActivity)}`

/**
 * Bundles fill up in the order of the cart: what they take off, and which SKUs have a piece in a complete one.
 * Pieces worth less than their bundle cost the customer more: then the discount is below 0.
 */
export function getFixedPricePromotion(promotion: SalesPromotionDTO, skus: CartSku[]) {
  const pieces = skus.reduce((count, sku) => count + sku.quantity, 0)
  const rule = pickFixedPriceRule(promotion, pieces)
  const bundled = new Set<string>()
  if (!rule || !(rule.piece > 0) || pieces < rule.piece) return { discount: new Decimal(0), bundled }

  const bundles = promotion.promotionResult === 'fixed' ? Math.floor(pieces / rule.piece) : 1
  let worth = new Decimal(0)
  let open = bundles * rule.piece
  for (const sku of skus) {
    if (open === 0) break
    const taken = Math.min(sku.quantity, open)
    worth = worth.plus(money(sku.truePrice).times(taken))
    open -= taken
    bundled.add(fixedPriceSkuKey(sku))
  }
  return { discount: worth.minus(money(rule.amount).times(bundles)), bundled }
}

/** Half a bundle gives nothing; the smallest one decides whether the group takes part at all. */
export function standInFixedPrice(promotion: SalesPromotionDTO, { skus, pieces }: BoughtGoods) {
  const smallest = fixedPriceRules(promotion)[0]?.piece ?? 0
  const { discount, bundled } = getFixedPricePromotion(promotion, skus)
  return { isMet: smallest > 0 && pieces >= smallest, fixedPriceDiscount: discount, bundled }
}
