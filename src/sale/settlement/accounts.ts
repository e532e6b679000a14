import { computed, ref } from 'vue'
import type { SettlementAccount } from '@/api/company'
import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { showText } from '@/core/base/messages'
import { methodTraits } from '@/core/trade/paymentKinds'
import type { PayingAccount } from '@/core/trade/payments'
import { getUserAccounts, isSystem } from '@/core/trade/systemAccounts'
import { appStore } from '@/core/store'
import { useRetailCashierConfig } from '@/core/store/cashierConfig'
import type { Begun } from '../bundles/begun'
const isBalance = ({ settlementMethod }: Pick<PayingAccount, 'settlementMethod'>) =>
  methodTraits(settlementMethod).isBalance

/** Which accounts pay: one that the cashier chose or a combination of two, beside those that vouchers hold. */
export function useAccounts({ header, customer, vouchers }: Begun) {
  const { getRetailCashierConfig } = useRetailCashierConfig()
  const isCombination = ref(false)
  const onlinePayTipsVisible = ref(false)
  const payment = computed(() => header.orderDetail.value.payment)
  const userAccounts = computed(() => getUserAccounts(payment.value))

  /** Vouchers' accounts always stay. */
  const keepUserAccounts = (kept: PayingAccount[]) =>
    header.update({ payment: payment.value.filter((account) => isSystem(account) || kept.includes(account)) })

  /** After the account chooser has changed `payment`. */
  function paymentChange(clicked: SettlementAccount) {
    const isOnline = ({ settlementMethod }: PayingAccount) => methodTraits(settlementMethod).isByPhone
    const chosen = userAccounts.value
    if (isOnline(clicked) && chosen.some(isOnline) && !appStore.state.lhpay.isOpenBarpay) {
      onlinePayTipsVisible.value = true
      return keepUserAccounts(chosen.filter((account) => !isOnline(account)))
    }
    if (chosen.length < 2) return
    const last = chosen.find(({ id }) => isSameId(id, clicked.id))
    if (!isCombination.value) return keepUserAccounts(last ? [last] : chosen.slice(0, 1))
    const { settlementMethod: method } = clicked
    if (last === chosen[0] || method !== chosen[0]!.settlementMethod) return
    const { mayStandTwice, name } = methodTraits(method)
    if (mayStandTwice) return
    showText(`不能重复选择“${name}”收款方式`)
    keepUserAccounts(chosen.filter((account) => account !== last))
  }

  return {
    payment,
    userAccounts,
    isCombination,
    onlinePayTipsVisible,
    paymentChange,
    onCombinationCtrl() {
      if (isCombination.value) showText('继续选择要组合的 支付方式')
      else if (userAccounts.value.length > 1) keepUserAccounts(userAccounts.value.slice(0, 1))
    },
    cleanCheckStatus: (id: Id) => keepUserAccounts(userAccounts.value.filter((account) => !isSameId(account.id, id))),

    /** On opening the form: the accounts of a held order, or those chosen before, else the one that the cashier starts with. */
    preselect() {
      if (!customer.hasMember.value && userAccounts.value.some(isBalance))
        keepUserAccounts(userAccounts.value.filter((account) => !isBalance(account)))
      isCombination.value = userAccounts.value.length > 1
      if (userAccounts.value.length) return
      const { defaultAccountId } = getRetailCashierConfig()
      // Another shop's account isn't offered here: nobody would see where the money goes.
      const account = customer.usableAccounts.value.find(({ id }) => isSameId(id, defaultAccountId))
      // The vouchers' own couldn't be taken off again.
      const locked = [vouchers.douYinLockedSystemAccountId.value, ...payment.value.map(({ id }) => id)]
      if (!account || locked.some((id) => isSameId(id, account.id))) return
      const { id, name, settlementMethod } = account
      header.update({ payment: [...payment.value, { id, name, settlementMethod }] })
      paymentChange(account)
    }
  }
}
export type Accounts = ReturnType<typeof useAccounts>
