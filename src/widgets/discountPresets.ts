import { money } from '@/core/base/money'
import { discountFault } from '@/core/trade/purchaseLines'

export interface DiscountPreset {
  text: string
  /** In percent; as it was typed, where the user has added it. */
  value: number | string
}

export const DEFAULT_DISCOUNT_LIST: readonly DiscountPreset[] = [95, 90, 85, 80, 75].map((value) => ({
  text: `${value}%`,
  value
}))

/** Why this can't become a preset; nothing when it can. */
export function discountRefusal(text: string, presets: readonly DiscountPreset[]) {
  const fault = discountFault(text)
  if (fault) return fault
  const isKnown = [100, ...presets.map(({ value }) => value)].some((value) => money(value).eq(money(text)))
  return isKnown ? '已存在该折扣' : undefined
}
