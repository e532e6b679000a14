import type { CompanyConfig, CompanyInfo } from '@/api/company'
import { fromJson } from '@/core/base/text'
import { entryIn, settingIn, type CompanyConfigKey, type CompanySetting } from '@/core/store/companyConfigKeys'

/** What holds for a company that hasn't set it. */
const unset = <K extends CompanyConfigKey>(key: K) => settingIn([], key)

/** Switches are 1 or 0, but sales without stock 1 or 2. */
const DEFAULTS = {
  orderIndividualTraveler: Number(unset('orderIndividualTraveler')),
  orderDefaultClient: unset('orderDefaultClient') as string,
  orderDefaultSaler: unset('orderDefaultSaler') as string,
  fastPayment: Number(unset('fastPayment')),
  saleNegativeStore: Number(unset('saleNegativeStore')),
  overReturnTipAvailable: Number(unset('overReturnTipAvailable')),
  returnGoodValidDay: unset('returnGoodValidDay'),
  // Texts while they are typed; "" for no limit.
  warnNumberTop: unset('warnNumberTop') as number | string,
  warnNumberLow: unset('warnNumberLow') as number | string
}
const KEYS = Object.keys(DEFAULTS) as (keyof typeof DEFAULTS)[]

/** The company's settings that are changed in the till. */
export type SystemSettings = typeof DEFAULTS & {
  /** Isn't shown, and goes back as it came. */
  company: CompanyInfo
  goodsSngennerator: Omit<CompanySetting<'goodsSngennerator'>, 'length'> & { length: number | string }
}

export function readSystemSettings({ company, companyConfigList }: CompanyConfig): SystemSettings {
  const stored = KEYS.map((key) => {
    const value = entryIn(companyConfigList, key) ?? DEFAULTS[key]
    // An empty text stands for no choice, and stays one.
    return [key, typeof DEFAULTS[key] === 'number' && value !== '' ? Number(value) : value]
  })
  // The rule may hold more than the till knows of.
  const rule = fromJson<object>(entryIn(companyConfigList, 'goodsSngennerator'))
  return {
    ...(Object.fromEntries(stored) as typeof DEFAULTS),
    company,
    goodsSngennerator: { ...rule, ...settingIn(companyConfigList, 'goodsSngennerator') }
  }
}

/** As the backend takes them: both parts as JSON text. */
export const systemSettingsToSave = ({ company, goodsSngennerator, ...settings }: SystemSettings) => ({
  company: JSON.stringify(company),
  companyConfig: JSON.stringify([
    { configKey: 'goodsSngennerator', configValue: JSON.stringify(goodsSngennerator) },
    ...KEYS.map((configKey) => ({ configKey, configValue: settings[configKey] }))
  ])
})

/** What the user has to mend before the settings can be saved. */
export function systemSettingsFault({ goodsSngennerator: rule, warnNumberTop, warnNumberLow }: SystemSettings) {
  if (!/^[A-Za-z0-9]*$/.test(rule.prefix)) return '前缀必须由字母或数字组成！'
  if (rule.enable === 1 && !(/^[1-9]\d*$/.test(String(rule.length)) && Number(rule.length) <= 128))
    return '数字长度必须是小于等于128的正整数！'
  const top = Number(warnNumberTop)
  const low = Number(warnNumberLow)
  if (warnNumberTop !== '' && top < low) return '库存下限必须小于库存上限'
  if (Math.max(top, low) > 100_000) return '库存上限或下限不能大于十万'
  // A lone minus sign is no number either.
  return Math.min(top, low) >= 0 ? undefined : '库存上限或下限不能小于0'
}
