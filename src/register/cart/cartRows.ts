import { skuKey } from '@/core/trade/cart'
import { promotionKey } from '@/core/trade/cart'
import type { CartLine, CartSku, GroupEvaluation } from '@/core/trade/types'

/** The cart as it stands on the screen, from top to bottom. */
export type CartRow = { key: string } & (
  | { kind: 'promotion'; group: GroupEvaluation }
  | { kind: 'goods'; line: CartLine; sku: CartSku }
  | { kind: 'sku'; line: CartLine; sku: CartSku }
)

/** Keys outlive a change of quantity or price, so that what is on the screen stays there. */
export function cartRows(groups: GroupEvaluation[]): CartRow[] {
  const rows: CartRow[] = []
  const keys = new Set<string>()
  const unique = (key: string): string => {
    // Held orders may hold the same goods twice.
    if (keys.has(key)) return unique(`${key}+`)
    keys.add(key)
    return key
  }
  const addGoods = (line: CartLine, skus: CartSku[]) => {
    const gift = skus[0]?.isGift ? `gift ${skus[0].promotionId} ` : ''
    rows.push({ kind: 'goods', key: unique(`goods ${gift}${skuKey(skus[0]!)}`), line, sku: skus[0]! })
    for (const sku of skus) rows.push({ kind: 'sku', key: unique(`${gift}${skuKey(sku)}`), line, sku })
  }
  for (const group of groups) {
    if (group.promotion.id) rows.push({ kind: 'promotion', key: promotionKey(group.promotion), group })
    const lines = new Map<CartLine, CartSku[]>()
    for (const { line, sku } of group.bought) {
      if (lines.has(line)) lines.get(line)!.push(sku)
      else lines.set(line, [sku])
    }
    for (const line of group.giftLines) lines.set(line, line.skuList)
    lines.forEach((skus, line) => addGoods(line, skus))
  }
  return rows
}
