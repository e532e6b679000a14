import { barpayWholesaleOrders, confirmWholesaleOrders, queryTrade, type ScanPayResult } from '@/api/register'
import { answerTo, outcomeOf } from '@/core/base/answer'
import { setErrorAliLog, setLog } from '@/core/base/log'
import { showFail, showText, whileBusy } from '@/core/base/messages'
import { refusedGoods, type ServerReply } from '@/core/base/reply'
import type { Sale, SaleParts } from '@/core/trade/saleRequest'
import { saleFields } from '@/core/trade/saleRequestForm'
import type { SaleRequestKind } from '@/core/trade/saleRequestKinds'
import { type PhoneReply, usePhonePayment } from '@/payments/phonePayment'
import { tellUser } from '@/payments/sentList'
import { PHONE_REFUSED } from '@/payments/trade'
import type { Settled } from '../bundles/settled'
import { snapshotSku } from '../priceChangeLog'
import { PriceAnomaly } from '../settlement/saleRecord'
import { useDeletedDraft } from './deletedDraft'
import type { SentPayment } from './sentPayment'
import { sentSales } from './sentSales'
import type { SentPayments } from './useSentPayments'

const REPLY_LOST = '没有收到收银结果，这一单可能已经入账。请先在销售单中核对，再决定是否重新收银。'
const isGone = ({ content }: ServerReply) => Boolean(content?.includes('找不到单据信息'))

type ScanPayFields = Parameters<typeof barpayWholesaleOrders>[0]

/** How a sale is sent to be booked, and what the answers mean for it. */
export function useBooking(needs: Settled & { payments: SentPayments }) {
  const { identity, header, cart, vouchers, settlement, payments } = needs
  const handleDeletedDraftOrder = useDeletedDraft(needs)
  const phone = usePhonePayment()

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
  function markRefused(reply: ServerReply) {
    const { statusCode, object } = reply
    cart.invalidGoodsList.value = refusedGoods(reply) ?? cart.invalidGoodsList.value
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
    const payment = payments.begin(settlement.payLines.payAmountList.value)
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

  return { phone, partsFor, formOptions, book, payByPhone }
}
