import { computed, shallowRef } from 'vue'
import { getClientOrdersAvailableBalance } from '@/api/register'
import { latest } from '@/core/base/latest'
import { type AvailableBalanceInfo, type BalanceTerms, capBalanceByDouYinReceived } from '@/core/trade/balance'
import { balanceQuestion } from '@/core/trade/offerQuestions'
import { companySetting } from '@/core/store/companySettings'
import type { Due } from './due'
import { noUseGiftBalance } from '@/payments/giftMoney'

/** How far the member's balance may pay this order, where the company restricts it. */
export function useBalance({ cart, header, customer, coupons, amounts, vouchers }: Due) {
  const answer = shallowRef<AvailableBalanceInfo>({ status: 1 })
  const clientBalanceUseRestrict = computed(() => companySetting('clientBalanceUseRestrict'))
  const newest = latest()

  const question = () => {
    const { orderDetail } = header
    const order = {
      cartList: cart.cartList.value,
      orderDetail: { ...orderDetail.value, finalTotalAmount: amounts.finalTotalAmount.value },
      selectedCoupon: coupons.selectedCoupon.value,
      vouchers: vouchers.requested.value
    }
    const { asAmountPromotionId } = orderDetail.value
    return balanceQuestion(order, cart.newCartList.value, {
      asAmountPromotionId,
      rule: customer.pointsCashOutRule.value
    })
  }

  const availableBalanceInfo = computed(() =>
    capBalanceByDouYinReceived(answer.value, amounts.finalTotalAmount.value, vouchers.douYinReceivedAmount.value)
  )

  return {
    clientBalanceUseRestrict,
    availableBalanceInfo,
    noUseGiftBalance,
    /** What a payment from the balance has to keep to; nothing without restriction. */
    balanceTerms: computed((): BalanceTerms | undefined =>
      clientBalanceUseRestrict.value
        ? { ...availableBalanceInfo.value, noUseGiftBalance: noUseGiftBalance.value }
        : undefined
    ),
    /** Another cart, another member: what the last one might take says nothing. */
    clear() {
      newest()
      answer.value = { status: 1 }
    },
    /** A refusal or failure leaves what was known, and says nothing. */
    async load() {
      const clientId = customer.clientDetail.value.id
      if (!clientId || !clientBalanceUseRestrict.value) return
      const isNewest = newest()
      try {
        const { statusCode, object } = await getClientOrdersAvailableBalance({ clientId, ...question() })
        if (isNewest() && statusCode === 1 && object) answer.value = object
      } catch {
        // The request function has told the cashier.
      }
    }
  }
}
export type Balance = ReturnType<typeof useBalance>
