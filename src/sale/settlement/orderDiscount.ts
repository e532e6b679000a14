import { computed } from 'vue'
import type { Amount } from '@/core/base/money'
import { countCartSkus, discountOrder } from '@/core/trade/cart'
import { promotionTraits } from '@/core/trade/promotionKinds'
import type { CartLine } from '@/core/trade/types'
import { includeAuthority } from '@/core/store/rights'
import { recordPriceChange } from '@/terms/priceChangeLog'
import type { Calculation } from './calculation'
import type { Due } from './due'

/** One discount over the whole order, on top of what each piece already has. */
export function useOrderDiscount({
  cart,
  header,
  customer,
  amounts,
  wipeZero,
  calculation,
  originalCartList
}: Due & {
  calculation: Calculation
  /** The cart as it stood at 结算. */
  originalCartList: () => CartLine[] | undefined
}) {
  const isParticipatePromotion = computed(() => cart.newCartList.value.some(({ isMet }) => isMet))
  const hasSpecialPriceSku = computed(() =>
    cart.newCartList.value.some(({ promotion }) => promotionTraits(promotion)?.setsPrice)
  )

  return {
    isParticipatePromotion,
    hasSpecialPriceSku,
    editDiscountPriceAuth: computed(() => includeAuthority('orderChangeTruePrice')),
    /** In percent; an empty field counts as none. */
    setOrderDiscount(discount: Amount) {
      const original = originalCartList()
      if (!original) return
      const oldOrderDiscount = header.orderDetail.value.discount
      header.update({ discount })
      cart.change(() => discountOrder(original, discount))
      wipeZero.resetWipeZero()
      wipeZero.autoWipeZeroRule()
      void calculation.getOrderOffsetInfo()
      if (String(oldOrderDiscount ?? '') === String(discount ?? '')) return
      recordPriceChange('getWholeOrderDiscount', {
        orderDetail: header.orderDetail.value,
        clientDetail: customer.clientDetail.value,
        source: 'salesForm',
        extra: {
          oldOrderDiscount,
          newOrderDiscount: discount,
          skuCount: countCartSkus(cart.cartList.value),
          finalTotalAmount: amounts.finalTotalAmount.value
        }
      })
    }
  }
}
