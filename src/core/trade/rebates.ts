import { type Amount, isGiven, money, moneyText } from '@/core/base/money'

const ROUNDINGS: Record<string, string> = { round: '四舍五入', floor: '向下取整', ceil: '向上取整' }

interface Rounded {
  orderAmountRoundingMethod?: number | string
}
interface Threshold {
  ruleMinConsume?: Amount
}

export const CONSUME_BACK_TYPE = { FIXED_AMOUNT: 1, PERCENTAGE: 2 } as const
export const COUPON_GIFT_RULE_TYPE = { PERCENTAGE: 3, FIXED_COUPON: 6 } as const

const threshold = (result?: Threshold | null) => {
  const least = money(result?.ruleMinConsume)
  return least.gt(0) ? least.toString() : '0'
}
const share = (percentage: Amount, { orderAmountRoundingMethod: rounding }: Rounded) =>
  `消费金额*${isGiven(percentage) ? String(percentage) : '--'}%，${ROUNDINGS[rounding ?? ''] ?? '四舍五入'}`

/** By which rule a purchase brings money back. */
export function consumeBackRuleText(
  promotion?: (Rounded & { type?: number; backPercentage?: Amount }) | null,
  result?: Threshold | null
) {
  const type = promotion?.type
  if (promotion && type === CONSUME_BACK_TYPE.PERCENTAGE) return share(promotion.backPercentage, promotion)
  return type === CONSUME_BACK_TYPE.FIXED_AMOUNT ? `消费满${threshold(result)}，返现固定金额` : ''
}

/** By which rule a purchase brings coupons. */
export function couponGiftRuleText(
  rule?: (Rounded & { ruleType?: number; giftPercentage?: Amount }) | null,
  result?: Threshold | null
) {
  const type = rule?.ruleType
  if (rule && type === COUPON_GIFT_RULE_TYPE.PERCENTAGE) return share(rule.giftPercentage, rule)
  return type === COUPON_GIFT_RULE_TYPE.FIXED_COUPON ? `消费满${threshold(result)}，返固定优惠券` : ''
}

export const formatConsumeBackMoney = (value: Amount) => `¥${moneyText(value)}`
