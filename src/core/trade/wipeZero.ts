import { type Amount, Decimal, money, moneyText } from '@/core/base/money'

const STEPS = { yuan: 1, jiao: 0.1 }
const ROUNDINGS = { round: Decimal.ROUND_HALF_UP, floor: Decimal.ROUND_FLOOR, ceil: Decimal.ROUND_CEIL }

/** What the cashier settings say about small change. */
export interface WipeZeroSettings {
  enableWipeZero?: number
  wipeZeroRule?: keyof typeof ROUNDINGS
  wipeZeroAccuracy?: keyof typeof STEPS
}

/** What the settings take off this amount; below 0 when they round up, nothing when they have no say. */
export function autoWipeZero(amountDue: Amount, settings: WipeZeroSettings): number | undefined {
  const step = settings.wipeZeroAccuracy && STEPS[settings.wipeZeroAccuracy]
  const rounding = settings.wipeZeroRule && ROUNDINGS[settings.wipeZeroRule]
  if (!settings.enableWipeZero || !step || rounding === undefined) return undefined
  const due = money(amountDue)
  return due.minus(due.toNearest(step, rounding)).toNumber()
}

/** The small change that one tap takes off: down to tens, to whole yuan, to whole jiao. */
export function wipeZeroOptions(amountDue: Amount): string[] {
  const options = [10, 1, 0.1].map((step) => moneyText(money(amountDue).mod(step)))
  return [...new Set(options)].filter((option) => money(option).gt(0))
}

/** Choosing the amount that is already taken off takes it back. */
export const chooseWipeZero = (current: Amount, chosen: Amount) => (money(current).eq(money(chosen)) ? '' : chosen)
