import { money } from '@/core/base/money'
import { discountFault } from '@/core/trade/purchaseLines'
import { changeUserSetting, userSetting } from '@/core/store/userSettings'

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

const KEY = 'retailApp.discountList'
const orDefaults = (saved: unknown): readonly DiscountPreset[] => (Array.isArray(saved) ? saved : DEFAULT_DISCOUNT_LIST)

export const discountPresets = () =>
  orDefaults(userSetting(KEY)).map((preset) => ({ ...preset, value: Number(preset.value) }))

function change(value: number | string, added: DiscountPreset[]) {
  const isOther = (preset: DiscountPreset) => !money(preset.value).eq(money(value))
  return changeUserSetting<readonly DiscountPreset[]>({ configKey: KEY, device: 2 }, (saved) => [
    ...orDefaults(saved).filter(isOther),
    ...added
  ])
}
export const addPreset = (value: string) => change(value, [{ text: `${value}%`, value }])
export const removePreset = ({ value }: DiscountPreset) => change(value, [])
