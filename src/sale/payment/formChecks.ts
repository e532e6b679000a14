import { showAlert, showFail, showText, whileBusy } from '@/core/base/messages'
import { money, moneyText } from '@/core/base/money'
import { methodTraits } from '@/core/trade/paymentKinds'
import { paidAmount } from '@/core/trade/payments'
import { checkPoints } from '@/core/trade/points'
import { type SaleToSubmit, whyNotSubmit } from '@/core/trade/submitChecks'
import { companySetting } from '@/core/store/companySettings'
import type { Settled } from '../bundles/settled'
import { logSubmitBlocked } from '../settlement/calculationTrace'

/** What 收银 looks at before anything is sent; the first thing that is wrong is said. */
export function useFormChecks({ header, customer, settlement, toSubmit }: Settled & { toSubmit: () => SaleToSubmit }) {
  function isCalculated() {
    const { promotionCalcStatus, gettingPromotion, lastPromotionCalcTraceId } = settlement.calculation
    const isLoading = promotionCalcStatus.value === 'loading' || gettingPromotion.value
    if (!isLoading && promotionCalcStatus.value !== 'failed') return true
    logSubmitBlocked(lastPromotionCalcTraceId.value, isLoading ? 'loading' : 'failed')
    if (isLoading) showText('正在计算优惠信息，请稍候')
    else showFail('优惠计算失败，请点击「重新计算优惠」')
    return false
  }

  function areAmountsRight() {
    const reason = whyNotSubmit(toSubmit())
    if (reason) showFail(reason)
    return !reason
  }

  function arePointsRight() {
    const applicable = settlement.points.clientPointCashEnabled.value
      ? settlement.amounts.orderTotals.value.clientPointTotalTrueAmount
      : undefined
    const answer = checkPoints(customer.pointsCashOutRule.value, header.orderDetail.value, applicable)
    if (!answer) return true
    const { message = '', ...points } = answer
    if (points.score === undefined) showFail(message)
    else {
      header.update(points)
      showAlert(message)
    }
    return false
  }

  /** The balance covers its line, and whoever it belongs to has agreed. */
  async function isBalanceReady(): Promise<boolean> {
    const { balanceSteps } = settlement
    const line = toSubmit().payAmountList.find(({ payType }) => methodTraits(payType).isBalance)
    const amount = money(line?.amount)
    if (amount.isZero()) return true
    if (amount.gt(money(customer.clientDetail.value.balance)))
      // The recharge may have changed what is due.
      return (await balanceSteps.rechargeFor(moneyText(amount))) && mayBeSubmitted()
    return !companySetting('clientBalancePayVerify') || balanceSteps.verifyBalance(moneyText(amount))
  }

  /** The cashier knows that nobody knows how far the balance may pay: the next press asks. */
  let isMissingTold = false
  /** A late answer would deal the amounts anew after they have been looked at. */
  async function isBalanceKnown() {
    const { payAmountList } = toSubmit()
    if (!payAmountList.some(({ payType }) => methodTraits(payType).isBalance)) return true
    await whileBusy('请稍等...', () => settlement.balanceKnown(isMissingTold))
    const { finalTotalAmount, payAmountList: now } = toSubmit()
    // Others may pay for all of it.
    isMissingTold = !settlement.balance.isKnown.value && paidAmount(now).lt(money(finalTotalAmount))
    if (isMissingTold) showFail('会员余额查询失败，请重试')
    return !isMissingTold
  }

  async function mayBeSubmitted(): Promise<boolean> {
    return isCalculated() && (await isBalanceKnown()) && areAmountsRight() && arePointsRight() && isBalanceReady()
  }
  return { mayBeSubmitted, areAmountsRight }
}
