import type { PayTrade } from '@/api/members'
import type { ServerReply } from '@/core/base/reply'

/** How a payment by phone ended, as far as the till can tell. */
export type TradeEnd =
  | { kind: 'paid' }
  /** The customer may still pay it: ask about the trade before the same thing is paid again. */
  | { kind: 'refused' | 'timedOut'; message: string; mayStillBePaid: boolean }

type Answer = ServerReply<PayTrade> | undefined

export const TIMED_OUT = '支付超时，请顾客刷新付款码后重新收款。'
const REFUSED = '顾客付款失败，请重新扫描顾客的付款码。'
const WAIT = 60
const PAUSE = 5

/** What an answer about a trade means; nothing while the customer still has to confirm, or without an answer. */
export function readTrade(answer: Answer): TradeEnd | undefined {
  if (!answer) return undefined
  const { tradeStatus, errorMsg } = answer.object ?? {}
  if (Number(answer.statusCode) !== 1) return { kind: 'refused', message: '收款失败，请重试', mayStillBePaid: true }
  if (tradeStatus === 'success') return { kind: 'paid' }
  if (tradeStatus === 'wait') return undefined
  if (tradeStatus === 'fail') return { kind: 'refused', message: REFUSED, mayStillBePaid: false }
  return { kind: 'refused', message: errorMsg || REFUSED, mayStillBePaid: tradeStatus !== 'close' }
}

/** Waits a minute for the customer to confirm, and asks every five seconds. It goes on whoever looks on. */
export function watchTrade(ask: () => Promise<Answer>, onSecond: (left: number) => void): Promise<TradeEnd> {
  return new Promise((resolve) => {
    let left = WAIT
    const end = (how: TradeEnd) => {
      clearInterval(ticker)
      resolve(how)
    }
    async function look() {
      const isLast = left <= 0
      const how = readTrade(await ask().catch(() => undefined))
      if (how) end(how)
      else if (isLast) end({ kind: 'timedOut', message: TIMED_OUT, mayStillBePaid: true })
    }
    const ticker = setInterval(() => {
      left--
      onSecond(left)
      if (left % PAUSE === 0) void look()
      if (left <= 0) clearInterval(ticker)
    }, 1000)
  })
}
