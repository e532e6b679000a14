import type { BarcodeConfig, GoodsSku } from '@/api/goods'

/** The backend's two places to ask for the next number: for goods, and for SKUs one by one. */
export type SequenceName = 'goods' | 'sku'

/** A bar code that nobody has typed, noted beside the place that it was made for. */
export interface MadeCode {
  code: string
  /** Not even a button was pressed for it: nothing is lost with it. */
  isUnasked?: boolean
  /** Of numbers: where they are from, and which one was the company's next there at that time. */
  sequence?: SequenceName
  next?: string
}
export type CodedSku = GoodsSku & {
  made?: MadeCode
  /** It would have one by the company's rule, which hasn't been told yet. */
  awaitsCode?: boolean
}

/** The note, unless something else has been typed there since. */
export const madeOf = (code?: string, made?: MadeCode) => (code && made?.code === code ? made : undefined)

export const giveCode = (sku: CodedSku, made: MadeCode) => void Object.assign(sku, { skuBarCode: made.code, made })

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
  draw: () => MadeCode | undefined
): MadeCode | undefined {
  const rule = ruleOf(config)
  if (rule === RULE.codes) return { code: sku.colorCode && sku.sizeCode ? goodsSn + sku.colorCode + sku.sizeCode : '' }
  return rule === RULE.skuSn ? { code: sku.skuSn || '' } : draw()
}
