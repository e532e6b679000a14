import { deleteGift, removeGift } from './gifts'
import { updateDiscount } from './prices'
import { evaluateGroup, groupCart } from './promotionGroup'
import { promotionTraits } from './promotionKinds'
import type { CartLine, CartSku, GroupEvaluation, PricedMember } from './types'

export interface FollowTerms {
  member?: PricedMember | null
  memberPointDiscountOn: boolean
  /** The cashier sells although a promotion isn't reached: its goods keep their rate. */
  isDirectSale?: boolean
}

/** A cart and where its promotions stand. */
export interface EvaluatedCart {
  cartList: CartLine[]
  groups: GroupEvaluation[]
  /** Pieces of a 满折 whose rate has just changed. */
  rerated: CartSku[]
}

const withChanges = (cart: CartLine[], changes: Map<CartSku, Partial<CartSku>>) =>
  changes.size
    ? cart.map((line) =>
        line.skuList.some((sku) => changes.has(sku))
          ? { ...line, skuList: line.skuList.map((sku) => ({ ...sku, ...changes.get(sku) })) }
          : line
      )
    : cart

/**
 * The cart as its promotions leave it: goods of a 满折 at the rate that they have reached, and no gift that isn't earned.
 * What changes here changes no threshold, so once is enough.
 */
export function followPromotions(cart: CartLine[], terms: FollowTerms): EvaluatedCart {
  const groups = groupCart(cart).map(evaluateGroup)
  const rates = new Map<CartSku, Partial<CartSku>>()
  let cartList = cart
  for (const group of groups) {
    const { discount, keptGifts } = promotionTraits(group.promotion)?.tip(group, terms) ?? {}
    if (discount !== undefined)
      for (const { sku, change } of updateDiscount(group, discount, terms.member, terms.memberPointDiscountOn))
        rates.set(sku, change)
    if (keptGifts) cartList = removeGift(cartList, group.promotion.id!, keptGifts)
  }
  const kept = deleteGift(cartList)
  if (!rates.size && cartList === cart && kept.length === cart.length) return { cartList: cart, groups, rerated: [] }
  const followed = withChanges(kept, rates)
  const rerated = [...rates].map(([sku, change]) => ({ ...sku, ...change }))
  return { cartList: followed, groups: groupCart(followed).map(evaluateGroup), rerated }
}
