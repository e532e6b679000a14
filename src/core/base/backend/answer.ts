import { isAxiosError } from 'axios'
import { latest } from '../latest'
import { confirmed, showFail, whileBusy } from '../messages'
import { isReply, isSuccess, refusalText, type ServerReply } from './reply'

const isAnswer = <R extends ServerReply>(body: unknown): body is R =>
  Boolean(body && typeof body === 'object' && 'statusCode' in body && Number.isFinite(Number(body.statusCode)))

/**
 * For requests that book something: the backend's own word, refusals with an error status included. Nothing when it
 * was lost on the way, or came from a gateway: what was asked for may have been booked all the same.
 */
export async function answerTo<R extends ServerReply>(request: Promise<R>): Promise<R | undefined> {
  try {
    const body: unknown = await request
    return isAnswer<R>(body) ? body : undefined
  } catch (error) {
    const body = (error as { response?: { data?: unknown } } | undefined)?.response?.data
    return isAnswer<R>(body) ? body : undefined
  }
}

/** What has come back from a request that books something. */
export interface Outcome<R> {
  /** Yes or no. Nothing when it may have been booked all the same. */
  reply?: R
  /** What the backend said when it broke down over it. */
  words?: string
}
const BROKEN_DOWN = 500

export async function outcomeOf<R extends ServerReply>(request: Promise<R>): Promise<Outcome<R>> {
  const reply = await answerTo(request)
  return reply?.statusCode === BROKEN_DOWN ? { words: reply!.content } : { reply }
}

const FAILED = '操作失败，请重试'

const told = new WeakSet<Error>()
/** Somebody else tells what is to be said of this failure. */
export const seenTo = (failure: Error) => void told.add(failure)

/** Where a press ends: what has failed is told, unless it has been, or its login has ended. */
export function tellFailure(failure: unknown, message = FAILED, tell: (message: string) => void = showFail) {
  if (isAxiosError(failure) || told.has(failure as Error)) return
  const refusal = refusalText(failure)
  if (!refusal) console.error(failure)
  tell(refusal || message)
}

/**
 * For what somebody has pressed: the reply that says yes. Nothing otherwise, and then it has been told why: in the
 * backend's words, or in these where it has none. What failed on the way the request itself has told.
 */
export async function yesTo<R extends object>(
  request: Promise<R>,
  failure = FAILED,
  tell: (message: string) => void = showFail
): Promise<R | undefined> {
  let reply: R | undefined
  try {
    reply = await request
  } catch (error) {
    tellFailure(error, failure, tell)
    return undefined
  }
  if (isSuccess(reply)) return reply
  tell((isReply(reply) && reply.content) || failure)
  return undefined
}

/** The same where the reply has to bring something, too: the record that is opened, the goods of a code. */
export async function foundBy<T>(
  request: Promise<ServerReply<T>>,
  failure = FAILED,
  tell: (message: string) => void = showFail
): Promise<NonNullable<T> | undefined> {
  const reply = await yesTo(request, failure, tell)
  if (reply && !reply.object) tell(reply.content || failure)
  return reply?.object || undefined
}

/** What couldn't be had, and the backend's words. What failed on the way the request itself has told. */
export const tellMissing = (what: string, failure: unknown) =>
  tellFailure(failure, '', (words) => showFail(`${what}获取失败${words && `：${words}`}`))

/**
 * An answer that a later press needs, asked for beforehand. A refusal isn't an empty answer: it is told, the press asks
 * again, and without it only goes on if its user agrees to what would be missing.
 *
 *   const offers = neededAnswer('充值活动', '继续充值将没有赠送。')
 *   void offers.ask(() => getOffers({ clientId }).then(accepted), ({ object }) => (list.value = object ?? []))
 *   if (!(await offers.mayGoOn())) return
 */
export function neededAnswer(what: string, without: string | (() => string), ask = confirmed) {
  const newest = latest()
  let running: Promise<void> | undefined
  /** Set while the newest answer is missing. */
  let again: (() => Promise<void>) | undefined

  function begin<T>(request: () => Promise<T>, take: (answer: T) => void, tell: (failure: unknown) => void) {
    const isNewest = newest()
    const run = async () => {
      try {
        const answer = await request()
        if (!isNewest()) return
        again = undefined
        take(answer)
      } catch (error) {
        if (!isNewest()) return
        again = () => begin(request, take, () => {})
        tell(error)
      }
    }
    const own = run().finally(() => {
      if (running === own) running = undefined
    })
    return (running = own)
  }

  return {
    /** The request fails when it is refused (see accepted). An answer that a newer one has replaced isn't taken. */
    ask: <T>(request: () => Promise<T>, take: (answer: T) => void) =>
      begin(request, take, (failure) => tellMissing(what, failure)),
    /** No press needs the answer any more. */
    forget() {
      newest()
      running = again = undefined
    },
    /** True once it is there, or when its user goes on without it. */
    async mayGoOn() {
      const finished = async () => {
        while (running) await running
      }
      if (running) await whileBusy('请稍等...', finished)
      if (again) await whileBusy('请稍等...', () => again!().then(finished))
      if (!again) return true
      const missing = typeof without === 'string' ? without : without()
      return ask({ title: '提示', message: `${what}获取失败，${missing}是否继续？`, confirmButtonText: '继续' })
    }
  }
}
