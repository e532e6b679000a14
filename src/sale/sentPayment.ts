import type { Member } from '@/api/members'
import { confirmed } from '@/core/base/messages'
import { dayjs } from '@/core/base/time'
import type { PayAmountLine } from '@/core/trade/payments'
import type { CartLine } from '@/core/trade/types'
import type { SoldTag } from '@/devices/rfid/reports'
import type { OrderDetail } from './orderDetail'

/**
 * A payment that was sent, with what it pays for as it stood then. Until its end is known it may have been booked. An
 * order that was sent to be held is kept in the same way.
 */
export interface SentPayment {
  /** In ms. */
  time: number
  amount: string
  payAmountList: PayAmountLine[]
  /** Of a payment code scanned at the register. */
  isQuick?: boolean
  /** Nothing was paid: the order was to wait. */
  isHeld?: boolean
  cartList: CartLine[]
  orderDetail: OrderDetail
  clientDetail: Partial<Member>
  /** Of a customer who confirms on the phone: the trade can be asked about. */
  tradeSn?: string
  ordersSn?: string
  /** Pieces that were read by their tags. */
  soldTags?: SoldTag[]
}

/** When and how much, for whoever has to find it among the documents; an unsold sale may be of another day. */
export function momentOf({ time, amount, tradeSn, isHeld }: SentPayment) {
  const isToday = dayjs(time).isSame(dayjs(), 'day')
  const what = isHeld ? '挂单' : tradeSn ? '扫码收款' : '收银'
  return `${dayjs(time).format(isToday ? 'HH:mm' : 'M月D日 HH:mm')} ${what}￥${amount}`
}

/** Whoever puts a sale away gives up what the till knows of its payments: not without having been told. */
export async function mayForget(payments: SentPayment[], confirmButtonText: string) {
  if (!payments.length) return true
  return confirmed({
    title: '这一单可能已经入账',
    message: `${payments.map(momentOf).join('、')}没有得到结果。请先在销售单或挂单列表中核对，${confirmButtonText}后不再提醒。`,
    confirmButtonText,
    cancelButtonText: '先去核对',
    closeOnPopstate: false
  })
}
