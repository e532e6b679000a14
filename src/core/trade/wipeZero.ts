import { type Amount, Decimal, money, moneyText } from '@/core/base/money'

/** What the cashier settings say about small change. */
export interface WipeZeroSettings {
  enableWipeZero?: number
  wipeZeroRule?: string
  wipeZeroAccuracy?: string
}

const STEPS: Record<string, Amount> = { yuan: 1, jiao: 0.1 }
const ROUNDINGS: Record<string, Decimal.Rounding> = {
  round: Decimal.ROUND_HALF_UP,
  floor: Decimal.ROUND_FLOOR,
  ceil: Decimal.ROUND_CEIL
}

/** What the settings take off this amount; below 0 when they round up, nothing when they have no say. */
export function autoWipeZero(amountDue: Amount, settings: WipeZeroSettings): number | undefined {
  const step = STEPS[settings.wipeZeroAccuracy ?? '']
  const rounding = ROUNDINGS[settings.wipeZeroRule ?? '']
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
