import { stockOf } from '../shop/ledgers.ts'
import type { Shop, Sku } from '../shop/types.ts'
import type { ReaderTag } from './assistant.ts'

let pieces = 0
const tagOn = (skuCode: string): ReaderTag => {
  const no = String(++pieces).padStart(5, '0')
  return { epc: `E2801160600002${no}`, unicode: skuCode + no, skuCode }
}

/** So many pieces from the first shop's shelves: two of one colour and size, and one whose tag the shop doesn't know. */
export function fillBasket(shop: Shop, size = 30) {
  const onShelf = (sku: Sku) => stockOf(shop, '1-1', sku).available > 1
  const codes = shop.goods
    .filter(({ hiddenColors, hiddenSizes }) => !hiddenColors.length && !hiddenSizes.length)
    .flatMap(({ goodsSn, skus }) =>
      skus
        .filter(({ colorId, sizeId }) => onShelf({ goodsSn, colorId: Number(colorId), sizeId: Number(sizeId) }))
        .slice(0, 2)
    )
    .flatMap(({ skuBarCode }) => skuBarCode || [])
    .slice(0, size - 2)
  return [...codes, codes[0]!, '6999999999999'].map(tagOn)
}
