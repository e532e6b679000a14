import { isSameId } from '@/core/base/ids'
import { isGiftLine, isSameSku, skuAmounts } from './cart'
import { isSalesPromotionSku } from './promotionPicker'
import type { CartLine, GiftAllowance, Id } from './types'

/** There is one gift line for each goods and promotion. */
const isGiftOf = (line: CartLine, promotionId: Id) =>
  isGiftLine(line) && isSameId(line.skuList[0]!.promotionId, promotionId)

/** The cart with exactly these gifts for a promotion; choosing none takes all of its gifts away. */
export function addGift(cart: CartLine[], gifts: CartLine[], promotionId: Id): CartLine[] {
  const chosen = new Map(gifts.map((line) => [line.goodsSn, line]))
  const changed = cart.flatMap((line) => {
    if (!isGiftOf(line, promotionId)) return line
    const gift = chosen.get(line.goodsSn)
    chosen.delete(line.goodsSn)
    return gift ?? []
  })
  return [...changed, ...chosen.values()]
}

/** The cart without gifts whose promotion no bought SKU joins any more. */
export function deleteGift(cart: CartLine[]): CartLine[] {
  const bought = cart.filter((line) => !isGiftLine(line)).flatMap(({ skuList }) => skuList)
  const joined = new Set(bought.filter(isSalesPromotionSku).map((sku) => String(sku.promotionActivity?.id)))
  return cart.filter((line) => !isGiftLine(line) || joined.has(String(line.skuList[0]!.promotionId)))
}

/** The cart with a promotion's gifts cut to what is allowed: SKUs without an allowance go, none grows. */
export function removeGift(cart: CartLine[], promotionId: Id, allowances: GiftAllowance[] = []): CartLine[] {
  return cart.flatMap((line) => {
    if (!isGiftOf(line, promotionId)) return line
    const skuList = line.skuList.flatMap((sku) => {
      const allowed = allowances.find((allowance) => isSameSku(allowance, sku))
      if (!allowed) return []
      const kept = { ...sku, quantity: Math.min(sku.quantity, allowed.count) }
      return { ...kept, ...skuAmounts(kept) }
    })
    return skuList.length ? { ...line, skuList } : []
  })
}
