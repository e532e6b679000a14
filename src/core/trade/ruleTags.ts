import { getLadderRules, isLadderPromotion } from './ladderRules'
import { effectOf } from './tips'
import type { SalesPromotionDTO } from './types'

/** What a sales promotion promises, a text for each tier: 满300元减50, 满2件打8折, 满500元送1件. */
export function buildRuleTags(promotion: SalesPromotionDTO) {
  const unit = promotion.salesPromotionCondition ? '元' : '件'
  const { salesPromotionConditionConfig: condition, salesPromotionConditionDiscount: benefit } = promotion
  const rules = isLadderPromotion(promotion) ? getLadderRules(promotion) : [{ condition, promotion: benefit }]
  return rules.map((rule) => {
    const given = { discount: `打${rule.promotion}折`, reduce: `减${rule.promotion}`, present: `送${rule.promotion}件` }
    return `满${rule.condition}${unit}${given[effectOf(promotion)]}`
  })
}

/**
 * How many of the first tags stand before the last one, which is always shown, when they flow into so many lines; an
 * ellipsis takes the place of those left out.
 */
export function capTags(
  widths: number[],
  { width, lines, gap = 0, ellipsis = 0 }: { width: number; lines: number; gap?: number; ellipsis?: number }
) {
  const fits = (flow: number[]) => {
    let line = 1
    let used = 0
    for (const piece of flow) {
      if (used > 0 && used + gap + piece > width) {
        line++
        used = 0
      }
      used += (used > 0 ? gap : 0) + piece
    }
    return line <= lines
  }
  const head = widths.slice(0, -1)
  const last = widths.slice(-1)
  if (fits(widths)) return head.length
  let count = head.length - 1
  while (count > 0 && !fits([...head.slice(0, count), ellipsis, ...last])) count--
  return Math.max(0, count)
}
