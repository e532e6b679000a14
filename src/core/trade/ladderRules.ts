import { type Amount, isGiven, money } from '@/core/base/money'
import { fromJson } from '@/core/base/text'
import type { LadderRule, SalesPromotionDTO } from './types'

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
