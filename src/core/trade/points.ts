import { type Amount, money } from '@/core/base/money'
import { type ChosenCoupon, sumUsableCoupons } from './amountDue'

/** `point` points are worth `amount`; the order takes at most `maxPoint` for at most `maxAmount`. */
export interface PointsCashOutRule {
  point?: number
  amount?: Amount
  maxPoint?: number
  maxAmount?: Amount
  applyCashOffsetGoodsSnList?: string[]
}
type Rule = PointsCashOutRule | null | undefined

/** Points that a sale takes, and the money that it takes off for them. */
export interface PointsUse {
  score: Amount
  scoreAmount: Amount
}

/** What the points become, and what to tell the cashier. A message alone leaves them as they are. */
export type PointsAnswer = Partial<PointsUse> & { message?: string }

/** A rule that gives points no worth lets none be used. */
const worthOf = (rule: Rule) => {
  const [point, amount] = [money(rule?.point), money(rule?.amount)]
  return point.gt(0) && amount.gt(0) ? { point, amount } : undefined
}

export const maxScore = (rule: Rule) => (worthOf(rule) ? money(rule?.maxPoint).toNumber() : 0)
export const maxScoreAmount = (rule: Rule) => (worthOf(rule) ? money(rule?.maxAmount).toNumber() : 0)

/** Points count in whole multiples of the rule. */
export function pointsToAmount(rule: Rule, points: Amount): number {
  const worth = worthOf(rule)
  if (!worth || money(points).gt(maxScore(rule))) return 0
  return money(points).divToInt(worth.point).times(worth.amount).toNumber()
}

export function amountToPoints(rule: Rule, amount: Amount): number {
  const worth = worthOf(rule)
  if (!worth) return 0
  if (money(amount).gt(maxScoreAmount(rule))) return maxScore(rule)
  return money(amount).divToInt(worth.amount).times(worth.point).toNumber()
}

const typed = (text: string, most: number, tooMuch: string, use: (value: number) => PointsUse): PointsAnswer => {
  const value = Number(text)
  if (!/^\d+$/.test(String(value))) return { message: '请输入整数' }
  return value > most ? { ...use(most), message: tooMuch } : use(value)
}

export const typeScore = (rule: Rule, text: string) =>
  typed(text, maxScore(rule), '抵扣积分不能大于最高可使用积分', (score) => ({
    score,
    scoreAmount: pointsToAmount(rule, score)
  }))

export const typeScoreAmount = (rule: Rule, text: string) =>
  typed(text, maxScoreAmount(rule), '抵扣金额不能大于最高可抵扣金额', (scoreAmount) => ({
    score: amountToPoints(rule, scoreAmount),
    scoreAmount
  }))

/** On leaving a field: down to points that the rule can value, and to just what they are worth. */
export function adjustPoints(rule: Rule, { score, scoreAmount }: PointsUse): PointsAnswer | undefined {
  const point = worthOf(rule)?.point
  const whole = point ? money(score).divToInt(point).times(point) : money(0)
  const worth = pointsToAmount(rule, whole)
  const adjusted = { score: whole.toNumber(), scoreAmount: worth }
  if (!money(scoreAmount).eq(worth))
    return { ...adjusted, message: '抵扣金额应为积分规则金额整数倍，已调整积分抵现金额，请确认' }
  if (!whole.eq(money(score)))
    return { ...adjusted, message: '抵扣积分应为积分规则中积分的整数倍，已调整抵扣积分，请确认' }
}

/**
 * Why a sale can't be sent with these points. `applicable` is the worth of the goods that they may pay, for a member
 * whose points may be taken for money.
 */
export function checkPoints(rule: Rule, use: PointsUse, applicable?: Amount): PointsAnswer | undefined {
  if (money(use.score).gt(maxScore(rule))) {
    const message = '抵扣积分不能大于最高可使用积分'
    // Of a held order whose member has spent them since: where none may be used, there is no field to correct them in.
    return maxScore(rule) && maxScoreAmount(rule) ? { message } : { score: 0, scoreAmount: 0, message }
  }
  const adjusted = adjustPoints(rule, use)
  if (adjusted) return adjusted
  if (applicable != null && money(use.scoreAmount).gt(money(applicable)))
    return { message: '积分抵现金额大于适用商品的总价' }
}

/** Where the company lets points and coupons exclude each other (`onlyOneActivity`), the first one chosen stays. */
export const isCanUsePoint = (onlyOneActivity: number, selectedCoupon: ChosenCoupon[]) =>
  !onlyOneActivity || !sumUsableCoupons(selectedCoupon).count
export const isCanUseCoupon = (onlyOneActivity: number, { score, scoreAmount }: PointsUse) =>
  !onlyOneActivity || (money(score).isZero() && money(scoreAmount).isZero())
