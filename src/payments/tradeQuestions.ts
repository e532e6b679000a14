import type { PayTrade } from '@/api/members'
import { type Extra, SILENT } from '@/api/rows'
import type { ServerReply } from '@/core/base/backend/reply'
import { thisWindow } from '@/core/base/kept/windows'

/*
 * What has become of a payment by phone, asked over and over. A browser has six lines to the backend, and a question
 * that hangs takes one for half a minute: the next customer needs the others.
 */

export type TradeAnswer = ServerReply<PayTrade> | undefined
export type AskTrade = (tradeSn: string, extra?: Extra) => Promise<TradeAnswer>

const MOST_ON_SHOW = 2
const MOST = MOST_ON_SHOW + 1

/** Without an answer so far. */
interface Open {
  /** The cashier looks at its payment; they may look away before the answer comes. */
  isOnShow: () => boolean
  answer: Promise<TradeAnswer>
}
const nothingAsked = () => ({
  window: thisWindow(),
  open: new Set<Open>(),
  /** What is asked, or waits for its turn, about payments that nobody looks at: by trade, the latest last. */
  line: new Map<string, { answer: Promise<TradeAnswer>; start: () => void }>()
})
let questions: ReturnType<typeof nothingAsked> | undefined
/** After a sign-out it is another one: what was open has no answer any more. */
const ofWindow = () => (questions?.window === thisWindow() ? questions : (questions = nothingAsked()))

function begin(open: Set<Open>, isOnShow: () => boolean, answer: Promise<TradeAnswer>) {
  const question = { isOnShow, answer }
  open.add(question)
  return answer.finally(() => open.delete(question))
}

/** About the payment on show; nothing while its lines are taken. */
export function askAtOnce(tradeSn: string, ask: AskTrade, isOnShow: () => boolean) {
  const { open } = ofWindow()
  const own = [...open].filter((question) => question.isOnShow === isOnShow)
  if (own.length < MOST_ON_SHOW && open.size < MOST) return begin(open, isOnShow, ask(tradeSn))
  return undefined
}

/**
 * All others share one line, and fail without a word. Whoever asks about the same payment gets the same answer. The
 * latest is next: a customer who may still pay, whose payment is asked about over and over, waits for none of long ago.
 */
export function askInTurn(tradeSn: string, ask: AskTrade): Promise<TradeAnswer> {
  const { open, line } = ofWindow()
  let start = () => {}
  const turn = new Promise<void>((resolve) => (start = resolve))
  async function wait() {
    await turn
    try {
      await Promise.allSettled([...open].flatMap(({ isOnShow, answer }) => (isOnShow() ? [] : answer)))
      return await begin(open, () => false, ask(tradeSn, SILENT))
    } finally {
      line.delete(tradeSn)
      ;[...line.values()].at(-1)?.start()
    }
  }
  if (!line.size) start()
  const question = line.get(tradeSn) ?? { answer: wait(), start }
  line.delete(tradeSn)
  line.set(tradeSn, question)
  return question.answer
}
