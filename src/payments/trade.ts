import { delay } from 'es-toolkit'
import { on } from '@/core/base/events'
import { askAtOnce, askInTurn, type AskTrade, type TradeAnswer } from './tradeQuestions'

/** How a payment by phone ended, as far as the till can tell. */
export type TradeEnd =
  | { kind: 'paid' }
  /** The customer may still pay it: ask about the trade before the same thing is paid again. */
  | { kind: 'refused' | 'timedOut' | 'unheard'; message: string; mayStillBePaid: boolean }

const PHONE_TIMED_OUT = '支付超时，请顾客刷新付款码后重新收款。'
const PHONE_UNHEARD = '没有收到付款结果，请让顾客查看手机，确定没有付款再重新收款。'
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

interface Watch {
  tradeSn: string
  ask: AskTrade
  /** In seconds. */
  wait?: number
  /** The cashier looks on. */
  isOnShow?: () => boolean
  onSecond?: (left: number) => void
}

/**
 * Waits for the customer to confirm, and asks every five seconds. It goes on whoever looks on; nothing comes of it when
 * the cashier signs out, whose questions the backend answers no longer.
 */
export function watchTrade({
  tradeSn,
  ask,
  wait = WAIT,
  isOnShow = () => false,
  onSecond = () => {}
}: Watch): Promise<TradeEnd | undefined> {
  return new Promise((resolve) => {
    let passed = 0
    const end = (how?: TradeEnd) => {
      clearInterval(ticker)
      stopListening()
      resolve(how)
    }
    const stopListening = on('signedOut', () => end())
    async function look() {
      const answer = isOnShow() ? askAtOnce(tradeSn, ask, isOnShow) : askInTurn(tradeSn, ask)
      const how = readTrade(await answer?.catch(() => undefined))
      if (!how || how === 'waiting') return how
      // Nobody has to be told of an answer that leaves it open: the next may say more.
      if (how.kind === 'paid' || !how.mayStillBePaid || isOnShow()) end(how)
      return how
    }
    async function lookLast() {
      const how = await Promise.race([look(), delay(PAUSE * 1000)])
      if (how === 'waiting') end({ kind: 'timedOut', message: PHONE_TIMED_OUT, mayStillBePaid: true })
      else end({ kind: 'unheard', message: PHONE_UNHEARD, mayStillBePaid: true })
    }
    const ticker = setInterval(() => {
      passed++
      onSecond(Math.max(0, wait - passed))
      if (passed >= wait) {
        clearInterval(ticker)
        void lookLast()
      } else if (passed % PAUSE === 0) void look()
    }, 1000)
  })
}
