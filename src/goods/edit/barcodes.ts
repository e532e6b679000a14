import type { BarcodeConfig, GoodsSku } from '@/api/goods'

const made = new Set<string>()
/** Codes that nobody has typed, but a rule or the sequence has given. Goods that are put aside get others later. */
export const isMade = (code?: string) => made.has(code ?? '')
export function noteMade(code: string) {
  if (code) made.add(code)
  return code
}

/** What follows in the sequence of 13-digit codes; none after what is no number. */
export function getNextEan13Code(code?: string) {
  if (!code || !/^\d+$/.test(code)) return ''
  const digits = String(Number(code.slice(0, -1)) + 1).padStart(12, '0')
  const total = [...digits].reduce((sum, digit, place) => sum + Number(digit) * (place % 2 ? 3 : 1), 0)
  return digits + ((10 - (total % 10)) % 10)
}

/** The company owns the numbers up to its manufacturer code. */
export const isFactoryCodeExceeded = (code: string, config?: BarcodeConfig | null) =>
  Boolean(code && config?.factoryCode) && parseInt(code.slice(0, 8)) > parseInt(String(config!.factoryCode))

export const RULE = { codes: 1, skuSn: 2, sequence: 3 } as const
export const ruleOf = (config?: BarcodeConfig | null) => parseInt(String(config?.skuBarcodeRuleType)) || RULE.sequence

/** What the rule makes of the SKU; the next number of the sequence is drawn only when it is wanted. */
export function skuBarcodeByRule(
  sku: GoodsSku,
  goodsSn: string,
  config: BarcodeConfig | null,
  draw: () => string | undefined
) {
  const rule = ruleOf(config)
  if (rule === RULE.codes) return noteMade(sku.colorCode && sku.sizeCode ? goodsSn + sku.colorCode + sku.sizeCode : '')
  return rule === RULE.skuSn ? noteMade(sku.skuSn || '') : draw()
}
