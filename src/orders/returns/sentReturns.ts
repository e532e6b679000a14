import type { SoldTag } from '@/devices/rfid/reports'
import { sentStore } from '@/sale/payment/sentStore'

/** A return that was sent. Until it is answered it may have been booked, over reloads too. */
export interface SentReturn {
  /** The sale that goods come back from, or the draft that holds them. */
  source: string
  /** In ms. */
  time: number
  amount: string
  /** Money goes back, or comes in. */
  refundStatus: boolean
  /** Of a customer who confirms on the phone: the trade can be asked about. */
  tradeSn?: string
  ordersSn?: string
  soldTags?: SoldTag[]
}

export const sentReturns = sentStore<SentReturn>('sentReturns', ({ source }) => source)
