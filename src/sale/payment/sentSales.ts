import { isEqual } from 'es-toolkit'
import { onScopeDispose } from 'vue'
import { getWholesaleOrder, type OrderHeader } from '@/api/documents'
import { queryTrade } from '@/api/register'
import { answerTo } from '@/core/base/backend/answer'
import { ORDER_STATE } from '@/core/base/constants'
import { confirmed, showAlert } from '@/core/base/messages'
import { isGiven, money } from '@/core/base/money'
import { skuKey } from '@/core/trade/cart'
import type { CartLine } from '@/core/trade/types'
import { momentOf } from '@/payments/sentKinds'
import { sentList } from '@/payments/sentList'
import { askAboutTags } from '@/payments/sentTags'
import type { TradeEnd } from '@/payments/trade'
import { noteBalancesChanged } from '@/widgets/members/refreshBalance'
import { unsoldSales } from '../unsoldSales'
import { followDocument } from './followDocument'
import type { SentPayment } from './sentPayment'

const { SOLD, TO_SHIP, PARTLY_SHIPPED } = ORDER_STATE
const BOOKED: unknown[] = [SOLD, TO_SHIP, PARTLY_SHIPPED]
const notBooked: TradeEnd = { kind: 'refused', message: '', mayStillBePaid: false }

export const goodsIn = (cart: CartLine[]) =>
  cart.flatMap(({ isCodeLess, skuList }) =>
    skuList.map((sku) => (isCodeLess ? `codeless-${money(sku.price).toFixed(2)}` : skuKey(sku)))
  )

/** By the document that it went on with: the request may have arrived, and only its answer got lost. */
async function endOfDocument(payment: SentPayment): Promise<TradeEnd | undefined> {
  const { orderDetail, amount, isHeld } = payment
  const { ordersSn } = orderDetail
  const order = ordersSn && (await answerTo(getWholesaleOrder({ ordersSn })))?.order
  if (!order) return undefined
  if (BOOKED.includes(order.state)) {
    // Sold elsewhere since: nobody goes on with it.
    if (isHeld) return undefined
    // Another payment may have paid the document, when it held other goods.
    const isOther = isGiven(order.finalAmount) && !money(order.finalAmount).eq(money(amount))
    return isOther ? notBooked : { kind: 'paid' }
  }
  // The document may not be as this device knows it: the request has arrived, only its answer hasn't.
  const register = registerFor(payment)
  if (register?.isAtTill(payment.recordId)) register.found(order)
  else unsoldSales.found(payment, order)
  // An order is held once, whether or not the last time counted: this goes on with the same document.
  return isHeld ? notBooked : undefined
}

/** The register that is open in this window. */
interface Register {
  isAtTill(saleId: string): boolean
  /** A paid sale leaves the register's cart. */
  paid(payment: SentPayment): void
  /** The document of the sale at the till, as it stands on the backend. */
  found(order: OrderHeader): void
}
const registers = new Set<Register>()
export function openRegister(own: Register) {
  registers.add(own)
  onScopeDispose(() => void registers.delete(own))
}
/** The one with this sale at the till, else any. */
const registerFor = ({ recordId }: SentPayment) =>
  [...registers].find(({ isAtTill }) => isAtTill(recordId)) ?? [...registers].at(-1)

const wordsOf = ({ isHeld, isByPhone }: SentPayment) =>
  isHeld
    ? { act: '挂单', it: '这一单', end: '挂起', place: '挂单列表', same: '相同商品可能已经挂单' }
    : {
        act: isByPhone ? '收款' : '收银',
        it: '这一单',
        end: '入账',
        place: '销售单',
        same: '相同商品可能已经收款'
      }

/** Payments that were sent for sales. */
export const sentSales = sentList<SentPayment>('sale', {
  words: wordsOf,
  nameOf: ({ isHeld, isByPhone }) => (isHeld ? '挂单' : isByPhone ? '扫码收款' : '收银'),
  askTrade: (tradeSn, extra) => answerTo(queryTrade({ tradeSn }, extra)),
  endOf: endOfDocument,
  unanswered: noteBalancesChanged,
  paid(payment) {
    followDocument(payment)
    const register = registerFor(payment)
    if (!register?.isAtTill(payment.recordId)) unsoldSales.takeOutSold(payment)
    if (register) return register.paid(payment)
    showAlert(`${momentOf(payment)}已成功，单据${payment.ordersSn ?? ''}。如需小票，请在销售单中打印。`)
  }
})

/** Whoever puts a sale away is told what may have been booked of it. It may be paid for, and gone, while they read. */
export async function mayPutAway(saleId: string, confirmButtonText: string) {
  const stillOpen = () => sentSales.of(saleId).filter(({ isAgreed, paidBy }) => !isAgreed && !paidBy)
  const open = stillOpen()
  if (!open.length) return true
  const agrees = await confirmed({
    title: '这一单可能已经入账',
    message: `${open.map(momentOf).join('、')}没有得到结果。请先在销售单或挂单列表中核对，${confirmButtonText}后不再提醒。`,
    confirmButtonText,
    cancelButtonText: '先去核对',
    closeOnPopstate: false,
    holds: () => stillOpen().length > 0
  })
  if (!stillOpen().length) return true
  if (!agrees) return false
  open.forEach(sentSales.agree)
  void askAboutTags(
    'sale',
    open.map((payment) => ({ ...payment, isAgreed: true }))
  )
  return true
}

/** So long a customer may confirm on the phone, or a bag lie on the reader, in ms. */
const [PHONE, BAG] = [5 * 60_000, 3600_000]

/**
 * Sales of pieces with tags that have left the till, and may have been booked: nobody knows yet. Of older ones only those
 * whose pieces are waiting.
 */
export const openTagSales = (isAtTill: Register['isAtTill'], waiting: string[] = []) =>
  sentSales
    .all()
    .filter(
      ({ recordId, soldTags, areTagsFree, isHeld, paidBy, tradeSn, time }) =>
        soldTags?.length &&
        !areTagsFree &&
        !isHeld &&
        !paidBy &&
        !isAtTill(recordId) &&
        (Date.now() - time < (tradeSn ? PHONE : BAG) || soldTags.some(({ unicode }) => waiting.includes(unicode)))
    )

/** Which sale a document was made for, as long as something that was sent for it is open. */
export const saleIdOf = (ordersSn: string) => sentSales.all().find((payment) => payment.ordersSn === ordersSn)?.recordId

/** Whoever asks whether these goods were held has them on the screen again. */
export function forgetHeld(cart: CartLine[]) {
  const goods = goodsIn(cart).sort()
  for (const sent of sentSales.all()) if (sent.isHeld && isEqual([...sent.about].sort(), goods)) sentSales.forget(sent)
}
