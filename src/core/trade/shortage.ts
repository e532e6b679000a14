import { skuKey } from './cart'
import { stockBy, stockKind, stockName, stockRows, type StockBasis, type StockRow } from './stock'
import type { CartLine, Id, SkuKey } from './types'

/** The SKUs of which the warehouse hasn't got enough; pieces of one SKU count together. */
export function shortOf<Sku extends SkuKey & { quantity: number }>(
  skus: readonly Sku[],
  rows: readonly StockRow[],
  storehouseId: Id | undefined,
  basis: StockBasis
): Sku[] {
  const rowOf = stockRows(rows, storehouseId)
  const wanted = new Map<string, number>()
  for (const sku of skus) wanted.set(skuKey(sku), (wanted.get(skuKey(sku)) ?? 0) + sku.quantity)
  return skus.filter((sku) => wanted.get(skuKey(sku))! > stockBy(rowOf(sku), basis))
}

/** What a warehouse hasn't got of a cart, gifts included; goods without a code are nowhere counted. */
export function findShortage(cart: CartLine[], rows: StockRow[], depotId: Id, basis: StockBasis) {
  const lines = cart.filter(({ isCodeLess }) => !isCodeLess)
  const skus = lines.flatMap(({ skuList }) => skuList)
  const missing = new Set(shortOf(skus, rows, depotId, basis))
  const rowOf = stockRows(rows, depotId)
  const keys = new Set<string>()
  const texts = new Set<string>()
  for (const { name, skuList } of lines) {
    const short = skuList.filter((sku) => missing.has(sku))
    for (const sku of short) keys.add([sku.goodsSn, sku.colorId, sku.sizeId, stockBy(rowOf(sku), basis)].join('-'))
    if (short.length) texts.add(`${name}(${short.map((sku) => `${sku.colorName} ${sku.sizeName}`).join('、')})`)
  }
  return {
    /** As the cart list marks them: see oversaleList. */
    keys,
    isShort: keys.size > 0,
    refusal: `商品${[...texts].join('、')}的${stockName(basis)}不足，请调整数量后出售`,
    question: `进行此次销售后，${[...texts][0]}等${stockKind(basis)}商品的库存将为负，是否确认操作？`
  }
}
