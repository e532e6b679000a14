import { getWholesaleOrder } from '@/api/documents'
import { queryTrade } from '@/api/register'
import { answerTo } from '@/core/base/answer'
import { confirmed, showAlert, whileBusy } from '@/core/base/messages'
import { isGiven, money } from '@/core/base/money'
import type { PayAmountLine } from '@/core/trade/payments'
import type { Backup } from '../backup'
import type { Cart } from '../cart'
import type { Customer } from '../customer'
import type { Header } from '../orderDetail'
import type { RfidReading } from '../rfid/reading'
import { momentOf, type SentPayment } from '../sentPayment'
import type { Settlement } from '../settlement/settlement'
import { readTrade, type TradeEnd } from './trade'

function questionAbout(payment: SentPayment) {
  if (payment.tradeSn)
    return {
      title: '顾客可能仍在付款',
      message: `${momentOf(payment)}尚未得到结果，请先与顾客确认是否已付款。确定重新收款吗？`,
      confirmButtonText: '重新收款',
      cancelButtonText: '再等等'
    }
  if (payment.isHeld)
    return {
      title: '上次挂单没有收到结果',
      message: `${momentOf(payment)}没有收到结果，这一单可能已经挂起。请先在挂单列表中核对，确定没有挂起再继续，以免商品被重复出售。`,
      confirmButtonText: '没有挂起，继续',
      cancelButtonText: '先去核对'
    }
  return {
    title: '上次收银没有收到结果',
    message: `${momentOf(payment)}没有收到结果，这一单可能已经入账。请先在销售单中核对，确定没有入账再继续，以免重复收款。`,
    confirmButtonText: '没有入账，继续',
    cancelButtonText: '先去核对'
  }
}

/**
 * Every payment of a sale is kept from before it is sent until its end is known, over reloads too. It ends once, whoever
 * hears of it first, and nobody pays for a sale again while an earlier payment may have been booked.
 */
export function useSentPayments({
  header,
  customer,
  cart,
  backup,
  settlement,
  rfid,
  sold
}: {
  header: Header
  customer: Customer
  cart: Cart
  backup: Backup
  settlement: Settlement
  rfid: RfidReading
  /** What follows a sale that is paid; isOnShow as long as it is the one at the till. */
  sold: (payment: SentPayment, isOnShow: boolean) => void
}) {
  const ended = new WeakSet<SentPayment>()
  /** Another payment has paid for their sale. */
  const surplus = new WeakSet<SentPayment>()
  const isOnShow = (payment: SentPayment) => backup.openPayments().includes(payment)

  function finish(payment: SentPayment) {
    if (ended.has(payment)) return
    ended.add(payment)
    if (surplus.has(payment)) {
      showAlert(`单据${payment.ordersSn ?? ''}重复收到顾客付款￥${payment.amount}，请核对后退还。`)
      return
    }
    for (const other of backup.openPayments()) if (other !== payment) surplus.add(other)
    sold(payment, isOnShow(payment))
  }

  /** What has become of it, as far as the backend can tell. */
  async function endOf({ tradeSn, orderDetail, amount, isHeld }: SentPayment): Promise<TradeEnd | undefined> {
    if (tradeSn) return readTrade(await answerTo(queryTrade({ tradeSn })))
    const { ordersSn } = orderDetail
    const order = ordersSn && (await answerTo(getWholesaleOrder({ ordersSn })))?.order
    if (!order) return undefined
    // It is held once, whether or not the last time counted: this goes on with the same document.
    if (isHeld) header.setDocument(order)
    if (isHeld) return { kind: 'refused', message: '', mayStillBePaid: false }
    if (Number(order.state) === 2) {
      // Another payment may have paid the document, when it held other goods.
      const isOther = isGiven(order.finalAmount) && !money(order.finalAmount).eq(money(amount))
      return isOther ? { kind: 'refused', message: '', mayStillBePaid: false } : { kind: 'paid' }
    }
    // It isn't as this device knows it: the request arrived, only its answer didn't.
    header.setDocument(order)
  }

  return {
    isOnShow,
    finish,

    /** Fixes what is being paid, before anything is sent. */
    begin(payAmountList: PayAmountLine[], kind: Pick<SentPayment, 'isQuick' | 'isHeld'> = {}) {
      const payment: SentPayment = {
        time: Date.now(),
        amount: settlement.amounts.finalTotalAmount.value,
        payAmountList,
        cartList: cart.cartList.value,
        orderDetail: { ...header.orderDetail.value, ...settlement.salers.ofForm() },
        clientDetail: customer.clientDetail.value,
        soldTags: rfid.soldTags(),
        ...kind
      }
      backup.keepPayment(payment)
      return payment
    },

    /** False when the sale has been paid already, or may have been and the cashier wants to look first. */
    async mayPay() {
      const earlier = backup.openPayments()
      for (const payment of earlier) {
        const end = await whileBusy('请稍等...', () => endOf(payment))
        if (end?.kind === 'paid') {
          payment.ordersSn ??= payment.orderDetail.ordersSn
          finish(payment)
          showAlert(`上一次收款￥${payment.amount}已成功，无需重复收款。`)
          return false
        }
        if (end && !end.mayStillBePaid) backup.forgetPayment(payment)
        else if (!(await confirmed(questionAbout(payment)))) return false
        else if (!payment.tradeSn && !payment.orderDetail.ordersSn) backup.forgetPayment(payment)
      }
      // One of them may have been paid while another was asked about.
      return !earlier.some((payment) => ended.has(payment))
    }
  }
}
