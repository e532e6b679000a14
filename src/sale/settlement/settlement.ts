import { debounce } from 'es-toolkit'
import { onScopeDispose, shallowRef, watch } from 'vue'
import type { PromotionCalcGoods } from '@/api/register'
import type { DouYinCouponRecord } from '@/core/trade/vouchers'
import type { Begun } from '../bundles/begun'
import { useAccounts } from './accounts'
import { useAmountFields } from './amountFields'
import { useAmounts } from './amounts'
import { useBalance } from './balance'
import { useBalanceSteps } from './balanceSteps'
import { useCalculation } from './calculation'
import { type SaleCoupon, useCoupons } from './coupons'
import type { Due } from './due'
import { useFormOpening } from './formOpening'
import { useOffers } from './offers'
import { useOrderDiscount } from './orderDiscount'
import { usePayLines } from '@/payments/payLines'
import { usePoints } from './points'
import { useRebate } from './rebate'
import { useSaleRecord } from './saleRecord'
import { useSalers } from './salers'
import { useWipeZero } from './wipeZero'

/** From the cart to what is paid, and how: everything that the sale form shows, without a screen. */
export function useSettlement(sale: Begun) {
  const { panels, header, customer, cart, customerChoice, vouchers } = sale
  const goodsForMulPromotion = shallowRef<PromotionCalcGoods[]>([])

  const coupons = useCoupons(sale)
  const amounts = useAmounts({ ...sale, coupons })
  const wipeZero = useWipeZero({ ...sale, amounts })
  const due: Due = { ...sale, coupons, amounts, wipeZero, goodsForMulPromotion }
  const points = usePoints(due)
  const balance = useBalance(due)
  const accounts = useAccounts(sale)
  const payLines = usePayLines({
    accounts: () => accounts.payment.value,
    toPay: () => ({ totalAmount: amounts.finalTotalAmount.value, balance: balance.balanceTerms.value }),
    isShown: () => panels.isFormShown.value,
    keepsTyped: true,
    exceedTips: '收款金额不能大于实收金额'
  })
  const amountFields = useAmountFields({ ...due, payLines })
  const salers = useSalers(sale)
  const record = useSaleRecord({ ...due, balance, payLines, salers })
  const rebate = useRebate({ ...due, balance, record })

  /** Asks how far the balance may pay; what the sale earns depends on it, too. */
  const runGetAvailableBalance = () => (balanceAsked = balance.load().then(rebate.fetchConsumeBackResult))
  let balanceAsked = Promise.resolve()
  const getAvailableBalance = debounce(() => void (panels.isFormShown.value && runGetAvailableBalance()), 500)
  onScopeDispose(getAvailableBalance.cancel)
  watch(
    [amounts.finalTotalAmount, () => header.orderDetail.value.scoreAmount, coupons.selectedCoupon],
    getAvailableBalance
  )

  const offers = useOffers({ ...due, record })
  const calculation = useCalculation({ ...due, offers, runGetAvailableBalance })
  /** After money of theirs has moved; in the form, with what they can use now. */
  async function refreshClientInfo(loadCoupons = true) {
    if (!customer.hasMember.value) return
    const before = cart.cartList.value
    await customerChoice.refreshMember()
    if (!panels.isFormShown.value) return
    const hasNewPrices = cart.cartList.value !== before
    if (hasNewPrices) wipeZero.followRule()
    await calculation.getOrderOffsetInfo(loadCoupons || hasNewPrices)
    getAvailableBalance()
  }
  const balanceSteps = useBalanceSteps({ ...sale, refreshClientInfo })
  const { originalCartList, closeSalesForm, cancelSalesForm, toSalesForm } = useFormOpening({
    ...due,
    accounts,
    calculation,
    offers
  })
  const orderDiscount = useOrderDiscount({ ...due, calculation, originalCartList })

  // Offers belong to the cart and the member that they were worked out for. In the form, what changes them asks anew.
  watch(
    [cart.cartList, () => customer.clientDetail.value.id],
    () => {
      if (panels.isFormShown.value && !cart.isEmpty.value) return
      coupons.clearCouponData()
      goodsForMulPromotion.value = []
      balance.clear()
      rebate.clear()
      offers.followCart()
    },
    { flush: 'sync' }
  )

  return {
    coupons,
    amounts,
    amountFields,
    wipeZero,
    points,
    balance,
    balanceSteps,
    accounts,
    payLines,
    salers,
    rebate,
    calculation,
    offers,
    orderDiscount,
    goodsForMulPromotion,
    ...record,
    runGetAvailableBalance,
    /** Resolves once it has been asked how far the balance may pay the order as it stands; `again`: after a failure, too. */
    async balanceKnown(again: boolean) {
      getAvailableBalance.flush()
      await balanceAsked
      if (again && !balance.isKnown.value) await runGetAvailableBalance()
    },
    refreshClientInfo,
    toSalesForm,
    closeSalesForm,
    cancelSalesForm,

    /** The sale uses these vouchers from now on, by the platform's order. */
    updateDouYinCoupon(entries: [string, DouYinCouponRecord][]) {
      vouchers.couponMap.value = new Map(entries)
      void runGetAvailableBalance()
    },

    /** What the coupon picker reports. A coupon that still needs goods sends the cashier back to them. */
    updateCoupon(chosen: SaleCoupon[], needsGoods = false) {
      const [first] = chosen
      if (needsGoods && first) {
        coupons.aimAt(first)
        closeSalesForm()
        return customerChoice.changeCoupon(first)
      }
      coupons.choose(chosen)
      header.update({ score: 0, scoreAmount: 0 })
      void calculation.getOrderOffsetInfo(false)
    }
  }
}
export type Settlement = ReturnType<typeof useSettlement>
