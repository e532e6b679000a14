import { ref, shallowRef } from 'vue'
import {
  barpayRejectWholesaleOrders,
  confirmRejectOrders,
  type OrderHeader,
  type ReturnSaveRequest
} from '@/api/documents'
import { queryTrade } from '@/api/register'
import { answerTo } from '@/core/base/answer'
import { SETTLEMENT_METHOD } from '@/core/base/constants'
import { setErrorAliLog } from '@/core/base/log'
import { confirmed, showAlert, showText, whileBusy } from '@/core/base/messages'
import { money } from '@/core/base/money'
import type { ServerReply } from '@/core/base/reply'
import { dayjs } from '@/core/base/time'
import type { RefundAccountLine } from '@/core/trade/returnPayments'
import { companySetting } from '@/core/store/companySettings'
import type { SoldTag } from '@/devices/rfid/reports'
import { type DocumentSaler, saveLastSaler } from '@/sale/defaultSaler'
import { type PhoneReply, usePhonePayment } from '@/sale/payment/phonePayment'
import { readTrade } from '@/sale/payment/trade'
import { useBalancePassword } from '@/sale/settlement/balancePassword'
import { type SentReturn, sentReturns } from './sentReturns'
import type { ReturnDocument } from './useReturnDocument'

const { ONLINE_PAY, BALANCE } = SETTLEMENT_METHOD
const REPLY_LOST = '没有收到保存结果，这张退换货单可能已经入账。请先在退换货单中核对，再决定是否重新提交。'
const PHONE_REFUSED = '顾客付款失败，请重新扫描顾客的付款码。'

/** What the two editors tell apart: a return against a sale, and one of its own. */
export interface ReturnEditor {
  /** What is known of returns that were sent before is asked by this: the sale, or the draft. */
  source(): string
  /** Goods, stock and whatever else has to be right before money is talked about. */
  mayBeSaved(): Promise<boolean>
  /** Nothing when it can't be built, which is said. */
  request(more: { authCode?: string; document?: OrderHeader }): ReturnSaveRequest | undefined
  /** After an answer got lost. False when less can come back now, which is said. */
  loadWhatIsLeft?(): Promise<boolean>
  /** The backend doesn't take it. */
  refused(reply: ServerReply): void
  /** Pieces that come back by their tags. */
  soldTags?(): SoldTag[]
  /** It may be booked, for all that is known: the list of returns has to show it, if it is. */
  unanswered(): void
  /** It is booked. isOnShow: it is still the one in the editor. */
  saved(ordersSn: string, isOnShow: boolean, soldTags: SoldTag[]): void
}

/** A return on its way, as it stood when it was sent. */
interface Booking {
  sent: SentReturn
  /** The opening of the editor that it belongs to. */
  own: object
  credited?: Partial<DocumentSaler>
}

const isEmpty = ({ amount }: RefundAccountLine) => money(amount).isZero()

const questionAbout = ({ time, amount, refundStatus, tradeSn }: SentReturn) => {
  const what = `${dayjs(time).format('HH:mm')} ${refundStatus ? '退款' : '收款'}￥${amount}`
  return tradeSn
    ? {
        title: '顾客可能仍在付款',
        message: `${what}尚未得到结果，请先与顾客确认是否已付款。确定重新提交吗？`,
        confirmButtonText: '重新提交',
        cancelButtonText: '再等等'
      }
    : {
        title: '上次提交没有收到结果',
        message: `${what}的退换货单没有收到结果，可能已经入账。请先在退换货单中核对，确定没有入账再继续，以免重复退换。`,
        confirmButtonText: '没有入账，继续',
        cancelButtonText: '先去核对'
      }
}

/**
 * From 确认 in the settlement popup to a booked return: a payment like that of a sale, whichever way the money goes. A
 * return is booked once, and ends once.
 */
