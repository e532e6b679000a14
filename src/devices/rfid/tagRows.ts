/* What the scanning assistant says of a tag. Its versions name the fields in different ways. */

export interface RfidTagItem {
  /** The tag's hardware code. */
  epc: string
  /** What the tag system calls this very piece, once the tag is bound to goods. */
  unicode: string
  /** The bar code of its colour and size. */
  skuCode: string
}

const NAMES: Record<keyof RfidTagItem, string[]> = {
  epc: ['epc', 'EPC', 'epcId', 'Epc'],
  unicode: ['unicode', 'Unicode', 'uniqueCode', 'UniqueCode', 'prodUnicode'],
  skuCode: ['skuCode', 'skuBarCode', 'barCode', 'barcode', 'SkuCode', 'code', 'goodsCode', 'sku']
}
const textOf = (value: unknown) => (value == null ? '' : String(value).trim())

export function parseTagRow(row: unknown): RfidTagItem | undefined {
  if (!row || typeof row !== 'object' || Array.isArray(row)) return undefined
  const read = (field: keyof RfidTagItem) =>
    NAMES[field].map((name) => textOf((row as Record<string, unknown>)[name])).find(Boolean) ?? ''
  const item = { epc: read('epc'), unicode: read('unicode'), skuCode: read('skuCode') }
  // Only this program calls a tag so.
  if (isPlaceholder(item.unicode)) item.unicode = ''
  return item.epc || item.unicode || item.skuCode ? item : undefined
}

/** A list of tags, a record that holds one under any of several names, or a single tag. */
export function parseTagPayload(payload: unknown): RfidTagItem[] {
  if (!payload || typeof payload !== 'object') return []
  const { data, list, rows, items } = payload as Record<string, unknown>
  const held = Array.isArray(payload) ? payload : data || list || rows || items
  return (Array.isArray(held) ? held : [payload]).flatMap((row) => parseTagRow(row) ?? [])
}

const OWN_PART = 5
const SHORTEST_WITH_OWN_PART = 17
/** Unique codes are a bar code followed by the piece's own number. */
export const unicodeToBarcode = (code: string) => code.trim().slice(0, -OWN_PART)

/** The bar code under which a tag's goods are looked up. */
export function tagBarcode({ unicode, skuCode }: Pick<RfidTagItem, 'unicode' | 'skuCode'>) {
  if (skuCode || isPlaceholder(unicode)) return skuCode
  return unicode.length < SHORTEST_WITH_OWN_PART ? unicode : unicodeToBarcode(unicode)
}

const PLACEHOLDER = '__sku__:'
/** Stands in for the unique code until the tag system has told it. */
export const placeholderUnicode = (epc: string, skuCode: string) => `${PLACEHOLDER}${epc || skuCode}:${skuCode}`
export const isPlaceholder = (unicode: string) => unicode.startsWith(PLACEHOLDER)
