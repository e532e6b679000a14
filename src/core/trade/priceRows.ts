import { isSameId, type MaybeId } from '@/core/base/ids'
import { type Amount, isGiven } from '@/core/base/money'
import type { SkuKey } from './types'

/* The rows of a price reply, one for goods or for a SKU, and the one place where they are searched. */

/** Returned as it was found, never converted. */
export type Price = number | string | null | undefined

export interface CustomPrice {
  /** The price type. */
  clientItemId?: MaybeId
  id?: MaybeId
  colorId?: MaybeId
  sizeId?: MaybeId
  price?: Price
}

/** Besides these, a row holds prices under "<price type id>", a SKU's own also under "<price type id>-customPrice". */
export interface PriceRow {
  goodsSn?: string
  colorId?: MaybeId
  sizeId?: MaybeId
  /** The member it was worked out for. */
  clientId?: MaybeId
  /** 1: the member's prices, discounts and points count for these goods. */
  state?: number
  /** Prices for the member's category. */
  clientItemPrice?: Price
  skuClientItemPrice?: Price
  /** The shop's own. */
  storePrice?: Price
  skuRetailPrice?: Price
  clientLevelFixedDiscount?: Amount
  customPriceList?: CustomPrice[] | null
  skuCustomPriceList?: CustomPrice[] | null
  /** The SKU has prices of its own. */
  enableSkuPrice?: boolean | number | string | null
}

type Rows<R> = readonly R[] | null | undefined

/** Tables of prices have words for none. */
export const isSet = (price: unknown) => isGiven(price) && price !== '-' && price !== '未设置'

function groupByGoods(rows: readonly PriceRow[]) {
  const groups = new Map<string, PriceRow[]>()
  for (const row of rows) {
    const group = groups.get(String(row.goodsSn))
    if (group) group.push(row)
    else groups.set(String(row.goodsSn), [row])
  }
  return { count: rows.length, groups }
}
/**
 * The rows of each list by article number. A cart of hundreds of goods is priced in one go: searching the whole reply
 * for each of them would take seconds. Lists of rows are replaced or added to, never rewritten.
 */
const grouped = new WeakMap<readonly PriceRow[], ReturnType<typeof groupByGoods>>()

function rowsOf<R extends PriceRow>(rows: Rows<R>, goodsSn: MaybeId) {
  if (!rows) return []
  let known = grouped.get(rows)
  if (known?.count !== rows.length) grouped.set(rows, (known = groupByGoods(rows)))
  return (known.groups.get(String(goodsSn)) ?? []) as R[]
}

export function findGoodsPriceRow<R extends PriceRow>(rows: Rows<R>, goodsSn: MaybeId) {
  const own = rowsOf(rows, goodsSn)
  return own.find(({ customPriceList }) => customPriceList?.length) ?? own[0] ?? null
}

/** What lines with these goods have as their clientPointState: 1, or 2 when nothing counts. */
export const clientPointStateIn = (rows: Rows<PriceRow>, goodsSn: MaybeId) =>
  rowsOf(rows, goodsSn).some(({ state }) => state === 1) ? 1 : 2

/** The SKU's row, else one of its colour, else the only one of its goods. */
export function findSkuPriceRow<R extends PriceRow>(
  rows: Rows<R>,
  goodsSn: MaybeId,
  colorId?: MaybeId,
  sizeId?: MaybeId
) {
  if (!isGiven(goodsSn)) return null
  const own = rowsOf(rows, goodsSn)
  const ofColor = isGiven(colorId) ? own.filter((row) => isSameId(row.colorId, colorId)) : []
  const exact = isGiven(sizeId) ? ofColor.find((row) => isSameId(row.sizeId, sizeId)) : undefined
  return exact ?? ofColor[0] ?? (own.length === 1 ? own[0]! : null)
}

export interface PriceLists {
  goodsPriceList: readonly PriceRow[]
  goodsSkuPriceList: readonly PriceRow[]
}

/**
 * The rows that a SKU's price comes from, for this member or for anybody; nothing when they don't know it. Colour or
 * size 0 stands for goods that have none, and such goods are priced as a whole, as are those whose SKUs have no rows.
 */
export function findPriceRows(
  { goodsSn, colorId, sizeId }: SkuKey,
  { goodsPriceList, goodsSkuPriceList }: PriceLists,
  { skuPrice, clientId }: { skuPrice: boolean; clientId?: MaybeId }
) {
  const isOfSku = (row: PriceRow) => isSameId(row.colorId, colorId) && isSameId(row.sizeId, sizeId)
  const isOfMember = (row: PriceRow) => !clientId || Number(row.clientId) === Number(clientId)

  const goodsRows = rowsOf(goodsPriceList, goodsSn)
  const goodsRow = goodsRows.find(isOfSku) ?? goodsRows[0]
  const hasSkus = skuPrice && Number(colorId) !== 0 && Number(sizeId) !== 0
  const skuRows = hasSkus ? rowsOf(goodsSkuPriceList, goodsSn) : []
  const skuRow = skuRows.find((row) => isOfSku(row) && isOfMember(row))
  if (!goodsRow || (skuRows.length && !skuRow)) return undefined
  const storeRow = clientId ? goodsRows.find((row) => isOfMember(row) && isSet(row.storePrice)) : goodsRow
  return { goodsRow, skuRow, storeRow }
}
