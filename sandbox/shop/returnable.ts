import { refuse } from '../refusal.ts'
import { sum } from './papers.ts'
import type { Cents, Payment, Sale, SaleLine, Shop } from './types.ts'

/* What of a sale can still come back: pieces, their money, and how much of that by phone. */

/** The returns of the sale that count; what an undone one sent back by phone stays sent. */
const returnsOf = ({ documents }: Shop, saleSn: string, withUndone = false) =>
  documents.filter(
    (one): one is Sale =>
      one.kind === 'return' && one.saleSn === saleSn && (one.state === 2 || (withUndone && one.state === 9))
  )

/** So much is given back for all that is left of a line. */
export function moneyLeft(shop: Shop, { sn }: Sale, { id, paid }: SaleLine): Cents {
  const back = returnsOf(shop, sn).flatMap(({ lines }) => lines.filter(({ saleLineId }) => saleLineId === id))
  return paid - sum(back, (line) => line.paid)
}

/** What a single piece gives back. */
export const paidForPiece = ({ paid, quantity }: SaleLine): Cents => Math.floor(paid / quantity)

export function phonePayments(shop: Shop, sale: Sale) {
  const isByPhone = ({ accountId }: Payment) =>
    shop.accounts.find(({ id }) => id === accountId)?.settlementMethod === 'onlinePay'
  const total = (payments: Payment[]) => sum(payments.filter(isByPhone), ({ amount }) => amount)
  const received = total(sale.payments)
  const sentBack = -total(
    returnsOf(shop, sale.sn, true).flatMap(({ payments }) => payments.filter(({ amount }) => amount < 0))
  )
  return { received, sentBack }
}

/** Nothing goes back twice, nor more than was paid. */
export function checkReturnable(shop: Shop, document: Sale, sale: Sale) {
  for (const line of document.lines.filter(({ back }) => back)) {
    const sold = sale.lines.find(({ id }) => id === line.saleLineId) ?? refuse('退货商品不在原销售单中')
    if (line.quantity > sold.quantity - sold.returned) refuse('退货数量不能大于可退数量')
    if (line.paid > moneyLeft(shop, sale, sold)) refuse('退货金额不能大于可退金额')
  }
  const { received, sentBack } = phonePayments(shop, sale)
  const byPhone = -phonePayments(shop, { ...document, payments: document.payments.filter(({ amount }) => amount < 0) })
    .received
  if (byPhone > received - sentBack) refuse('扫码退款金额不能大于可退金额')
}
