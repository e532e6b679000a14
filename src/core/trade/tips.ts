import { type Amount, cents, money, moneyText } from '@/core/base/money'
import { isSameSku } from './cart'
import { bundleText, fixedPriceRules, pickFixedPriceRule } from './fixedPrice'
import { isLadderPromotion } from './ladderRules'
import type { GiftAllowance, GroupEvaluation, SalesEffect, SalesPromotionDTO } from './types'

const EFFECTS: Record<SalesEffect, { verb: string; unit: string }> = {
  reduce: { verb: '减', unit: '元' },
  discount: { verb: '打', unit: '折' },
  present: { verb: '送', unit: '件' }
}

export const effectOf = ({ salesPromotionConditionValue: effect }: SalesPromotionDTO): SalesEffect =>
  effect && effect in EFFECTS ? effect : 'present'

/** A number in its shortest form: 12.5, 3. */
const plain = (value: Amount) => money(value).toString()

/** What a 满减 takes off, never more than the goods come to. */
export const getPromotionAmount = ({ benefit, amount }: GroupEvaluation) =>
  benefit.gt(amount) ? moneyText(amount) : plain(benefit)

/** The rate of a 满折 in 折. */
export const getPromotionDiscount = ({ rule }: GroupEvaluation) => plain(rule ? rule.promotion : 10)

const giftsOf = ({ giftLines }: GroupEvaluation) => giftLines.flatMap(({ skuList }) => skuList)
const countGifts = (group: GroupEvaluation) => giftsOf(group).reduce((count, { quantity }) => count + quantity, 0)

function tipText(group: GroupEvaluation) {
  const { promotion, unit, rule, nextRule, benefit, allowances } = group
  const effect = effectOf(group.promotion)
  const { verb, unit: effectUnit } = EFFECTS[effect]
  const isLadder = isLadderPromotion(promotion)
  const missing = unit === '元' && (isLadder || allowances) ? moneyText(group.missing) : plain(cents(group.missing))

  if (!rule) {
    const comma = allowances && !isLadder ? ', ' : '，'
    return nextRule ? `还差${missing}${unit}${comma}可${verb}${plain(nextRule.promotion)}${effectUnit}` : ''
  }
  const given = countGifts(group)
  const result = {
    reduce: `已减${getPromotionAmount(group)}元`,
    discount: `已打${getPromotionDiscount(group)}折`,
    present: given > 0 ? `已送${given}件` : `可送${plain(benefit)}件`
  }[effect]
  const tip = `已满${plain(rule.condition)}${unit}，${result}`
  if (!nextRule) return tip
  const nextTier = `满${plain(nextRule.condition)}${unit}${verb}${plain(nextRule.promotion)}${effectUnit}`
  return `${tip}，还差${missing}${unit}${allowances ? '，' : ''}参与：${nextTier}`
}

export interface PromotionTip {
  text: string
  /** The discount in percent that the group's SKUs should have now. */
  discount?: number
  /** Set when more is given than earned: only these gifts of the promotion may stay. */
  keptGifts?: GiftAllowance[]
}

interface TipTerms {
  /** The cashier sells although a promotion isn't reached. */
  isDirectSale?: boolean
}

/** What has to change in the cart to keep up with a sales promotion. */
const CHANGES: Record<SalesEffect, (group: GroupEvaluation, terms: TipTerms) => Omit<PromotionTip, 'text'>> = {
  reduce: () => ({}),
  discount({ rule }, { isDirectSale }) {
    if (rule) return { discount: money(rule.promotion).times(10).toNumber() }
    return isDirectSale ? {} : { discount: 100 }
  },
  present(group) {
    const { benefit, allowances } = group
    const isEarned = allowances
      ? giftsOf(group).every((gift) => allowances.some((own) => isSameSku(own, gift) && gift.quantity <= own.count))
      : benefit.gte(countGifts(group))
    return isEarned ? {} : { keptGifts: allowances ?? [] }
  }
}

/** Where a sales promotion's group stands, and what has to change in the cart to keep up with it. */
export const getPromitionTip = (group: GroupEvaluation, terms: TipTerms = {}): PromotionTip => ({
  text: tipText(group),
  ...CHANGES[effectOf(group.promotion)](group, terms)
})

/** Where a fixed price's group stands: the bundles it has, and what the next one needs. */
export function getFixedPriceTip({ promotion, pieces }: GroupEvaluation) {
  const [first, ...larger] = fixedPriceRules(promotion)
  if (!first) return ''
  if (promotion.promotionResult === 'fixed')
    return pieces < first.piece
      ? `每${bundleText(first)}，还差${first.piece - pieces}件参与`
      : `每${bundleText(first)}，已有${pieces - (pieces % first.piece)}件参与`
  if (promotion.promotionResult !== 'ladderFixed') return ''
  if (pieces < first.piece) return `还差${first.piece - pieces}件可参与：${bundleText(first)}`
  const reached = pickFixedPriceRule(promotion, pieces)!
  const next = larger.find(({ piece }) => piece > pieces)
  return `已参与${bundleText(reached)}${next ? `，还差${next.piece - pieces}件参与${bundleText(next)}` : ''}`
}
