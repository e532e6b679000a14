import { encodeForm } from '@/core/base/backend/form'
import { NOT_SENT, type ServerReply } from '@/core/base/backend/reply'
import { httpRequest, type RequestDescription } from '@/core/base/backend/request'
import { ServerConfig, type ServerBase } from '@/core/base/serverConfig'
import type { PageQuery } from './replies'

/**
 * Every endpoint of the backend is one row: name, path, how the arguments travel, what comes back.
 *
 *   export const getClient = post<ClientReply>('/admin/inner/client/clientGet.ac', as.query)
 *
 * Request functions show nothing, catch nothing and keep nothing; callers read statusCode and content.
 */

export type Fields = object
type Placed = Partial<RequestDescription>
/** Merged over the description last: silence, mostly. */
export type Extra = Pick<RequestDescription, 'ignoreError' | 'muteNetworkError'>
export const SILENT: Extra = { ignoreError: true, muteNetworkError: true }

interface Way<N extends 0 | 1 | 2> {
  count: N
  place: (first: never, second: never) => Placed
}
const way = <N extends 0 | 1 | 2>(count: N, place: (first: Fields, second: Fields) => Placed): Way<N> => ({
  count,
  place
})

const FORM = { 'Content-Type': 'application/x-www-form-urlencoded; charset=UTF-8' }
const PLAIN_FORM = { 'Content-Type': 'application/x-www-form-urlencoded' }

/** How the arguments travel. Where there are two, they come in the order of the name. */
export const as = {
  none: way(0, () => ({})),
  body: way(1, (data) => ({ data })),
  query: way(1, (params) => ({ params })),
  /** Lists as name=value, once for each, instead of name[]=value. */
  repeatingQuery: way(1, (params) => ({ params: new URLSearchParams(encodeForm(params, 'repeat')) })),
  /** A single value, under this name in the query. */
  value: (name: string) => way(1, (value) => ({ params: { [name]: value } })),
  form: way(1, (form) => ({ data: encodeForm(form), headers: FORM })),
  /** Lists as name[]=value instead of name[0]=value. */
  bracketForm: way(1, (form) => ({ data: encodeForm(form, 'brackets'), headers: FORM })),
  /** Without the charset. */
  plainForm: way(1, (form) => ({ data: encodeForm(form), headers: PLAIN_FORM })),
  /** Query parameters under the content type of a form, which only goes along with a body, if an empty one. */
  queryUnderForm: way(1, (params) => ({ params, data: '', headers: FORM })),
  /** Whole as the body, with the page in the query too. */
  bodyAndPage: way(1, (data: PageQuery) => ({ params: { page: data.page }, data })),
  queryBody: way(2, (params, data) => ({ params, data })),
  bodyQuery: way(2, (data, params) => ({ params, data })),
  queryForm: way(2, (params, form) => ({ params, data: encodeForm(form), headers: FORM })),
  queryPlainForm: way(2, (params, form) => ({ params, data: encodeForm(form), headers: PLAIN_FORM }))
}

/** The base when it isn't the business API, and what the request always carries. */
interface Always extends Placed {
  base?: ServerBase
}

// Arguments may be left out unless the row names their type.
type Some = Fields | void

/** No field has this type: its name is what the compiler says of one that the row doesn't know. */
interface UnknownToRequest<Name> {
  unknownToRequest: Name
}
type Names<T> = T extends unknown ? keyof T : never
/**
 * A field that the row's types don't name doesn't compile, also where it comes with others (...filter): a misspelt filter
 * would be sent, and narrow nothing down. A type on the way that leaves it out hides it.
 */
export type Only<Known, Sent> = [Names<Known>] extends [never]
  ? unknown
  : { [Name in Exclude<Names<Sent>, Names<Known>>]: UnknownToRequest<Name> }

// Arguments that may be left out altogether can't be checked so.
type One<A, Last, R> = undefined extends A
  ? (first: A, last?: Last) => Promise<R>
  : <Sent extends A>(first: Sent & Only<A, Sent>, last?: Last) => Promise<R>
type Two<A, B, Last, R> = undefined extends B
  ? <Sent extends A>(first: Sent & Only<A, Sent>, second: B, last?: Last) => Promise<R>
  : <First extends A, Second extends B>(
      first: First & Only<A, First>,
      second: Second & Only<B, Second>,
      last?: Last
    ) => Promise<R>

interface RowsWith<Last> {
  <R = ServerReply>(path: string, way?: Way<0>, always?: Always): (last?: Last) => Promise<R>
  <R = ServerReply, A = Some>(path: string, way: Way<1>, always?: Always): One<A, Last, R>
  <R = ServerReply, A = Some, B = Some>(path: string, way: Way<2>, always?: Always): Two<A, B, Last, R>
}
type Rows = RowsWith<Extra>
/** What the call is given last: false asks the backend and renews the kept reply; anything else may bring that one. */
type CachedRows = RowsWith<boolean>

let whyNothingIsWritten = (): string | undefined => undefined
/** Asked before anything is booked or saved: a reason refuses it, and nothing is sent. */
export const beforeWriting = (ask: () => string | undefined) => void (whyNothingIsWritten = ask)

const rows =
  (method: 'get' | 'post', cached: boolean, writes = false) =>
  (path: string, how: Way<0 | 1 | 2> = as.none, { base = 'webServer', ...always }: Always = {}) =>
  async (...args: unknown[]) => {
    const refusal = writes && whyNothingIsWritten()
    if (refusal) return { statusCode: NOT_SENT, content: refusal }
    const last = args[how.count]
    return httpRequest({
      url: ServerConfig[base] + path,
      method,
      ...how.place(args[0] as never, args[1] as never),
      ...always,
      ...(cached ? { cache: last !== false } : (last as Extra | undefined))
    })
  }

export const post = rows('post', false) as Rows
/** For what books or saves something. */
export const write = rows('post', false, true) as Rows
export const get = rows('get', false) as Rows
export const cachedPost = rows('post', true) as CachedRows
export const cachedGet = rows('get', true) as CachedRows

/** For the few addresses that hold values: each is encoded. */
export const address = (strings: TemplateStringsArray, ...values: unknown[]) =>
  strings.reduce((text, part, index) => text + encodeURIComponent(String(values[index - 1] ?? '')) + part)
