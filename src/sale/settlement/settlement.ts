import type { Cart } from '../cart'
import type { CartPrices } from '../cartPrices'
import type { Customer } from '../customer'
import type { Header } from '../orderDetail'
import type { Panels } from '../panels'
import { useAccounts } from './accounts'
import { useAmountFields } from './amountFields'
import { useAmounts } from './amounts'
import { useBalance } from './balance'
import { useCalculation } from './calculation'
import { useCoupons } from './coupons'
import { useHandOver } from './handOver'
import { usePayLines } from './payLines'
import { usePoints } from './points'
import { useRebate } from './rebate'
import { useSaleRecord } from './saleRecord'
import { useSalers } from './salers'
import { useVouchers } from './vouchers'
import { useWipeZero } from './wipeZero'

export interface SettlementNeeds {
  panels: Panels
  header: Header
  customer: Customer
  cart: Cart
  cartPrices: CartPrices
}

/** From the cart to what is paid, and how: everything that the sale form shows, without a screen. */
export function useSettlement(needs: SettlementNeeds) {
  const { panels, header, customer, cart } = needs
  const vouchers = useVouchers()
  const coupons = useCoupons({ header })
  const amounts = useAmounts({ cart, header, customer, coupons, vouchers })
  const wipeZero = useWipeZero({ header, amounts })
  const points = usePoints({ header, customer, coupons, wipeZero })
  const question = () => ({ clientId: '', ordersGoodsList: [], ordersPromotionList: [], orders: {} })
  const balance = useBalance({ customer, amounts, vouchers, question })
  const accounts = useAccounts({ header, customer })
  const payLines = usePayLines({
    accounts: () => accounts.payment.value,
    toPay: () => ({ totalAmount: amounts.finalTotalAmount.value, balance: balance.balanceTerms.value }),
    isShown: () => panels.isFormShown.value,
    exceedTips: '收款金额不能大于实收金额'
  })
  const amountFields = useAmountFields({ header, amounts, wipeZero, payLines })
  const salers = useSalers({ header, panels })
  const { saleRecord, ...use } = useSaleRecord({
    cart,
    header,
    customer,
    coupons,
    amounts,
    vouchers,
    balance,
    payLines
  })
  const rebate = useRebate({ cart })
  const calculation = useCalculation()
  const { toSalesForm, closeSalesForm } = useHandOver({ ...needs, accounts, calculation })

  return {
    vouchers,
    coupons,
    amounts,
    amountFields,
    wipeZero,
    points,
    balance,
    accounts,
    payLines,
    salers,
    rebate,
    calculation,
    saleRecord,
    ...use,
    toSalesForm,
    closeSalesForm
  }
}
export type Settlement = ReturnType<typeof useSettlement>
