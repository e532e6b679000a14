import { money } from '@/core/base/money'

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
  if (!text) return '请输入折扣'
  if (Number(text) < 0) return '折扣不能小于0'
  if (!/^(\d+\.?\d*|\.\d+)$/.test(text)) return '请输入正确的数值'
  if (/\.\d{3}/.test(text)) return '折扣最多两位小数'
  const isKnown = [100, ...presets.map(({ value }) => value)].some((value) => money(value).eq(money(text)))
  return isKnown ? '已存在该折扣' : undefined
}
