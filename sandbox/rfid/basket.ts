import type { Shop } from '../shop/types.ts'
import type { ReaderTag } from './assistant.ts'

let pieces = 0
const tagOn = (skuCode: string): ReaderTag => {
  const no = String(++pieces).padStart(5, '0')
  return { epc: `E2801160600002${no}`, unicode: skuCode + no, skuCode }
}

/** So many pieces with tags: two of them of one colour and size, and one that the shop doesn't know. */
export function fillBasket({ goods }: Shop, size = 30) {
  const codes = goods
    .filter(({ hiddenColors, hiddenSizes }) => !hiddenColors.length && !hiddenSizes.length)
    .flatMap(({ skus }) => skus.slice(0, 2))
    .flatMap(({ skuBarCode }) => skuBarCode || [])
    .slice(0, size - 2)
  return [...codes, codes[0]!, '6999999999999'].map(tagOn)
}
