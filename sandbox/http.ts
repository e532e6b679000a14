import type { IncomingMessage, ServerResponse } from 'node:http'
import qs from 'qs'
import { typeOf } from './files.ts'
import { refuse } from './refusal.ts'
import { mayDo } from './shop/people.ts'
import type { Shop, User } from './shop/types.ts'

/** Whatever came as query or form: texts by name. */
export type Fields = Record<string, string | undefined>

/** A request to the backend by somebody who is signed in. */
export interface Call<Body = Fields> {
  shop: Shop
  /** The profile's own shop, then the companies that have registered there. */
  companies: Shop[]
  user: User
  query: Fields
  body: Body
}

/** A request that needs no login. */
export interface OpenCall<Body = Fields> extends Omit<Call<Body>, 'user'> {
  /** Whoever is signed in, or has still to give the SMS code. */
  session?: Session
  /** The session begins; without the SMS code it is good for nothing else. */
  signIn(user: User, awaitsCode?: boolean): void
  signOut(): void
}

export interface Session {
  id: string
  companies: Shop[]
  shop: Shop
  user: User
  awaitsCode: boolean
}

// Each endpoint names the body it expects; what really comes is the app's business.
// oxlint-disable-next-line typescript/no-explicit-any
type Any = any
/** Path as in src/api to what answers it. */
export type Endpoints = Record<string, (call: Call<Any>) => unknown>
export type OpenEndpoints = Record<string, (call: OpenCall<Any>) => unknown>

export const ok = <T = undefined>(object?: T) => ({ statusCode: 1, content: '', object })

/** Only for those who hold the right. */
export const needs =
  <Body>(right: string, handler: (call: Call<Body>) => unknown) =>
  (call: Call<Body>) => {
    if (!mayDo(call.shop, call.user, right)) refuse('权限不足，请联系贵公司负责人授权', 1401, undefined, 403)
    return handler(call)
  }

interface Paging {
  query: Fields
  body: unknown
}
/** Paging and sorting may stand in the query or in the body. */
const asked = ({ query, body }: Paging) => ({ ...(body as Fields), ...query })

/** By the column that is asked for, as `sidx` and `sord`, or as `sortParams` "status desc". */
function sorted<T extends object>(list: T[], call: Paging) {
  const { sidx, sord, sortParams = '' } = asked(call)
  const [column, order] = sidx ? [sidx, sord] : sortParams.split(' ')
  if (!column) return list
  if (list.length && !list.some((row) => column in row))
    console.warn(`The sandbox can't sort by ${column}: its rows have no such field`)
  const value = (row: T) => (row as Record<string, unknown>)[column]
  return [...list].sort((a, b) => compare(value(a), value(b)) * (order === 'desc' ? -1 : 1))
}

/** One page of a list, in the order that is asked for. */
export function rows<T extends object>(list: T[], call: Paging) {
  const { page, pageSize } = asked(call)
  const size = Number(pageSize) || 20
  const current = Number(page) || 1
  return {
    page: current,
    total: Math.ceil(list.length / size),
    records: list.length,
    rows: sorted(list, call).slice((current - 1) * size, current * size)
  }
}

const compare = (a: unknown, b: unknown) =>
  Number.isNaN(Number(a) - Number(b)) ? String(a ?? '').localeCompare(String(b ?? ''), 'zh') : Number(a) - Number(b)

/** The whole list, for what the app keeps. */
export const allRows = <T extends object>(list: T[]) => rows(list, { query: { pageSize: '100000' }, body: {} })

/** One page of choices whose text holds what is searched for. */
export function optionList<T extends { text: string }>(list: T[], call: Paging) {
  const { page, pageSize, searchKey = '', queryAll } = asked(call)
  const found = list.filter(({ text }) => text.includes(searchKey))
  const size = queryAll ? found.length || 1 : Number(pageSize) || 20
  const current = Number(page) || 1
  return {
    currentPage: current,
    totalPage: Math.ceil(found.length / size),
    totalCount: found.length,
    optionList: sorted(found, call).slice((current - 1) * size, current * size)
  }
}

/** The name tells the type. */
export const sendText = (response: ServerResponse, name: string, text: string) =>
  response.writeHead(200, { 'Content-Type': typeOf(name) }).end(text)

export const sendJson = (response: ServerResponse, body: unknown, status = 200) =>
  response.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' }).end(JSON.stringify(body))

/** Pages are shown, all other files saved. */
export async function sendFile(response: ServerResponse, file: File) {
  const isPage = file.name.endsWith('.html')
  response.setHeader('Content-Type', typeOf(file.name))
  if (!isPage)
    response.setHeader('Content-Disposition', `attachment; filename*=UTF-8''${encodeURIComponent(file.name)}`)
  response.end(Buffer.from(await file.arrayBuffer()))
}

export async function readBody(request: IncomingMessage): Promise<unknown> {
  const parts: Buffer[] = []
  for await (const part of request) parts.push(part as Buffer)
  return parseBody(Buffer.concat(parts).toString(), request.headers['content-type'])
}

export function parseBody(text: string, type = ''): unknown {
  if (!text) return {}
  return type.includes('json') ? JSON.parse(text) : qs.parse(text, { arrayLimit: 1000, parameterLimit: 10_000 })
}
