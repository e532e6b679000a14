import { watch } from 'vue'
import { showText } from '@/core/base/messages'
import { appStore } from '@/core/store'
import type { Paid } from './bundles/paid'

/** A sale that has begun before the company's settings were there goes by them from now on. */
export function useLateSettings({
  panels,
  header,
  customer,
  cart,
  cartPrices,
  customerChoice,
  settlement,
  payment
}: Paid) {
  watch(
    () => Boolean(appStore.state.user.companyConfigList),
    (areThere) => {
      if (!areThere) return
      if (cart.isEmpty.value && !customer.hasMember.value) return void customerChoice.applyDefaultClient()
      // What is just being sent is refused: see settingsGate.
      if (panels.isFormShown.value && !panels.busyWith.value) {
        payment.confirmPopupVisible.value = false
        settlement.closeSalesForm()
        showText('公司设置刚刚载入，请重新结算')
      }
      void Promise.allSettled([customerChoice.loadApplyCoupons(), cartPrices.refreshCart()])
    },
    // The settings have to be there before the sums that follow from them.
    { flush: 'sync' }
  )
  // Until then those stored on this device count: who sells may have changed on another, or have left. Where there were
  // none, a sale that has begun follows them, too; whoever was chosen by hand stays. A held order that is being taken back
  // has its own salespeople before it has its goods.
  watch(
    () => {
      const { user, saler } = appStore.state
      const staff = saler.salerList.length ? saler.salerList : null
      return [user.companyConfigList, user.userConfigs, staff, saler.saleSalerList]
    },
    (now, before) => {
      const isOpen = cart.isEmpty.value || before.some((was, index) => !was && now[index])
      if (isOpen && !header.orderDetail.value.ordersSn) customerChoice.applyDefaultSaler()
    }
  )
}
