import { watch } from 'vue'
import { type PayAmountLine, phoneLine } from '@/core/trade/payments'
import { askAboutTags } from '@/payments/sentTags'
import type { Settled } from '../bundles/settled'
import type { SentPayment } from './sentPayment'
import { goodsIn, openRegister, sentSales } from './sentSales'

/** What was sent for the sale at the till. */
export function useSentPayments({
  identity,
  header,
  customer,
  cart,
  vouchers,
  settlement,
  rfid,
  sold
}: Settled & {
  /** What follows a sale that is paid, whether or not it's still the one at the till. */
  sold: (payment: SentPayment) => void
}) {
  openRegister({
    isAtTill: identity.isAtTill,
    paid: sold,
    found: header.setDocument
  })

  // What is scanned next isn't what was sent.
  watch(
    cart.isEmpty,
    (isEmpty) => {
      if (!isEmpty || !sentSales.wasSent(identity.saleId.value)) return
      void askAboutTags('sale', sentSales.of(identity.saleId.value))
      identity.renew()
      header.setDocument()
    },
    { flush: 'sync' }
  )

  return {
    /** What is being paid, as it stands now. */
    present: (payAmountList: PayAmountLine[], kind: Pick<SentPayment, 'isQuick' | 'isHeld'> = {}) => ({
      recordId: identity.saleId.value,
      about: goodsIn(cart.cartList.value),
      amount: settlement.amounts.finalTotalAmount.value,
      phoneAmount: phoneLine(payAmountList)?.amount,
      ordersSn: header.orderDetail.value.ordersSn,
      payAmountList,
      cartList: cart.cartList.value,
      orderDetail: { ...header.orderDetail.value, ...settlement.salers.ofForm() },
      clientDetail: customer.clientDetail.value,
      soldTags: rfid.soldTags(),
      vouchers: [...vouchers.couponMap.value.keys()],
      ...kind
    }),

    /** False when the sale has been paid already, or may have been and the cashier wants to look first. */
    mayPay: () =>
      sentSales.mayBeSent({
        recordId: identity.saleId.value,
        about: goodsIn(cart.cartList.value),
        holds: identity.stillThis()
      })
  }
}
export type SentPayments = ReturnType<typeof useSentPayments>
