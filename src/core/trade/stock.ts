import type { Amount } from '@/core/base/money'
import type { Id, SkuKey } from './types'

/* Which stock counts, what it is called, and whether there is enough. */

/** What isn't sold yet, what is on the shelves, or the latter under its plain name: see stockBasis. */
export type StockBasis = '' | 'availableNumber' | 'currentNumber'
const KINDS: Record<string, string> = { '': '', availableNumber: '可用' }

/** 可用 or 当前; nothing for the plain stock. */
export const stockKind = (basis: string) => KINDS[basis] ?? '当前'
export const stockName = (basis: string) => `${stockKind(basis)}库存`

interface Stocked {
  currentNumber?: Amount
  /** The same, in the rows of a warehouse. */
  number?: Amount
  availableNumber?: Amount
}

/** The pieces that count, of goods, a SKU or a warehouse's row. Where there is no row, or a text such as 无, it is none. */
export const stockBy = (one: Stocked | null | undefined, basis: string) =>
  Math.trunc(Number(basis === 'availableNumber' ? one?.availableNumber : (one?.currentNumber ?? one?.number))) || 0

/** What is said of goods that are sold out; nothing while there are any. */
export function soldOutText(goods: Stocked, basis: string, its = '商品的') {
  if (stockBy(goods, basis) > 0) return ''
  return basis ? `${its}${stockName(basis)}不足！` : '当前商品库存不足！'
}

export interface StockRow extends Stocked {
  serialNo: string
}

/** Finds the row of a SKU in a warehouse; where it has never been there is none. */
export function stockRows<Row extends StockRow>(rows: readonly Row[], storehouseId?: Id) {
  const known = new Map(rows.map((row) => [row.serialNo, row]))
  return ({ goodsSn, colorId, sizeId }: SkuKey) => known.get([storehouseId, goodsSn, colorId, sizeId].join('-'))
}
