import { skuKey } from './cart'
import type { CartLine, CartSku, Id } from './types'

interface StockRow {
  serialNo: string
  number: number | null
  availableNumber?: number | null
}

/** Which figure counts, and what it is called. */
export type StockBasis = '' | 'availableNumber' | 'currentNumber'
const NAMES: Record<StockBasis, string> = { availableNumber: '可用', currentNumber: '当前', '': '' }

/** Pieces that the warehouse hasn't got: goods and gifts of one SKU count together, goods without a code not at all. */
export function findShortage(cart: CartLine[], rows: StockRow[], depotId: Id, basis: StockBasis) {
  const lines = cart.filter(({ isCodeLess }) => !isCodeLess)
  const wanted = new Map<string, number>()
  for (const sku of lines.flatMap(({ skuList }) => skuList))
    wanted.set(skuKey(sku), (wanted.get(skuKey(sku)) ?? 0) + sku.quantity)

  const stockOf = ({ goodsSn, colorId, sizeId }: CartSku) => {
    const row = rows.find(({ serialNo }) => serialNo === [depotId, goodsSn, colorId, sizeId].join('-'))
    return Number((basis === 'availableNumber' ? row?.availableNumber : row?.number) ?? 0)
  }
  const keys = new Set<string>()
  const texts = new Set<string>()
  for (const { name, skuList } of lines) {
    const short = skuList.filter((sku) => wanted.get(skuKey(sku))! > stockOf(sku))
    for (const sku of short) keys.add([sku.goodsSn, sku.colorId, sku.sizeId, stockOf(sku)].join('-'))
    if (short.length) texts.add(`${name}(${short.map((sku) => `${sku.colorName} ${sku.sizeName}`).join('、')})`)
  }
  return {
    /** As the cart list marks them: see oversaleList. */
    keys,
    isShort: keys.size > 0,
    refusal: `商品${[...texts].join('、')}的${NAMES[basis]}库存不足，请调整数量后出售`,
    question: `进行此次销售后，${[...texts][0]}等${NAMES[basis]}商品的库存将为负，是否确认操作？`
  }
}
