import { computed, shallowRef } from 'vue'
import { getClientOrdersAvailableBalance } from '@/api/register'
import { latest } from '@/core/base/latest'
import { type AvailableBalanceInfo, type BalanceTerms, capBalanceByDouYinReceived } from '@/core/trade/balance'
import { balanceQuestion } from '@/core/trade/offerQuestions'
import { companySetting } from '@/core/store/companySettings'
import type { Due } from './due'
import { balanceChanges } from '@/widgets/members/refreshBalance'
import { noUseGiftBalance } from '@/payments/giftMoney'

/** How far the member's balance may pay this order, where the company restricts it. */
export function useBalance({ cart, header, customer, coupons, amounts, vouchers }: Due) {
  /** Nothing while this sale has no figure. */
  const answer = shallowRef<AvailableBalanceInfo>()
  let changesBefore = 0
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
    capBalanceByDouYinReceived(
      answer.value ?? { status: 1 },
      amounts.finalTotalAmount.value,
      vouchers.douYinReceivedAmount.value
    )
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
      answer.value = undefined
    },
    /** How far the balance may pay is known, or doesn't matter. */
    isKnown: computed(() => !clientBalanceUseRestrict.value || answer.value !== undefined),
    /** A refusal or failure says nothing, and leaves what was known, unless balances have changed since. */
    async load() {
      const clientId = customer.clientDetail.value.id
      if (!clientId || !clientBalanceUseRestrict.value) return
      const isNewest = newest()
      const changes = balanceChanges()
      // What has failed on the way the request function has told.
      const reply = await getClientOrdersAvailableBalance({ clientId, ...question() }).catch(() => undefined)
      if (!isNewest()) return
      if (reply?.statusCode === 1 && reply.object) {
        answer.value = reply.object
        changesBefore = changes
      } else if (balanceChanges() !== changesBefore) answer.value = undefined
    }
  }
}
export type Balance = ReturnType<typeof useBalance>
