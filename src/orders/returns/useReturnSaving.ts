import { ref, shallowRef } from 'vue'
import {
  barpayRejectWholesaleOrders,
  confirmRejectOrders,
  type OrderHeader,
  type ReturnSaveRequest
} from '@/api/documents'
import type { ServerReply } from '@/core/base/backend/reply'
import { setErrorAliLog } from '@/core/base/log'
import { isMasked, showFail, showText, whileBusy } from '@/core/base/messages'
import { money, moneyText } from '@/core/base/money'
import { methodTraits } from '@/core/trade/paymentKinds'
import { balanceLine } from '@/core/trade/refundLines'
import type { RefundAccountLine } from '@/core/trade/returnPayments'
import { companySetting } from '@/core/store/companySettings'
import type { SoldTag } from '@/devices/rfid/reports'
import { usePhonePayment } from '@/payments/phonePayment'
import { useBalancePassword } from '@/payments/balancePassword'
import type { SentLine } from './sentLine'
import { openReturnEditor, sentReturns } from './sentReturns'
import type { ReturnDocument } from './useReturnDocument'

/** What the two editors tell apart: a return against a sale, and one of its own. */
export interface ReturnEditor {
  /** Which return is in the editor: what was sent before for the same one is known by it. */
  recordId(): string
  /** What it concerns: the sale, or the goods. Others that were sent for it are asked about. */
  about(): string[]
  lines(): SentLine[]
  /** Goods, stock and whatever else has to be right before money is talked about. */
  mayBeSaved(): Promise<boolean>
  /** Nothing when it can't be built, which is said. */
  request(more: { authCode?: string; document?: OrderHeader }): ReturnSaveRequest | undefined
  /** After an answer got lost. False when less can come back now, which is said. */
  loadWhatIsLeft?(): Promise<boolean>
  /** The backend doesn't take it. It may have named goods, or know that fewer can come back. True when that is told. */
  refused(reply: ServerReply): boolean | Promise<boolean>
  /** Pieces that come back by their tags. */
  soldTags?(): SoldTag[]
  /** The return may be booked, for all that is known: the list of returns has to show it, if it is. */
  unanswered(): void
  /** The return is booked, and leaves the editor. */
  saved(ordersSn: string, soldTags: SoldTag[]): void
  /** The same, but lines were changed since: the rest stays, as another return. */
  takeOut(lines: SentLine[]): void
}

const isEmpty = ({ amount }: RefundAccountLine) => money(amount).isZero()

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

  openReturnEditor({
    isOnShow: (recordId) => recordId === editor.recordId(),
    lines: editor.lines,
    booked({ ordersSn = '', soldTags = [], lines }, isWhole) {
      phone.close()
      document.value = undefined
      if (isWhole) return editor.saved(ordersSn, soldTags)
      editor.takeOut(lines)
      editor.unanswered()
    }
  })

  /** What is sent, as it stands now. */
  function present() {
    const { trueAmount, refundStatus } = summary.value
    return {
      recordId: editor.recordId(),
      about: editor.about(),
      amount: money(trueAmount).abs().toFixed(2),
      refundStatus,
      lines: editor.lines(),
      credited: orderDetail.value,
      soldTags: editor.soldTags?.()
    }
  }

  /** False when this return has been booked already, or may have been and the cashier wants to look first. */
  async function mayBeSent() {
    const matter = { recordId: editor.recordId(), about: editor.about(), look: editor.loadWhatIsLeft }
    const may = await sentReturns.mayBeSent(matter)
    if (!may) editor.unanswered()
    return may
  }

  /** The balance covers what it is to pay, and its member agrees. */
  async function mayUseBalance() {
    const { refundStatus, trueAmount } = summary.value
    // Where nothing is due, no other line pays either.
    const isEven = money(trueAmount).isZero()
    const line = balanceLine(refundParams.value.refundAccountList.filter((one) => isEven || !isEmpty(one)))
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
    const sent = await whileBusy('正在提交...', () =>
      sentReturns.send(
        present(),
        () => confirmRejectOrders(fields),
        ({ statusCode, object }) =>
          statusCode === 1
            ? { end: 'booked', known: { ordersSn: Array.isArray(object) ? '' : object?.ordersSn } }
            : { end: 'refused' }
      )
    )
    if (sent.end === 'unknown') editor.unanswered()
    if (sent.end !== 'refused') return
    const isTold = await whileBusy('请稍等...', async () => editor.refused(sent.reply))
    if (!isTold) showFail(sent.reply.content || '订单提交失败')
  }

  async function payByPhone(fields: ReturnSaveRequest) {
    const own = editor.recordId()
    const isStill = () => own === editor.recordId()
    await sentReturns.payByPhone(
      phone,
      { ...present(), phoneAmount: moneyText(money(scanPayLines.value[0]?.amount).abs()) },
      () => barpayRejectWholesaleOrders(fields),
      ({ statusCode, object }) => {
        const { order, ordersSn = order?.ordersSn, trade } = object ?? {}
        const known = { ordersSn, tradeSn: trade?.tradeSn }
        if (order && isStill()) document.value = order
        if (statusCode === 1) return { end: 'booked', known }
        return { end: statusCode === 10003 ? 'waiting' : 'refused', known }
      },
      async (reply) => {
        // With other goods it is another amount, which the customer hasn't agreed to yet.
        if (isStill() && (await editor.refused(reply))) phone.close()
        return { message: reply.content }
      }
    )
    // What may be booked is looked for in the list.
    if (sentReturns.of(own).length) editor.unanswered()
  }

  /** The popup of the payment has a code. */
  async function scanPayCodeHandler(authCode: string) {
    if (committing.value || phone.paying.value) return
    committing.value = true
    try {
      if (!(await mayBeSent())) return phone.close()
      const fields = editor.request({ authCode, document: document.value })
      if (!fields) return phone.close()
      await payByPhone(fields)
    } finally {
      committing.value = false
    }
  }

  /** 确认 in the settlement popup, which has handed its result over. */
  async function confirm() {
    if (committing.value || phone.scanPayPopupVisible.value) return
    committing.value = true
    const own = editor.recordId()
    const isStill = () => own === editor.recordId()
    try {
      if (!(await mayBeSent()) || !(await editor.mayBeSaved()) || !(await mayUseBalance()) || !isStill()) return
      const { refundStatus, trueAmount } = summary.value
      const lines = refundParams.value.refundAccountList
      const online = lines.find(({ type }) => methodTraits(type).isByPhone)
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
    /** 正在提交… stands; what a phone still has to pay can be left. */
    isBeingSent: () => committing.value && isMasked() && !phone.paying.value,
    phone,
    scanPayLines,
    password,
    confirm,
    scanPayCodeHandler,
    /** The editor shows another return, or none. */
    reset() {
      document.value = undefined
      phone.close()
    }
  }
}
export type ReturnSaving = ReturnType<typeof useReturnSaving>
