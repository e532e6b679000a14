import { debounce } from 'es-toolkit'
import { ref, shallowRef, watch } from 'vue'
import { barpayWholesaleOrders, confirmWholesaleOrders, queryTrade, type ScanPayResult } from '@/api/register'
import { answerTo, outcomeOf } from '@/core/base/answer'
import { SETTLEMENT_METHOD } from '@/core/base/constants'
import { setErrorAliLog, setLog } from '@/core/base/log'
import { showFail, showText, whileBusy } from '@/core/base/messages'
import { money } from '@/core/base/money'
import type { ServerReply } from '@/core/base/reply'
import type { PayAmountLine } from '@/core/trade/payments'
import type { Sale, SaleParts } from '@/core/trade/saleRequest'
import { loggedSale, quickPayFields, saleFields } from '@/core/trade/saleRequestForm'
import type { SaleRequestKind } from '@/core/trade/saleRequestKinds'
import { type PhoneReply, usePhonePayment } from '@/payments/phonePayment'
import { tellUser } from '@/payments/sentList'
import { PHONE_REFUSED } from '@/payments/trade'
import { sortAccountList } from '@/widgets/lists/useSortedAccountList'
import type { Settled } from '../bundles/settled'
import { snapshotSku } from '../priceChangeLog'
import { PriceAnomaly } from '../settlement/saleRecord'
import { useDeletedDraft } from './deletedDraft'
import { useFormChecks } from './formChecks'
import { onlineLine } from './followDocument'
import type { SentPayment } from './sentPayment'
import { sentSales } from './sentSales'
import { useSoldSale } from './soldSale'
import { useSentPayments } from './useSentPayments'
import { checkStockBeforeSale } from './stockCheck'

const REPLY_LOST = '没有收到收银结果，这一单可能已经入账。请先在销售单中核对，再决定是否重新收银。'
const isGone = ({ content }: ServerReply) => Boolean(content?.includes('找不到单据信息'))

type ScanPayFields = Parameters<typeof barpayWholesaleOrders>[0]

