import { onScopeDispose } from 'vue'
import type { Coupon, Member } from '@/api/members'
import { on } from '@/core/base/events'
import { isSameId } from '@/core/base/ids'
import { takeHandOver } from '@/core/base/pages/navigation'
import type { Paid } from './bundles/paid'
import type { Scanning } from './scanning'

/** What other pages bring to the register: whom to sell to, a coupon to look for goods with, a scanned code. */
export function useHandedOver({
  panels,
  customer,
  customerChoice,
  scanning,
  settlement
}: Paid & { scanning: Scanning }) {
  async function takeCustomer({ client, coupon }: { client?: Partial<Member>; coupon?: Partial<Coupon> }) {
    if (client?.id) {
      // Whoever was being looked for here has been found there: the next code is for the cart.
      panels.memberPickerVisible.value = panels.memberSignUpVisible.value = false
      await customerChoice.setClientDetail(client)
      // The sale may already be in the form, or somebody else has been chosen meanwhile.
      if (coupon && isSameId(customer.clientDetail.value.id, client.id)) customerChoice.changeCoupon(coupon)
    } else if (coupon) {
      customerChoice.changeCoupon(coupon)
      if (!customerChoice.isCouponPicked.value) customerChoice.currentCheckCoupon.value = coupon
    }
  }

  onScopeDispose(on('balancesChanged', () => void settlement.refreshClientInfo(false).catch(() => {})))

  return {
    /** Once the register is ready for it. */
    async take({ isShown }: { isShown: () => boolean }) {
      const { client, coupon, scanBarcode } = takeHandOver('CashRegister')
      await takeCustomer({ client, coupon })
      // The customer may have got a balance, points or another level meanwhile, or money back for a return.
      if (!client) await settlement.refreshClientInfo(false).catch(() => {})
      // Whoever has left again doesn't want it any more.
      if (scanBarcode && isShown()) scanning.searchGoodsByScan(scanBarcode)
    }
  }
}
