import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { on } from '@/core/base/events'
import { isAsking, showAlert, showAlertWhile, showTextForNow, whileBusy } from '@/core/base/messages'
import { type TradeEnd, WAIT, watchTrade } from './trade'
import type { AskTrade } from './tradeQuestions'

/** The customer's code was scanned, but none of the chosen accounts takes it. Said once, however often it is scanned. */
export const tellNotByPhone = () =>
  isAsking() || showAlert('扫描的是付款码，但是选中的收款方式不是扫码支付，请检查并选择正确的收款方式。')

/** Why a code brings no money; isTold: the cashier has heard it already. */
export interface Refusal {
  message?: string
  isTold?: true
}
/** What sending the customer's code has brought. */
export type PhoneReply =
  | { kind: 'paid' }
  /** The customer has to confirm on the phone. */
  | { kind: 'waiting'; tradeSn: string }
  | ({ kind: 'refused'; message: string } & Refusal)
  /** No answer: it may have been paid. */
  | { kind: 'unknown'; message: string }

/** One thing that is paid by phone, fixed when the payment begins. */
export interface PhoneJob {
  /** Sends the customer's code. */
  send(): Promise<PhoneReply>
  ask: AskTrade
  /** Whatever the cashier does meanwhile. */
  paid(): void
  /** The customer can't pay with this code any more. */
  givenUp?(): void
  /** They still may, though the cashier waits no longer. */
  stillOpen?(): void
}

interface Attempt {
  /** Lets the cashier go on. */
  leave: () => void
  left: Promise<void>
}

type ResultCode = '' | 'paying' | 'success' | 'fail'

const waitText = (seconds: number) => `等待用户付款，请稍后...${seconds}秒后如未支付成功，请重新扫码收款。`

/**
 * Payments by the customer's phone: of a sale from its form or from the register, of a recharge, of an exchange. One
 * attempt has one end. Closing the popup frees the till, not the payment: that is followed to its end all the same.
 */
export function usePhonePayment() {
  const scanPayPopupVisible = ref(false)
  const payresultCode = ref<ResultCode>('')
  const payresult = ref('')
  /** The attempt that the cashier looks on at. */
  const current = shallowRef<Attempt | null>(null)

  /** The cashier goes on without waiting. */
  function close() {
    current.value?.leave()
    current.value = null
    show('')
    scanPayPopupVisible.value = false
  }
  onScopeDispose(on('signedOut', close))

  let unsay = () => {}
  function show(code: ResultCode, text = '') {
    unsay()
    payresultCode.value = code
    payresult.value = text
  }

  async function run(job: PhoneJob, attempt: Attempt) {
    const isWatched = () => current.value === attempt
    show('')
    const sending = job.send()
    await whileBusy('扫码成功，正在支付...', () => Promise.race([sending, attempt.left]))
    let end: PhoneReply | TradeEnd | undefined = await sending
    if (end.kind === 'waiting') {
      const { tradeSn } = end
      if (isWatched()) {
        show('paying', waitText(WAIT))
        scanPayPopupVisible.value = true
      }
      end = await watchTrade({
        tradeSn,
        ask: job.ask,
        isOnShow: isWatched,
        onSecond: (left) => void (isWatched() && show('paying', waitText(left)))
      })
      if (end && 'mayStillBePaid' in end) (end.mayStillBePaid ? job.stillOpen : job.givenUp)?.()
    }

    const wasWatched = isWatched()
    if (wasWatched) current.value = null
    if (end?.kind === 'paid') {
      if (wasWatched) {
        show('success')
        scanPayPopupVisible.value = false
      }
      return job.paid()
    }
    if (!wasWatched || !end || !('message' in end)) return
    show('fail', end.message)
    if (end.kind === 'timedOut' || end.kind === 'unheard') unsay = showTextForNow(end.message, 3000)
    else if (!('isTold' in end)) showAlertWhile(end.message, () => payresultCode.value === 'fail')
  }

  return {
    scanPayPopupVisible,
    payresultCode,
    payresult,
    /** From the scan until the end that the cashier sees. */
    paying: computed(() => Boolean(current.value)),

    /** Opens the popup, which waits for a code. */
    open() {
      show('')
      scanPayPopupVisible.value = true
    },
    close,
    /** The next code is there: what was said of the last one goes. */
    forgetLast: () => void (current.value || show('')),

    /** Resolves as soon as the cashier can go on: it has ended, or they have closed the popup. */
    async pay(job: PhoneJob): Promise<void> {
      if (current.value) return
      let leave = () => {}
      const left = new Promise<void>((resolve) => (leave = resolve))
      const attempt = { leave, left }
      current.value = attempt
      await Promise.race([left, run(job, attempt)])
    }
  }
}
export type PhonePayment = ReturnType<typeof usePhonePayment>
