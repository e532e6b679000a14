import { barpayWholesaleOrders, confirmWholesaleOrders, type ScanPayResult } from '@/api/register'
import { refusedGoods, type ServerReply } from '@/core/base/backend/reply'
import { setErrorAliLog, setLog } from '@/core/base/log'
import { showFail, showText, whileBusy } from '@/core/base/messages'
import type { SaleToSend, SaleParts } from '@/core/trade/saleRequest'
import { saleFields } from '@/core/trade/saleRequestForm'
import type { SaleRequestKind } from '@/core/trade/saleRequestKinds'
import { usePhonePayment } from '@/payments/phonePayment'
import { PHONE_REFUSED } from '@/payments/trade'
import type { Settled } from '../bundles/settled'
import { snapshotSku } from '@/terms/priceChangeLog'
import { PriceAnomaly } from '../settlement/saleRecord'
import { useDeletedHeldOrder } from './deletedHeldOrder'
import { sentSales } from './sentSales'
import type { SentPayments } from './useSentPayments'

const isGone = ({ content }: ServerReply) => Boolean(content?.includes('找不到单据信息'))

type ScanPayFields = Parameters<typeof barpayWholesaleOrders>[0]
type ScanPayReply = Awaited<ReturnType<typeof barpayWholesaleOrders>>

/** How a sale is sent to be booked, and what the answers mean for it. */
export function useBooking(needs: Settled & { payments: SentPayments }) {
  const { identity, header, cart, vouchers, settlement, payments } = needs
  const handleDeletedHeldOrder = useDeletedHeldOrder(needs)
  const phone = usePhonePayment()

  /** The parts of the request; nothing when they can't be sent, which is said. */
  function partsFor(kind: SaleRequestKind, reporter: string, override?: Partial<SaleToSend>): SaleParts | undefined {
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
    if (statusCode === 11001 && Array.isArray(object)) vouchers.handleDyCouponVerificationError(object)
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
    const payment = payments.present(settlement.payLines.payAmountList.value)
    const sent = await whileBusy('正在提交...', () =>
      sentSales.send(
        payment,
        () => confirmWholesaleOrders(fields),
        ({ statusCode, object }) => {
          if (statusCode !== 1) return { end: 'refused' }
          setLog('submitSalesOrderSuccess', '', { ordersSn: object?.ordersSn })
          return { end: 'booked', known: { ordersSn: object?.ordersSn } }
        }
      )
    )
    if (sent.end !== 'refused') return
    const { reply } = sent
    logRefusal('submitSalesOrderApi', reply)
    markRefused(reply)
    if (!isGone(reply)) return showFail(reply.content || '收银失败')
    const choice = await handleDeletedHeldOrder('save')
    // Meanwhile a phone may have paid for it: then the next customer's sale is at the till.
    if (choice === 'again' && identity.isAtTill(payment.recordId)) await book()
  }

  /** The platform takes the vouchers first; what it refuses isn't sent. */
  const redeemAndSend = async (fields: ScanPayFields): Promise<ScanPayReply> => {
    try {
      await vouchers.handleVerifyCertificate()
    } catch (error) {
      return { statusCode: 0, content: (error as Error).message }
    }
    return barpayWholesaleOrders(fields)
  }

  /**
   * Sends the sale with the customer's code. Its document stays the same, however many codes it takes. By the time of the
   * answer another sale may be at the till, which has a document of its own.
   */
  const payByPhone = (payment: ReturnType<SentPayments['present']>, fields: ScanPayFields) =>
    sentSales.payByPhone(
      phone,
      payment,
      () => redeemAndSend(fields),
      ({ statusCode, object }) => {
        const {
          order,
          trade,
          ordersSn = order?.ordersSn
        } = (Array.isArray(object) ? {} : (object ?? {})) as ScanPayResult
        const known = { ordersSn, tradeSn: trade?.tradeSn }
        if (statusCode === 1) return { end: 'booked', known }
        if (order && identity.isAtTill(payment.recordId)) header.setDocument(order)
        return { end: statusCode === 10003 ? 'waiting' : 'refused', known }
      },
      async (reply) => {
        logRefusal(payment.isQuick ? 'quickPaymentOrderApi' : 'submitScanPayOrderApi', reply)
        const message = reply.content || (reply.statusCode === 11001 ? '抖音券核销失败。' : PHONE_REFUSED)
        if (!identity.isAtTill(payment.recordId)) return { message }
        markRefused(reply)
        if (!isGone(reply)) return { message }
        await handleDeletedHeldOrder('scan')
        return { isTold: true }
      }
    )

  return { phone, partsFor, formOptions, book, payByPhone }
}
