import { SETTLEMENT_METHOD } from '@/core/base/constants'
import { money } from '@/core/base/money'
import type { Sale } from '@/core/trade/saleRequest'
import { balanceUse } from '@/core/trade/saleRequestForm'
import { appStore } from '@/core/store'
import { companySetting } from '@/core/store/companySettings'
import type { Cart } from '../cart'
import type { Customer } from '../customer'
import type { Header } from '../orderDetail'
import type { Amounts } from './amounts'
import type { Balance } from './balance'
import type { Coupons } from './coupons'
import type { PayLines } from './payLines'
import type { Vouchers } from './vouchers'

/** The sale as it stands now, for whoever sends it or asks about it. */
export function useSaleRecord({
  cart,
  header,
  customer,
  coupons,
  amounts,
  vouchers,
  balance,
  payLines
}: {
  cart: Cart
  header: Header
  customer: Customer
  coupons: Coupons
  amounts: Amounts
  vouchers: Vouchers
  balance: Balance
  payLines: PayLines
}) {
  return {
    saleRecord: (): Sale => ({
      orderDetail: { ...header.orderDetail.value, finalTotalAmount: amounts.finalTotalAmount.value },
      cartList: cart.cartList.value,
      payAmountList: payLines.payAmountList.value,
      selectedCoupon: coupons.selectedCoupon.value,
      vouchers: vouchers.vouchers.value,
      clientId: customer.clientDetail.value.id,
      userId: appStore.state.user.userLoginInfo?.userVO?.id,
      defaultAccountId: appStore.state.user.defaultConfig?.account?.id,
      salesPromotionPointCashOffsetEnabled: companySetting('notUsePoints'),
      businessTime: Date.now()
    }),
    /** What the sale takes from the member's balance; nothing where the company doesn't restrict that. */
    ordersUesBalance: () =>
      balance.clientBalanceUseRestrict.value
        ? balanceUse(payLines.payAmountList.value, balance.noUseGiftBalance.value)
        : undefined,
    isPaidFromBalance: () =>
      payLines.payAmountList.value.some(
        ({ payType, amount }) => payType === SETTLEMENT_METHOD.BALANCE && money(amount).gt(0)
      )
  }
}
export type SaleRecord = ReturnType<typeof useSaleRecord>