/** From 收银, or a payment code at the register, to the ticket. A sale is booked once, and ends once. */
export function usePayment(needs: Settled) {
  const { identity, panels, header, customer, cart, member, vouchers, rfid, settlement } = needs
  const { sold, clearBooked, ...afterSale } = useSoldSale(needs)
  const payments = useSentPayments({ ...needs, sold })
  const handleDeletedDraftOrder = useDeletedDraft(needs)
  const phone = usePhonePayment()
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

  /** One step at a time, and nobody changes the sale meanwhile; an earlier payment may end it all the same. */
  async function alone(work: (isStill: () => boolean) => Promise<unknown>) {
    if (submitting.value) return
    submitting.value = true
    const unlock = panels.lock('正在收银，请稍候')
    const record = identity.saleId.value
    try {
      await work(() => identity.isAtTill(record))
    } finally {
      submitting.value = false
      unlock()
    }
  }

  /** The parts of the request; nothing when they can't be sent, which is said. */
  function partsFor(kind: SaleRequestKind, reporter: string, override?: Partial<Sale>): SaleParts | undefined {
    try {
      return settlement.saleParts(kind, override)
    } catch (error) {
      const isPrice = error instanceof PriceAnomaly
      const { message = 'getSalesRequestParams方法报错', stack } = (error ?? {}) as Partial<Error>
      const event = kind === 'quick' ? 'getSalesRequestParamsForQuickError' : 'getSalesRequestParamsError'
      const where = isPrice && { step: 'formatGoodsList', sku: snapshotSku(error.sku) }
      setErrorAliLog(event, { error: reporter + message, ...where, stack })
      if (!isPrice) showFail('收银参数生成失败，请重试')
      else {
        settlement.closeSalesForm(true)
        showText('请重新核对实收金额再进行收银')
      }
      return undefined
    }
  }

  function logRefusal(event: string, { statusCode, content, requestId }: ServerReply & { requestId?: string }) {
    const { ordersSn } = header.orderDetail.value
    // The log store's columns are named so.
    const told = event === 'quickPaymentOrderApi' ? { response: content } : { content }
    setErrorAliLog(event, { ...told, statusCode, requestId, ordersSn })
  }
  /** Goods and vouchers that the backend won't take. */
  function markRefused({ statusCode, object }: ServerReply) {
    if (Number(statusCode) === 12001) cart.invalidGoodsList.value = Array.isArray(object) ? object.map(String) : []
    if (Number(statusCode) === 11001 && Array.isArray(object)) vouchers.handleDyCouponVerificationError(object)
  }

  const formOptions = () => ({
    ordersUesBalance: settlement.ordersUesBalance(),
    ...settlement.rebate.rebateAnswers()
  })

  /** The customer's money is there: the sale is booked. */
  async function book(): Promise<void> {
    const parts = partsFor('sale', 'confirmSubmitSalesForm函数报错')
    if (!parts) return
    const fields = saleFields(parts, formOptions())
    const payment = payments.begin(payLines())
    const { reply, words } = await whileBusy('正在提交...', () => outcomeOf(confirmWholesaleOrders(fields)))
    if (!reply) return tellUser(payment, sentSales.unanswered(payment, REPLY_LOST, words))
    if (Number(reply.statusCode) === 1) {
      const ordersSn = reply.object?.ordersSn
      setLog('submitSalesOrderSuccess', '', { ordersSn })
      return sentSales.finish(sentSales.know(payment, { ordersSn }))
    }
    sentSales.forget(payment)
    logRefusal('submitSalesOrderApi', reply)
    markRefused(reply)
    if (!isGone(reply)) return showFail(reply.content || '收银失败')
    if ((await handleDeletedDraftOrder('save')) === 'again') await book()
  }

  /**
   * Sends the sale with the customer's code. Its document stays the same, however many codes it takes. By the time of the
   * answer another sale may be at the till, which has a document of its own.
   */
  async function sendWithCode(payment: SentPayment, fields: ScanPayFields): Promise<PhoneReply> {
    try {
      await vouchers.handleVerifyCertificate()
    } catch (error) {
      sentSales.forget(payment)
      return { kind: 'refused', message: (error as Error).message }
    }
    const { reply, words } = await outcomeOf(barpayWholesaleOrders(fields))
    if (!reply) return { kind: 'unknown', message: sentSales.unanswered(payment, REPLY_LOST, words) }
    const { order, trade, ...result } = (Array.isArray(reply.object) ? {} : (reply.object ?? {})) as ScanPayResult
    const status = Number(reply.statusCode)
    const isAtTill = identity.isAtTill(payment.record)
    const known = sentSales.know(payment, { ordersSn: result.ordersSn ?? order?.ordersSn, tradeSn: trade?.tradeSn })
    if (status === 1) return { kind: 'paid' }
    if (order && isAtTill) header.setDocument(order)
    if (status === 10003) {
      const { tradeSn } = known
      return tradeSn
        ? { kind: 'waiting', tradeSn }
        : { kind: 'unknown', message: sentSales.unanswered(payment, REPLY_LOST) }
    }
    sentSales.forget(payment)
    logRefusal(payment.isQuick ? 'quickPaymentOrderApi' : 'submitScanPayOrderApi', reply)
    const refusal = status === 11001 ? '抖音券核销失败。' : PHONE_REFUSED
    if (!isAtTill) return { kind: 'refused', message: reply.content || refusal }
    markRefused(reply)
    if (!isGone(reply)) return { kind: 'refused', message: reply.content || refusal }
    await handleDeletedDraftOrder('scan')
    return { kind: 'refused', message: PHONE_REFUSED, isTold: true }
  }

  function payByPhone(payment: SentPayment, fields: ScanPayFields) {
    return phone.pay({
      send: () => sendWithCode(payment, fields),
      ask: (tradeSn) => answerTo(queryTrade({ tradeSn })),
      paid: () => sentSales.finish(payment),
      givenUp: () => sentSales.forget(payment)
    })
  }

  /** 收银 */
  async function submit() {
    const isBusy = submitting.value || phone.scanPayPopupVisible.value || confirmPopupVisible.value
    if (!panels.isFormShown.value || isBusy) return
    if (panels.busyWith.value) return showText(panels.busyWith.value)
    if (!(await mayBeSubmitted()) || !panels.isFormShown.value) return
    await alone(async (isStill) => {
      const isInStock = await checkStockBeforeSale(needs)
      confirmPopupVisible.value = isInStock && isStill()
    })
  }

  /** The money is there, or will come by phone. */
  async function confirmSubmit() {
    if (!confirmPopupVisible.value) return
    confirmPopupVisible.value = false
    if (!panels.isFormShown.value || cart.isEmpty.value) return
    await alone(async () => {
      if (!areAmountsRight() || !(await payments.mayPay())) return
      const online = onlineLine(payLines())
      if (!online) return book()
      scanPayLines.value = [online, ...payLines().filter((line) => line !== online)]
      phone.open()
    })
  }

  /** The popup over the form has a code. */
  const scanPayCodeHandler = (code: string) =>
    alone(async () => {
      if (!(await payments.mayPay())) return phone.close()
      if (!areAmountsRight()) return
      const parts = partsFor('sale', 'submitScanPayment')
      if (!parts) return phone.close()
      const options = formOptions()
      setErrorAliLog('cash', { ordersUesBalance: options.ordersUesBalance, ...loggedSale(parts) })
      const fields = saleFields(parts, { ...options, authCode: code })
      await payByPhone(payments.begin(payLines()), fields)
    })

  /** One line of scan pay for all that is due; nothing when the shop has no account for it. */
  function quickLine(): PayAmountLine | undefined {
    const accounts = sortAccountList({ storeId: header.storeId.value, clientId: customer.clientDetail.value.id })
    const account = accounts.find(({ settlementMethod }) => settlementMethod === SETTLEMENT_METHOD.ONLINE_PAY)
    if (!account) return undefined
    const amount = settlement.amounts.finalTotalAmount.value
    return { payType: SETTLEMENT_METHOD.ONLINE_PAY, name: account.name, accountId: account.id, amount }
  }

  let latestCode = ''
  /** A payment code scanned at the register settles the sale without its form. */
  async function quickPayment(code: string) {
    latestCode = code
    if (submitting.value || !panels.mayChange()) return
    await alone(async (isStill) => {
      await rfid.stopAndApply()
      if (!(await member.settled())) return
      if (cart.isEmpty.value) return showText('请选择商品')
      if (!header.storehouse.value) return showText('请选择仓库')
      if (money(settlement.amounts.finalTotalAmount.value).lt(0)) return showFail('实收金额不能小于0')
      if (!(await checkStockBeforeSale(needs)) || !isStill() || !(await payments.mayPay())) return
      const line = quickLine()
      if (!line) return showText('当前所选仓库的门店暂无可用的“扫码支付”结算账户，无法进行快速收银')
      const parts = partsFor('quick', '', { payAmountList: [line] })
      if (!parts) return
      setErrorAliLog('quickCash', loggedSale(parts))
      scanPayLines.value = [line]
      await payByPhone(payments.begin([line], { isQuick: true }), quickPayFields(parts, latestCode))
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
    submitSalesForm: debounce(submit, 200),
    confirmSubmitSalesForm: debounce(confirmSubmit, 200),
    scanPayCodeHandler,
    quickPayment,
    /** False when this sale may have been paid already: also asked before it is held. */
    mayPay: payments.mayPay,
    begin: payments.begin,
    clearBooked,
    handleDeletedDraftOrder
  }
}
export type Payment = ReturnType<typeof usePayment>
