import { computed, ref, shallowRef } from 'vue'
import type { PayTrade } from '@/api/members'
import { confirmed, showAlert, showMask, showText } from '@/core/base/messages'
import type { ServerReply } from '@/core/base/reply'
import { readTrade, TIMED_OUT, type TradeEnd, watchTrade } from './trade'

/** What sending the customer's code has brought. */
export type PhoneReply =
  | { kind: 'paid' }
  /** The customer has to confirm on the phone. */
  | { kind: 'waiting'; tradeSn: string }
  | { kind: 'refused'; message: string; isTold?: boolean }
  /** No answer: it may have been paid. */
  | { kind: 'unknown'; message: string }

/** One thing that is paid by phone, fixed when the payment begins. */
export interface PhoneJob {
  amount: string
  send(code: string): Promise<PhoneReply>
  ask(tradeSn: string): Promise<ServerReply<PayTrade> | undefined>
  /** Runs once, whatever the cashier does meanwhile. */
  paid(): void
}

interface OpenTrade {
  job: PhoneJob
  tradeSn: string
  /** What it pays for: another sale has nothing to do with it. */
  subject: unknown
}

interface Attempt {
  /** Lets the cashier go on. */
  leave: () => void
}

type ResultCode = '' | 'paying' | 'success' | 'fail'

const waitText = (seconds: number) => `等待用户付款，请稍后...${seconds}秒后如未支付成功，请重新扫码收款。`

/**
 * Payments by the customer's phone: of a sale from its form or from the register, of a recharge, of an exchange. One
 * attempt has one end. Closing the popup frees the till, not the payment: that is followed to its end all the same.
 */
export function usePhonePayment({ subject }: { subject: () => unknown }) {
  const scanPayPopupVisible = ref(false)
  const payresultCode = ref<ResultCode>('')
  const payresult = ref('')
  const seconds = ref(0)
  /** The attempt that the cashier looks on at. */
  const current = shallowRef<Attempt | null>(null)
  let openTrades: OpenTrade[] = []

  const forget = (trade: OpenTrade) => void (openTrades = openTrades.filter((one) => one !== trade))

  /** True when this may be paid now: no earlier trade for the same thing has been, or may still be without a yes. */
  async function settleOpenTrades() {
    for (const trade of openTrades.filter((one) => one.subject === subject())) {
      const end = readTrade(await trade.job.ask(trade.tradeSn).catch(() => undefined))
      if (!openTrades.includes(trade)) return false
      if (end?.kind === 'paid') {
        forget(trade)
        trade.job.paid()
        showAlert(`顾客刚才的扫码付款￥${trade.job.amount}已成功，无需重复收款。`)
        return false
      }
      if (end && !end.mayStillBePaid) forget(trade)
      else {
        const goOn = await confirmed({
          title: '顾客可能仍在付款',
          message: `上一次扫码收款￥${trade.job.amount}尚未得到结果，请先与顾客确认是否已付款。确定重新收款吗？`,
          confirmButtonText: '重新收款',
          cancelButtonText: '再等等'
        })
        if (!goOn) return false
      }
    }
    return true
  }

  async function follow(job: PhoneJob, tradeSn: string, onSecond: (left: number) => void): Promise<TradeEnd> {
    const trade = { job, tradeSn, subject: subject() }
    openTrades.push(trade)
    const end = await watchTrade(() => job.ask(tradeSn), onSecond)
    // Asked about before another payment, and found paid then.
    if (!openTrades.includes(trade)) return { kind: 'refused', message: '', mayStillBePaid: false }
    if (end.kind === 'paid' || !end.mayStillBePaid) forget(trade)
    return end
  }

  async function run(code: string, job: PhoneJob, attempt: Attempt) {
    const isWatched = () => current.value === attempt
    payresultCode.value = ''
    payresult.value = ''
    const closeMask = showMask('扫码成功，正在支付...')
    const reply = await job.send(code).finally(closeMask)

    let end: { kind: string; message?: string; isTold?: boolean } = reply
    if (reply.kind === 'waiting') {
      if (isWatched()) {
        payresultCode.value = 'paying'
        payresult.value = waitText(60)
        scanPayPopupVisible.value = true
      }
      end = await follow(job, reply.tradeSn, (left) => {
        if (!isWatched()) return
        seconds.value = left
        payresult.value = waitText(left)
      })
    }
    const wasWatched = isWatched()
    if (wasWatched) current.value = null
    if (end.kind === 'paid') {
      if (wasWatched) {
        payresultCode.value = 'success'
        scanPayPopupVisible.value = false
      }
      return job.paid()
    }
    if (!wasWatched || !end.message) return
    payresultCode.value = 'fail'
    payresult.value = end.message
    if (end.message === TIMED_OUT) showText(TIMED_OUT)
    else if (!end.isTold) showAlert(end.message)
  }

  return {
    scanPayPopupVisible,
    payresultCode,
    payresult,
    seconds,
    /** From the scan until the end that the cashier sees. */
    paying: computed(() => Boolean(current.value)),
    settleOpenTrades,

    /** Opens the popup, which waits for a code. */
    open() {
      payresultCode.value = ''
      payresult.value = ''
      scanPayPopupVisible.value = true
    },
    /** The cashier goes on without waiting. */
    close() {
      current.value?.leave()
      current.value = null
      payresultCode.value = ''
      payresult.value = ''
      scanPayPopupVisible.value = false
    },

    /** Resolves as soon as the cashier can go on: it has ended, or they have closed the popup. */
    pay(code: string, job: PhoneJob): Promise<void> {
      if (current.value) return Promise.resolve()
      return new Promise((resolve) => {
        current.value = { leave: resolve }
        void run(code, job, current.value).finally(resolve)
      })
    }
  }
}
export type PhonePayment = ReturnType<typeof usePhonePayment>
