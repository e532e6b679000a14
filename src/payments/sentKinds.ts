import type { Question } from '@/core/base/messages'
import { money, moneyText } from '@/core/base/money'
import { dayjs } from '@/core/base/time'
import type { Receipt, Sent } from './sentNotes'
import type { TradeEnd } from './trade'
import type { AskTrade } from './tradeQuestions'

/** As its texts name it: 没有收到充值结果，这笔充值可能已经入账。请先在会员的“充值消费”中核对，再决定是否重新充值。 */
export interface Words {
  /** 收银, 充值 */
  act: string
  /** 这一单, 这笔充值 */
  it: string
  /** 入账, 生成 */
  end: string
  /** Where somebody looks for it. */
  place: string
  /** What another record about the same is told first. */
  same: string
}

/** Where sales, returns, recharges and stock documents differ. */
export interface SentKind<Note extends Sent> {
  words(note: Note): Words
  /** 收银, 退款, 充值: what the cashier looks for among the documents. */
  nameOf(note: Note): string
  /** The customer gets money; otherwise they pay. */
  isPaidOut?(note: Note): boolean
  askTrade?: AskTrade
  /** Without a trade, as far as the backend can tell; nothing when it can't. */
  endOf?(note: Note): Promise<TradeEnd | undefined>
  /** How long a customer may still confirm on the phone, in ms. */
  patience?: number
  /** No answer came: what it may have changed on other screens. */
  unanswered?(note: Note): void
  /** What follows from the note, whatever is at the till by now. isAsked: a question tells of it. */
  paid?(note: Note, isAsked: boolean): void
}

const kinds = new Map<string, SentKind<Sent>>()
export const addKind = <Note extends Sent>(kind: string, behaviour: SentKind<Note>) =>
  void kinds.set(kind, behaviour as unknown as SentKind<Sent>)
export const isKnown = ({ kind }: Sent) => kinds.has(kind)
export const kindOf = ({ kind }: Sent) => kinds.get(kind)!

/** What the customer sees on the phone, where others pay the rest. */
const partOf = ({ isByPhone, phoneAmount, amount }: Sent) =>
  isByPhone && phoneAmount && !money(phoneAmount).eq(money(amount)) ? moneyText(phoneAmount) : ''
/** Day, time, name and amount, for whoever has to find it among the documents. */
export function momentOf(note: Sent) {
  const { time, amount } = note
  const part = partOf(note) && `（其中扫码￥${partOf(note)}）`
  return `${dayjs(time).format('M月D日 HH:mm')} ${kindOf(note).nameOf(note)}${amount && `￥${amount}`}${part}`
}
export const receiptOf = (note: Sent): Receipt => ({ moment: momentOf(note), ordersSn: note.ordersSn })
export const named = ({ moment, ordersSn }: Receipt) => (ordersSn ? `${moment}（单据${ordersSn}）` : moment)

/** Nobody knows what has become of it. What the backend said instead stands first. */
export function lostText(note: Sent) {
  const { act, it, end, place } = kindOf(note).words(note)
  const text = note.isByPhone
    ? `没有收到${act}结果，付款码可能已经发送。请让顾客查看手机：如果已经付款，请在${place}中核对；确定没有付款，再重新${act}。`
    : `没有收到${act}结果，${it}可能已经${end}。请先在${place}中核对，再决定是否重新${act}。`
  return note.words ? `${note.words}\n${text}` : text
}

/** The question where the same sale, return or recharge is sent again. */
export function ownQuestion(note: Sent): Question {
  const { act, it, end, place } = kindOf(note).words(note)
  const words = note.words ? `（${note.words}）` : ''
  if (note.tradeSn)
    return {
      title: '顾客可能仍在付款',
      message: `${momentOf(note)}尚未得到结果，请先与顾客确认是否已付款。确定重新${act}吗？`,
      confirmButtonText: `重新${act}`,
      cancelButtonText: '再等等'
    }
  if (note.isByPhone)
    return {
      title: '顾客可能已经付款',
      message: `${momentOf(note)}已发送付款码，但没有收到结果${words}。请让顾客查看手机，并在${place}中核对，确定没有付款再继续，以免重复收款。`,
      confirmButtonText: '没有付款，继续',
      cancelButtonText: '先去核对'
    }
  return {
    title: `上次${act}没有收到结果`,
    message: `${momentOf(note)}没有收到结果${words}，${it}可能已经${end}。请先在${place}中核对，确定没有${end}再继续，以免重复。`,
    confirmButtonText: `没有${end}，继续`,
    cancelButtonText: '先去核对'
  }
}

/** Another record about the same is sent: these may be its customer's own. */
export function otherQuestion(earlier: Sent[], isBooked: (note: Sent) => boolean): Question {
  const { it, place, same } = kindOf(earlier[0]!).words(earlier[0]!)
  const standing = (note: Sent) => {
    const { end } = kindOf(note).words(note)
    if (isBooked(note)) return `${named(receiptOf(note))}已经${end}`
    return `${momentOf(note)}没有得到结果，${note.isByPhone ? '顾客可能已经付款或仍在付款' : `可能已经${end}`}`
  }
  return {
    title: same,
    message: `${earlier.map(standing).join('；')}。如果就是${it}，请先在${place}中核对，以免重复；如果不是，请继续。`,
    confirmButtonText: `继续${it}`,
    cancelButtonText: '先去核对'
  }
}

/** What is done about money that has moved twice. */
const setRight = (note: Sent) =>
  `向顾客${kindOf(note).isPaidOut?.(note) ? '收回' : '退还'}￥${partOf(note) || note.amount}`

/** Money that came twice for one thing. */
export function surplusText(note: Sent, first: Receipt) {
  const second = receiptOf(note)
  const isOther = second.ordersSn && second.ordersSn !== first.ordersSn
  return (
    `同一笔款项重复收到：${named(first)}、${named(second)}。请核对后${setRight(note)}` +
    (isOther ? `，并撤销单据${second.ordersSn}。` : '。')
  )
}

/** Paid for, while nobody will hear what became of another attempt: its money may be there as well. */
export const perhapsTwiceText = (open: Sent, receipt: Receipt) =>
  `同一笔款项可能重复收到：${named(receipt)}已入账，${momentOf(open)}没有收到结果。` +
  `${open.isByPhone ? '请让顾客查看手机，如果手机也已付款' : '请核对，如两笔都已入账'}，请${setRight(open)}。`

/** The document was found paid before this payment was: by it, or by the other, whose answer never came. */
export const perhapsByBothText = (note: Sent, first: Receipt) =>
  `同一笔款项可能重复收到：${named(receiptOf(note))}已入账，${first.moment}没有收到结果。` +
  `请核对，如两笔都已入账，请${setRight(note)}。`
