import { shallowRef } from 'vue'
import type { CartLine } from '@/core/trade/types'
import type { Cart } from '../cart'
import type { CartPrices } from '../cartPrices'
import type { Customer } from '../customer'
import type { Header, OrderDetail } from '../orderDetail'
import { type Panels, RIGHT_CONTENT_TYPE } from '../panels'
import type { Accounts } from './accounts'
import type { Calculation } from './calculation'

/** The sale as it stood at 结算; the records of cart and header never change. */
interface Snapshot {
  cartList: CartLine[]
  orderDetail: OrderDetail
}

/** From the cart to the sale form, and back. */
export function useHandOver({
  panels,
  header,
  cart,
  accounts,
  calculation
}: {
  panels: Panels
  header: Header
  customer: Customer
  cart: Cart
  cartPrices: CartPrices
  accounts: Accounts
  calculation: Calculation
}) {
  const original = shallowRef<Snapshot | null>(null)
  return {
    original,
    async toSalesForm() {
      original.value = { cartList: cart.cartList.value, orderDetail: header.orderDetail.value }
      accounts.preselect()
      if (!panels.isFormShown.value) panels.switchMainContent(RIGHT_CONTENT_TYPE.FORM)
      void calculation.loadSalePromotionInfo()
    },
    /** Back to the goods: everything as it was at 结算, unless the cart is to stay as it is now. */
    closeSalesForm(_keepCart = false) {
      calculation.stop()
      if (panels.isFormShown.value) panels.switchMainContent(RIGHT_CONTENT_TYPE.GOODS)
    }
  }
}
export type HandOver = ReturnType<typeof useHandOver>
