import type { PayTrade } from '@/api/members'
import { on } from '@/core/base/events'
import type { ServerReply } from '@/core/base/reply'

/** How a payment by phone ended, as far as the till can tell. */
export type TradeEnd =
  | { kind: 'paid' }
  /** The customer may still pay it: ask about the trade before the same thing is paid again. */
  | { kind: 'refused' | 'timedOut'; message: string; mayStillBePaid: boolean }

export type TradeAnswer = ServerReply<PayTrade> | undefined

export const PHONE_TIMED_OUT = '支付超时，请顾客刷新付款码后重新收款。'
export const PHONE_REFUSED = '顾客付款失败，请重新扫描顾客的付款码。'
/** In seconds. */
export const WAIT = 60
const PAUSE = 5

/** What an answer about a trade means; nothing without an answer. */
export function readTrade(answer: TradeAnswer): TradeEnd | 'waiting' | undefined {
  if (!answer) return undefined
  const { tradeStatus, errorMsg } = answer.object ?? {}
  if (answer.statusCode !== 1) return { kind: 'refused', message: '收款失败，请重试', mayStillBePaid: true }
  if (tradeStatus === 'success') return { kind: 'paid' }
  if (tradeStatus === 'wait') return 'waiting'
  if (tradeStatus === 'fail') return { kind: 'refused', message: PHONE_REFUSED, mayStillBePaid: false }
  return { kind: 'refused', message: errorMsg || PHONE_REFUSED, mayStillBePaid: tradeStatus !== 'close' }
}

/**
 * Waits a minute for the customer to confirm, and asks every five seconds. It goes on whoever looks on; nothing comes of
 * it when the cashier signs out, whose questions the backend answers no longer.
 */
export function watchTrade(
  ask: () => Promise<TradeAnswer>,
  onSecond: (left: number) => void = () => {}
): Promise<TradeEnd | undefined> {
  return new Promise((resolve) => {
    let left = WAIT
    const end = (how?: TradeEnd) => {
      clearInterval(ticker)
      stopListening()
      resolve(how)
    }
    const stopListening = on('signedOut', () => end())
    async function look() {
      const isLast = left <= 0
      const how = readTrade(await ask().catch(() => undefined))
      if (how && how !== 'waiting') end(how)
      else if (isLast) end({ kind: 'timedOut', message: PHONE_TIMED_OUT, mayStillBePaid: true })
    }
    const ticker = setInterval(() => {
      left--
      onSecond(left)
      if (left % PAUSE === 0) void look()
      if (left <= 0) clearInterval(ticker)
    }, 1000)
  })
}
