import type { Member } from '@/api/members'
import type { PayAmountLine } from '@/core/trade/payments'
import type { CartLine } from '@/core/trade/types'
import type { SentTags } from '@/payments/sentTags'
import type { OrderDetail } from '../header'

/** A payment of the sale as it stood when it was sent; an order that was sent to be held is noted in the same way. */
export interface SentPayment extends SentTags {
  payAmountList: PayAmountLine[]
  /** Of a payment code scanned at the register. */
  isQuick?: boolean
  /** The sale's document was held since, at this sum. */
  heldAmount?: string
  cartList: CartLine[]
  orderDetail: OrderDetail
  clientDetail: Partial<Member>
  /** The platform's orders of the vouchers that paid with it. */
  vouchers?: string[]
}
