import { computed, ref, shallowRef, watch } from 'vue'
import { getClientOrdersAvailableBalance } from '@/api/register'
import { latest } from '@/core/base/latest'
import { perUser } from '@/core/base/storage'
import { type AvailableBalanceInfo, type BalanceTerms, capBalanceByDouYinReceived } from '@/core/trade/balance'
import { appStore } from '@/core/store'
import { companySetting } from '@/core/store/companySettings'
import type { Customer } from '../customer'
import type { Amounts } from './amounts'
import type { Vouchers } from './vouchers'

const switches = perUser<boolean>('noUseGiftBalance')
const userId = () => appStore.state.user.userLoginInfo?.userVO?.id ?? ''

/** How far the member's balance may pay this order, where the company restricts it. */
export function useBalance({
  customer,
  amounts,
  vouchers,
  question
}: {
  customer: Customer
  amounts: Amounts
  vouchers: Vouchers
  /** The order as the backend wants to know it. */
  question: () => Parameters<typeof getClientOrdersAvailableBalance>[0]
}) {
  const answer = shallowRef<AvailableBalanceInfo>({ status: 1 })
  const clientBalanceUseRestrict = computed(() => companySetting('clientBalanceUseRestrict'))
  const held = ref(Boolean(switches.get(userId())))
  const newest = latest()

  watch(
    () => customer.clientDetail.value.id,
    () => {
      newest()
      answer.value = { status: 1 }
    },
    { flush: 'sync' }
  )

  const availableBalanceInfo = computed(() =>
    capBalanceByDouYinReceived(answer.value, amounts.finalTotalAmount.value, vouchers.douYinReceivedAmount.value)
  )
  /** "不使用赠金": payments leave the member's gift money alone. Kept for each user of this terminal. */
  const noUseGiftBalance = computed({
    get: () => held.value,
    set(on) {
      held.value = on
      switches.set(userId(), on)
    }
  })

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
    /** A refusal or failure leaves what was known, and says nothing. */
    async load() {
      if (!customer.hasMember.value || !clientBalanceUseRestrict.value) return
      const isNewest = newest()
      try {
        const { statusCode, object } = await getClientOrdersAvailableBalance(question())
        if (isNewest() && statusCode === 1 && object) answer.value = object
      } catch {
        // The request function has told the cashier.
      }
    }
  }
}
export type Balance = ReturnType<typeof useBalance>
