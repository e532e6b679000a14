import { debounce } from 'es-toolkit'
import { computed, ref, shallowRef, watch } from 'vue'
import { isSameId } from '@/core/base/ids'
import { takeTypedAhead } from '@/core/base/input/typedAhead'
import { setErrorAliLog } from '@/core/base/log'
import { showFail, showText } from '@/core/base/messages'
import { money, moneyText } from '@/core/base/money'
import { type PayAmountLine, phoneLine } from '@/core/trade/payments'
import { loggedSale, quickPayFields, saleFields } from '@/core/trade/saleRequestForm'
import type { Settled } from '../bundles/settled'
import { useBooking } from './booking'
import { useFormChecks } from './formChecks'
import { useSoldSale } from './soldSale'
import { useSentPayments } from './useSentPayments'
import { checkStockBeforeSale } from './stockCheck'

/** From 收银, or a payment code at the register, to the ticket. A sale is booked once, and ends once. */
export function usePayment(needs: Settled) {
  const { identity, panels, header, customer, cart, customerChoice, rfid, vouchers, settlement } = needs
  const { sold, clearBooked, ...afterSale } = useSoldSale(needs)
  const payments = useSentPayments({ ...needs, sold })
  const { phone, partsFor, formOptions, book, payByPhone } = useBooking({ ...needs, payments })
  const confirmPopupVisible = ref(false)
  const submitting = ref(false)
  /** What the popup of a payment by phone shows beside its state. */
  const scanPayLines = shallowRef<PayAmountLine[]>([])

  const payLines = () => settlement.payLines.payAmountList.value
  const toSubmit = () => ({
    payAmountList: payLines(),
    finalTotalAmount: settlement.amounts.finalTotalAmount.value,
    saler: settlement.salers.selectedSalers.value[0]
  })
  const { mayBeSubmitted, areAmountsRight } = useFormChecks({ ...needs, toSubmit })

  /** As the cashier reads it out: what is due, and which account gets how much of it. */
  const sumShown = computed(() => {
    const paid = payLines().filter(({ amount }) => !money(amount).isZero())
    const { finalTotalAmount } = settlement.amounts
    return [moneyText(finalTotalAmount.value), ...paid.map(({ name, amount }) => `${name} ${moneyText(amount)}`)].join()
  })
  let sumAgreed = ''
  /** Only that is booked; whatever has changed it since has to be looked at first. */
  function isSumAgreed() {
    if (sumShown.value !== sumAgreed) showText('收款金额有变化，请核对后重新收银')
    return sumShown.value === sumAgreed
  }
  // The booked sale leaves the till before the popup.
  watch(sumShown, () => void (submitting.value || (confirmPopupVisible.value &&= isSumAgreed())))

  /** One step at a time, and nobody changes the sale meanwhile; an earlier payment may end it all the same. */
  async function alone(work: (isStill: () => boolean) => Promise<unknown>) {
    if (submitting.value) return
    submitting.value = true
    const unlock = panels.lock('正在收银，请稍候', { endsSale: identity.stillThis() })
    try {
      await work(identity.stillThis())
    } finally {
      submitting.value = false
      unlock()
    }
  }

  /** From the press on 收银 until it has led to something: what is typed is for that, and no amount. */
  const isAsked = ref(false)
  /** 收银 */
  async function submit() {
    const isBusy = submitting.value || phone.scanPayPopupVisible.value || confirmPopupVisible.value
    if (!panels.isFormShown.value || isBusy) return
    if (panels.busyWith.value) return showText(panels.busyWith.value)
    if (!(await mayBeSubmitted()) || !panels.isFormShown.value) return
    sumAgreed = sumShown.value
    await alone(async (isStill) => {
      const isInStock = await checkStockBeforeSale(needs)
      confirmPopupVisible.value = isInStock && isStill() && isSumAgreed()
    })
  }

  const submitSoon = debounce(() => submit().finally(() => void (isAsked.value = false)), 200)

  /** The money is there, or will come by phone. */
  async function confirmSubmit() {
    if (!confirmPopupVisible.value || submitting.value) return
    const close = () => void (confirmPopupVisible.value = false)
    if (!panels.isFormShown.value || cart.isEmpty.value) return close()
    await alone(async () => {
      if (!areAmountsRight() || !(await payments.mayPay()) || !isSumAgreed()) return close()
      const online = phoneLine(payLines())
      // Until the sale is booked it stays: the page would flash between it and what comes next.
      if (!online || money(online.amount).isZero()) return book().finally(close)
      close()
      scanPayLines.value = [online, ...payLines().filter((line) => line !== online)]
      phone.open()
    })
  }

  /** The popup over the form has a code. */
  const scanPayCodeHandler = (code: string) =>
    alone(async () => {
      if (!(await payments.mayPay()) || !isSumAgreed()) return phone.close()
      if (!areAmountsRight()) return
      const parts = partsFor('sale', 'submitScanPayment')
      if (!parts) return phone.close()
      const options = formOptions()
      setErrorAliLog('cash', { ordersUesBalance: options.ordersUesBalance, ...loggedSale(parts) })
      const fields = saleFields(parts, { ...options, authCode: code })
      await payByPhone(payments.present(payLines()), fields)
    })

  /** One line of scan pay for all that is due; nothing when the shop has no account for it but the vouchers'. */
  function quickLine() {
    const amount = settlement.amounts.finalTotalAmount.value
    return phoneLine(
      customer.usableAccounts.value.map(({ id, name, settlementMethod }) => ({
        payType: settlementMethod,
        name,
        accountId: id,
        amount,
        isSystemManaged: isSameId(id, vouchers.douYinLockedSystemAccountId.value)
      }))
    )
  }

  let latestCode = ''
  /** A payment code scanned at the register settles the sale without its form. */
  async function quickPayment(code: string) {
    latestCode = code
    if (submitting.value || !panels.mayChange()) return
    phone.forgetLast()
    await alone(async (isStill) => {
      await rfid.stopAndApply().catch((error) => {
        const errMsg = String(error).slice(0, 200)
        setErrorAliLog('rfid-sale', { action: 'quickpay-stop-apply', ok: false, errMsg })
      })
      // Nobody has seen yet what an answer has brought.
      sumAgreed = sumShown.value
      if (!(await rfid.takeUnsold()) || !isSumAgreed()) return
      if (!(await customerChoice.isSaleKnown()) || !(await settlement.offers.areWantedKnown())) return
      if (cart.isEmpty.value) return showText('请选择商品')
      if (!header.storehouse.value) return showText('请选择仓库')
      if (money(settlement.amounts.finalTotalAmount.value).lt(0)) return showFail('实收金额不能小于0')
      if (!(await checkStockBeforeSale(needs)) || !isStill() || !(await payments.mayPay())) return
      const line = quickLine()
      if (!line) return showText('当前所选仓库的门店暂无可用的“扫码支付”结算账户，无法进行快速收银')
      settlement.salers.shareAsInForm()
      const parts = partsFor('quick', '', { payAmountList: [line] })
      if (!parts) return
      setErrorAliLog('quickCash', loggedSale(parts))
      scanPayLines.value = [line]
      await payByPhone(payments.present([line], { isQuick: true }), quickPayFields(parts, latestCode))
    })
  }

  // A sale from the register may end while the till waits for another payment of it: nobody waits any longer.
  watch(identity.saleId, () => phone.close(), { flush: 'sync' })

  return {
    ...afterSale,
    phone,
    scanPayLines,
    submitting,
    confirmPopupVisible,
    isAsked,
    submitSalesForm() {
      // What followed an earlier one that was refused isn't typed again.
      if (!isAsked.value) takeTypedAhead()
      isAsked.value = true
      submitSoon()
    },
    confirmSubmitSalesForm: debounce(confirmSubmit, 200),
    scanPayCodeHandler,
    quickPayment,
    /** False when this sale may have been paid already: also asked before it is held. */
    mayPay: payments.mayPay,
    present: payments.present,
    clearBooked
  }
}
export type Payment = ReturnType<typeof usePayment>
