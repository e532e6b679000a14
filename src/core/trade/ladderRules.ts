import { type Amount, Decimal, isGiven, money, sum } from '@/core/base/money'
import { fromJson } from '@/core/base/text'
import type { CartSku, LadderRule, SalesPromotionDTO } from './types'

function parsedRules(promotionConfig: string): LadderRule[] {
  const rules = fromJson<{ rules?: LadderRule[] }>(promotionConfig)?.rules
  return Array.isArray(rules) ? rules : []
}

/** The tiers of a sales promotion, lowest first. */
export function getLadderRules(promotion?: SalesPromotionDTO | null): LadderRule[] {
  if (Array.isArray(promotion?.rulesList)) return promotion.rulesList as LadderRule[]
  return promotion?.promotionConfig ? parsedRules(promotion.promotionConfig) : []
}

/** The record with its tiers read, so that they are read only once. */
export const parseLadderRules = <T extends SalesPromotionDTO>(promotion: T): T =>
  promotion.promotionConfig ? { ...promotion, rulesList: parsedRules(promotion.promotionConfig) } : promotion

export const isLadderPromotion = (promotion?: SalesPromotionDTO | null) =>
  promotion?.mode === 2 && getLadderRules(promotion).length > 0

/** The last tier that the value reaches. One without a threshold is never reached, one from 0 on always. */
export function findLadderRule(rules: LadderRule[], value: Amount) {
  const reached = money(value)
  for (let index = rules.length - 1; index >= 0; index--) {
    const rule = rules[index]!
    if (isGiven(rule.condition) && money(rule.condition).lte(reached)) return { rule, index }
  }
  return undefined
}

/** The tier that the value reaches, else the first one as not matched; nothing for a promotion without tiers. */
export function matchLadderRule(promotion: SalesPromotionDTO, value: Amount) {
  const rules = getLadderRules(promotion)
  const reached = findLadderRule(rules, value)
  const rule = reached?.rule ?? rules[0]
  return rule && { conditionConfig: rule.condition, promotionDiscount: rule.promotion, isMatched: Boolean(reached) }
}

/** What a group has bought, as its thresholds count it. */
export interface BoughtGoods {
  skus: CartSku[]
  /** Before discount. */
  amount: Decimal
  pieces: number
}

/** Where a value stands. A promotion without tiers counts as one with a single tier, the only kind that can repeat. */
function tiersOf(promotion: SalesPromotionDTO, mayRepeat: boolean) {
  const { salesPromotionConditionConfig: condition, salesPromotionConditionDiscount: benefit } = promotion
  const isLadder = isLadderPromotion(promotion)
  const rules = isLadder ? getLadderRules(promotion) : [{ condition, promotion: benefit }]
  const isRepeated = !isLadder && mayRepeat && promotion.repeatStatus
  return (value: Decimal) => {
    const reached = findLadderRule(rules, value)
    const nextRule = rules.slice(reached ? reached.index + 1 : 0).find((rule) => money(rule.condition).gt(value))
    const repeats = reached && isRepeated && !money(condition).isZero() ? value.divToInt(money(condition)) : 1
    return {
      unit: promotion.salesPromotionCondition ? ('元' as const) : ('件' as const),
      isMet: Boolean(reached),
      rule: reached?.rule,
      nextRule,
      missing: nextRule ? money(nextRule.condition).minus(value) : new Decimal(0),
      benefit: money(reached?.rule.promotion).times(repeats)
    }
  }
}

/** Where a group stands against a sales promotion. */
export const standInTiers = (promotion: SalesPromotionDTO, { amount, pieces }: BoughtGoods, mayRepeat = true) =>
  tiersOf(promotion, mayRepeat)(promotion.salesPromotionCondition ? amount : money(pieces))

/** The same where the gifts are the goods bought: each SKU stands by itself. */
export function standInOwnGifts(promotion: SalesPromotionDTO, { skus }: BoughtGoods) {
  const standAt = tiersOf(promotion, true)
  const values = skus.map((sku) => money(promotion.salesPromotionCondition ? sku.amount : sku.quantity))
  const allowances = skus
    .map(({ goodsSn, colorId, sizeId }, index) => {
      const count = standAt(values[index]!).benefit.toNumber()
      return { goodsSn, colorId, sizeId, count }
    })
    .filter(({ count }) => count > 0)
  return { ...standAt(Decimal.max(0, ...values)), allowances, benefit: sum(allowances.map(({ count }) => count)) }
}
