import { ref } from 'vue'
import { type Amount, money } from '@/core/base/money'
import { openPage } from '@/core/base/pages/navigation'
import { mayOrTell } from '@/core/store/rights'
import type { Begun } from '../bundles/begun'
import { useAnswer, useBalancePassword } from '@/payments/balancePassword'

/** What a payment from the member's balance may need first: a recharge, or the balance's password. */
export function useBalanceSteps({
  customer,
  refreshClientInfo
}: Begun & { refreshClientInfo: () => Promise<unknown> }) {
  const clientId = () => customer.clientDetail.value.id

  const rechargePopupVisible = ref(false)
  /** What the balance is to pay as soon as it has been recharged; "" when nothing waits for that. */
  const balancePayAmount = ref<Amount>('')
  const recharged = useAnswer()
  function endRecharge(isCovered: boolean) {
    balancePayAmount.value = ''
    recharged.give(isCovered)
  }
  function showRechargePopup() {
    rechargePopupVisible.value = mayOrTell('clientFinanceManReceipt', '无权限操作')
    return rechargePopupVisible.value
  }

  const password = useBalancePassword()

  return {
    rechargePopupVisible,
    balancePayAmount,
    showRechargePopup,
    /** True once a recharge has brought the balance up to this amount. */
    async rechargeFor(amount: Amount) {
      if (!showRechargePopup()) return false
      balancePayAmount.value = amount
      return recharged.wait()
    },
    /** The popup's events: a recharge went through, its last step is closed, it was closed without one. */
    rechargeSuccessHandler: () => void (balancePayAmount.value === '' && refreshClientInfo().catch(() => {})),
    async rechargeFinishHandler(newBalance: Amount) {
      const wanted = balancePayAmount.value
      if (wanted === '') return
      await refreshClientInfo().catch(() => {})
      endRecharge(money(wanted).lte(money(newBalance)))
    },
    rechargePopupClosed: () => endRecharge(false),
    /** Whoever waits for a step hears that it isn't taken. */
    close() {
      endRecharge(false)
      for (const popup of [rechargePopupVisible, password.balanceVerifyVisible, password.balanceChangePwdVisible])
        popup.value = false
    },

    ...password,
    verifyBalance: (balanceAmount: Amount) => password.verifyBalance(clientId(), balanceAmount),

    goToBalanceDetail() {
      const id = clientId()
      if (id && mayOrTell('clientFinanceManView', '无权限操作'))
        void openPage('memberList', undefined, { clientId: String(id), targetTab: '4', fromSale: '1' })
    }
  }
}
