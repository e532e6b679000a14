import { computed, shallowRef } from 'vue'
import { money } from '@/core/base/money'
import {
  amountDue as dueFor,
  calcFinalTotalAmount,
  type DueTerms,
  formulaList as formulaFor,
  orderDiscountAmount
} from '@/core/trade/amountDue'
import { maxScore } from '@/core/trade/points'
import { includeAuthority } from '@/core/store/rights'
import type { Begun } from '../bundles/begun'
import type { Coupons } from './coupons'

/** What is to be collected, and how it comes about: always worked out from cart, header, coupons and vouchers. */
export function useAmounts({ cart, header, customer, coupons, vouchers }: Begun & { coupons: Coupons }) {
  const { orderDetail } = header
  const terms = computed((): DueTerms => {
    const { otherCost, scoreAmount } = orderDetail.value
    return {
      totals: cart.cartListAmount.value,
      selectedCoupon: coupons.selectedCoupon.value,
      otherCost,
      scoreAmount,
      douYinPromotionAmount: vouchers.douYinPromotionAmount.value
    }
  })
  const amountDue = computed(() => dueFor(terms.value).toNumber())
  /** The received amount as it is being typed; it holds for the sum that it was typed for. */
  const typedFinal = shallowRef<{ text: string; due: number; wipeZero: string } | null>(null)

  return {
    orderTotals: cart.cartListAmount,
    orderDiscountAmount: computed(() => orderDiscountAmount(cart.cartListAmount.value)),
    amountDue,
    dueWithoutCoupons: computed(() => dueFor({ ...terms.value, selectedCoupon: [] })),
    /** "" only while the cashier has emptied the field. */
    finalTotalAmount: computed(() => {
      const wipeZero = String(orderDetail.value.wipeZero ?? '')
      const typed = typedFinal.value
      if (typed && typed.due === amountDue.value && typed.wipeZero === wipeZero) return typed.text
      return calcFinalTotalAmount(money(amountDue.value), wipeZero)
    }),
    typedFinal,
    formulaList: computed(() =>
      formulaFor(terms.value, orderDetail.value.wipeZero, {
        maxScore: maxScore(customer.pointsCashOutRule.value),
        mayWipeZero: includeAuthority('wholesaleOrderWipeZero')
      })
    )
  }
}
export type Amounts = ReturnType<typeof useAmounts>
