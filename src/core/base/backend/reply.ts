/** What a backend reply looks like; 1 is success. */
export interface ServerReply<T = unknown> {
  statusCode: number
  content?: string
  object?: T
}

/** The till's own refusal, in the place of the backend's. */
export const NOT_SENT = -1

const GOODS_REFUSED = 12001
/** The article numbers of goods that the backend won't take; nothing when it has another reason. */
export function refusedGoods({ statusCode, object }: ServerReply) {
  if (statusCode !== GOODS_REFUSED) return undefined
  return Array.isArray(object) ? object.map(String) : []
}

/** What a failed request tells its callers. */
interface Failure {
  response?: { status: number; data?: unknown }
}

/** The backend's own words. A proxy or gateway answers in its place with pages, empty bodies and the like. */
export const isReply = (body: unknown): body is ServerReply =>
  typeof body === 'object' && body !== null && 'statusCode' in body

/** A reply that names no status is valid too, unless it says nothing at all. */
export function isSuccess(body: unknown) {
  if (isReply(body)) return body.statusCode === 1
  return Array.isArray(body) || (typeof body === 'object' && body !== null && Object.keys(body).length > 0)
}

/** A reply that says no, in the form in which requests fail. */
export const refused = (reply: unknown) =>
  Object.assign(new Error((isReply(reply) && reply.content) || 'no valid reply'), {
    response: { status: 200, data: reply }
  })

/** What a refusal holds is no answer: taken for one, it would empty a list or say that there is nothing. */
export function accepted<T extends object>(reply: T & { content?: string }): Partial<T> {
  if (!isSuccess(reply)) throw refused(reply)
  return reply
}

/** What a refusal says that came like any reply: no request has told it. */
export function refusalText(failure: unknown) {
  const { response } = (failure ?? {}) as Failure
  return response?.status === 200 && isReply(response.data) ? response.data.content : undefined
}

/** The backend has understood and says no; any other failure says nothing about what it was asked for. */
export const isRefusal = (failure: unknown) => {
  const { response } = failure as Failure
  return [200, 401, 403].includes(response?.status ?? 0) && isReply(response?.data)
}

/** Not even a proxy has answered. */
export const isUnanswered = (failure: unknown) => !(failure as Failure).response
