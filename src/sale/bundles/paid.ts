import type { NewGoods } from '../newGoods'
import type { Payment } from '../payment/payment'
import type { Settled } from './settled'

/** With the payment: all that scans and held orders may need. */
export interface Paid extends Settled {
  payment: Payment
  newGoods: NewGoods
}