export function useReturnSaving(
  { summary, refundParams, orderDetail, clientId, payableBalance }: ReturnDocument,
  editor: ReturnEditor
) {
  const phone = usePhonePayment()
  const password = useBalancePassword()
  const committing = ref(false)
  /** What the popup of a payment by phone shows. */
  const scanPayLines = shallowRef<RefundAccountLine[]>([])
  /** The document that an earlier payment code has made: the next completes it, instead of making a second. */
  const document = shallowRef<OrderHeader>()
  /** The return that is in the editor now. */
  let opening = {}
  const ended = new Set<string>()

  function begin(): Booking {
    const { trueAmount, refundStatus } = summary.value
    const amount = money(trueAmount).abs().toFixed(2)
    const sent = { source: editor.source(), time: Date.now(), amount, refundStatus, soldTags: editor.soldTags?.() }
    sentReturns.note(sent)
    return { sent, own: opening, credited: orderDetail.value }
  }

  function finish({ sent, own, credited }: Booking) {
    const key = `${sent.source}-${sent.time}`
    if (ended.has(key)) return
    ended.add(key)
    sentReturns.forget(sent)
    const isOnShow = own === opening
    if (isOnShow) phone.close()
    const { saler, salerInfo } = credited ?? {}
    if (saler) void saveLastSaler('return', { saler, salerInfo }).catch(() => {})
    editor.saved(sent.ordersSn ?? '', isOnShow, sent.soldTags ?? [])
  }

  /** False when this return has been booked already, or may have been and the cashier wants to look first. */
  async function mayBeSent() {
    for (const sent of sentReturns.of(editor.source())) {
      const { tradeSn } = sent
      const end = tradeSn ? readTrade(await whileBusy('请稍等...', () => answerTo(queryTrade({ tradeSn })))) : undefined
      if (end?.kind === 'paid') {
        finish({ sent, own: opening })
        showAlert(`上一次收款￥${sent.amount}已成功，无需重复收款。`)
        return false
      }
      if (end && !end.mayStillBePaid) {
        sentReturns.forget(sent)
        continue
      }
      if (editor.loadWhatIsLeft && !(await editor.loadWhatIsLeft())) return false
      if (!(await confirmed(questionAbout(sent)))) {
        editor.unanswered()
        return false
      }
      if (!tradeSn) sentReturns.forget(sent)
    }
    return true
  }

  /** The balance covers what it is to pay, and its member agrees. */
  async function mayUseBalance() {
    const { refundStatus, trueAmount } = summary.value
    // Where nothing is due, no other line pays either.
    const isEven = money(trueAmount).isZero()
    const line = refundParams.value.refundAccountList.find((one) => one.type === BALANCE && (isEven || !isEmpty(one)))
    if (!line || refundStatus) return true
    const amount = money(line.amount).abs()
    if (amount.gt(money(await payableBalance()))) {
      showText(companySetting('clientBalanceUseRestrict') ? '客户余额不足支付本单。' : '当前会员余额不足，请充值')
      return false
    }
    if (!companySetting('clientBalancePayVerify')) return true
    const id = clientId()
    if (!id) {
      showText('客户信息缺失，无法验证')
      return false
    }
    // The cashier and the member take their time: nothing is being saved meanwhile.
    committing.value = false
    const mayGoOn = await password.verifyBalance(id, amount.toFixed(2))
    committing.value = true
    return mayGoOn
  }

  async function save() {
    const fields = editor.request({})
    if (!fields) return
    const booking = begin()
    const { sent } = booking
    const reply = await whileBusy('正在提交...', () => answerTo(confirmRejectOrders(fields)))
    if (!reply) {
      editor.unanswered()
      return showAlert(REPLY_LOST)
    }
    if (Number(reply.statusCode) !== 1) {
      sentReturns.forget(sent)
      return editor.refused(reply)
    }
    sent.ordersSn = Array.isArray(reply.object) ? '' : reply.object?.ordersSn
    finish(booking)
  }

  async function sendWithCode({ sent, own }: Booking, fields: ReturnSaveRequest): Promise<PhoneReply> {
    const reply = await answerTo(barpayRejectWholesaleOrders(fields))
    if (!reply) {
      editor.unanswered()
      return { kind: 'unknown', message: REPLY_LOST }
    }
    const { order, ordersSn, trade } = reply.object ?? {}
    sent.ordersSn = ordersSn ?? order?.ordersSn
    if (order && own === opening) document.value = order
    if (Number(reply.statusCode) === 1) return { kind: 'paid' }
    if (Number(reply.statusCode) === 10003) {
      sent.tradeSn = trade?.tradeSn
      sentReturns.note(sent)
      return sent.tradeSn ? { kind: 'waiting', tradeSn: sent.tradeSn } : { kind: 'unknown', message: REPLY_LOST }
    }
    sentReturns.forget(sent)
    return { kind: 'refused', message: reply.content || PHONE_REFUSED }
  }

  /** The popup of the payment has a code. */
  async function scanPayCodeHandler(authCode: string) {
    if (committing.value || phone.paying.value) return
    committing.value = true
    try {
      if (!(await mayBeSent())) return phone.close()
      const fields = editor.request({ authCode, document: document.value })
      if (!fields) return phone.close()
      const booking = begin()
      await phone.pay({
        send: () => sendWithCode(booking, fields),
        ask: (tradeSn) => answerTo(queryTrade({ tradeSn })),
        paid: () => finish(booking),
        givenUp: () => sentReturns.forget(booking.sent)
      })
    } finally {
      committing.value = false
    }
  }

  /** 确认 in the settlement popup, which has handed its result over. */
  async function confirm() {
    if (committing.value || phone.scanPayPopupVisible.value) return
    committing.value = true
    const own = opening
    const isStill = () => own === opening
    try {
      if (!(await mayBeSent()) || !(await editor.mayBeSaved()) || !(await mayUseBalance()) || !isStill()) return
      const { refundStatus, trueAmount } = summary.value
      const lines = refundParams.value.refundAccountList
      const online = lines.find(({ type }) => type === ONLINE_PAY)
      const isEven = money(trueAmount).isZero()
      if (refundStatus || !online || (isEmpty(online) && !isEven)) return await save()
      if (isEven) return showText(`使用${online.name}时金额须大于零`)
      scanPayLines.value = [online, ...lines.filter((line) => line !== online)]
      phone.open()
    } catch (error) {
      // What a request had to say has been said.
      setErrorAliLog('returnConfirmError', { error: (error as Error | undefined)?.message })
    } finally {
      committing.value = false
    }
  }

  return {
    committing,
    phone,
    scanPayLines,
    password,
    confirm,
    scanPayCodeHandler,
    /** The editor shows another return, or none. */
    reset() {
      opening = {}
      document.value = undefined
      phone.close()
    }
  }
}
export type ReturnSaving = ReturnType<typeof useReturnSaving>
