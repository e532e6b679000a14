import type { ServerReply } from './reply'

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
