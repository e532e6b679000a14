import { computed, ref, shallowRef } from 'vue'
import { isSameSku, removeCartSku as withoutSku } from '@/core/trade/cart'
import { followPromotions, type EvaluatedCart, type FollowTerms } from '@/core/trade/followPromotions'
import { cartTotals } from '@/core/trade/promotionGroup'
import type { CartLine, CartSku, SkuKey } from '@/core/trade/types'
import { companySetting } from '@/core/store/companySettings'
import { clearPriceChangeLog, logAutoPriceSelect } from '@/terms/priceChangeLog'

/**
 * The goods of the running sale. Nobody writes to its records: a change is a function from the old list to the new one,
 * after which promotions are evaluated once, for everything that shows, tests or books them.
 */
export function useCart(terms: () => Pick<FollowTerms, 'member' | 'memberPointDiscountOn'>) {
  /** The cashier sells although a promotion isn't reached; ends with the sale form. */
  const isDirectSale = ref(false)
  const evaluated = shallowRef<EvaluatedCart>({ cartList: [], groups: [], rerated: [] })

  /** The same list again, where nothing has changed, costs nothing. */
  function change(next: (cart: CartLine[]) => CartLine[]) {
    const cartList = next(evaluated.value.cartList)
    if (cartList === evaluated.value.cartList) return
    evaluated.value = followPromotions(cartList, { ...terms(), isDirectSale: isDirectSale.value })
    for (const sku of evaluated.value.rerated) logAutoPriceSelect(sku, sku, 'updateDiscount')
  }

  const cartList = computed(() => evaluated.value.cartList)
  /** By promotion: see groupCart. */
  const newCartList = computed(() => evaluated.value.groups)
  const isEmpty = computed(() => !cartList.value.length)

  /** SKUs that the last stock check found short: goodsSn, colorId, sizeId and the stock, joined by "-". */
  const oversaleList = shallowRef<ReadonlySet<string>>(new Set())
  /** Article numbers that the backend refused to sell. */
  const invalidGoodsList = shallowRef<readonly string[]>([])

  /** What follows the three ids is the stock, a minus included; nothing for the mark of another SKU. */
  function markedStock(mark: string, { goodsSn, colorId, sizeId }: SkuKey) {
    const start = `${goodsSn}-${colorId}-${sizeId}-`
    const stock = mark.startsWith(start) ? mark.slice(start.length) : ''
    return /^-?[\d.]+$/.test(stock) ? Number(stock) : undefined
  }

  function removeCartSku(sku: CartSku) {
    change((cart) => withoutSku(cart, sku))
    if (!sku.isGift)
      oversaleList.value = new Set([...oversaleList.value].filter((mark) => markedStock(mark, sku) === undefined))
    if (isEmpty.value) clearPriceChangeLog()
  }

  return {
    cartList,
    newCartList,
    isEmpty,
    cartListAmount: computed(() => cartTotals(evaluated.value.groups, companySetting('notUsePoints'))),
    totalCount: computed(() =>
      cartList.value.reduce((count, line) => line.skuList.reduce((all, { quantity }) => all + quantity, count), 0)
    ),
    isDirectSale,
    oversaleList,
    invalidGoodsList,
    change,
    clear() {
      change(() => [])
      oversaleList.value = new Set()
      invalidGoodsList.value = []
    },
    removeCartSku,
    /** The last stock check found fewer pieces than the cart holds now. */
    isShowOverSaleTip(sku: SkuKey) {
      if (!oversaleList.value.size) return false
      const stock = [...oversaleList.value].flatMap((mark) => markedStock(mark, sku) ?? [])[0]
      if (stock === undefined) return false
      const wanted = cartList.value
        .filter(({ isCodeLess }) => !isCodeLess)
        .flatMap(({ skuList }) => skuList)
        .filter((one) => isSameSku(one, sku))
        .reduce((count, { quantity }) => count + quantity, 0)
      return wanted > stock
    }
  }
}
export type Cart = ReturnType<typeof useCart>
