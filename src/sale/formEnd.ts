import { watch } from 'vue'
import type { Paid } from './bundles/paid'

/**
 * The sale form is closed, by the cashier or because the sale is over. All that belongs to it ends at once: only then do
 * cart and header go back to what they were at 结算, or make way for the next sale. What was typed, or is still on its
 * way, would change those instead.
 */
export function useFormEnd({ panels, cart, settlement, payment }: Paid) {
  const { amounts, balanceSteps, calculation, coupons, payLines, points } = settlement

  function end() {
    // Another payment of the same sale may still be waited for: its popups must not meet the next customer.
    payment.confirmPopupVisible.value = false
    payment.phone.close()
    balanceSteps.close()
    coupons.couponVisible.value = points.scoreAmountPopupVisible.value = false
    calculation.stop()
    // In this order: without the typed sum another one is due, which would be dealt around what an account was to pay.
    payLines.forgetTyped()
    amounts.typedFinal.value = null
    // Promotions that aren't reached count again as soon as the cart changes.
    cart.isDirectSale.value = false
  }
  watch(panels.isFormShown, (isShown) => void (isShown || end()), { flush: 'sync' })
}
