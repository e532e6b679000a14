import { limitAsync } from 'es-toolkit'
import axios, { AxiosError, AxiosHeaders, type InternalAxiosRequestConfig } from 'axios'
import { emit } from '../events'
import { readStored, REQUEST_CACHE, Storage } from '../kept/storage'
import { reportRequestError, setErrorAliLog } from '../log'
import { showAlert, showFail, showFailForNow, toastShow } from '../messages'
import { isPC } from '../platform'
import { clearSessionHeaders, ServerConfig } from '../serverConfig'
import { parseJson, plainText } from '../text'
import { readCodes } from './codes'
import { encodeForm } from './form'
import { isReply, isSuccess, type ServerReply } from './reply'

export interface RequestDescription {
  url: string
  method?: 'get' | 'post' | 'GET' | 'POST'
  params?: object
  /** A record goes as JSON, or form-encoded with stringify; a text goes as it is. */
  data?: unknown
  headers?: Record<string, string>
  stringify?: boolean
  /** Present: a successful reply is kept. True: a kept reply is served instead of asking. */
  cache?: boolean
  /** A reply with an error status shows no text. */
  ignoreError?: boolean
  /** A failure without a reply shows no text. */
  muteNetworkError?: boolean
  /** False for files that are not the backend's: neither cookies nor session headers go along. */
  withCredentials?: boolean
  responseType?: 'text' | 'json' | 'blob'
  /** Hears of every part of a file that has come, and decides by it how long to wait. */
  onProgress?: () => void
  /** For requests to which it is no news that the session has ended. */
  mayLackSession?: boolean
}

const NO_RIGHT = '您的权限不足或者操作错误，请联系顾问处理！'
const NO_NETWORK = '网络错误，请检查网络后重试'

/**
 * Every reply comes in here, refusals too. What isn't JSON stays the text that it is. Codes are numbers, and what a reply
 * has to tell is a text, whatever they came as.
 */
function readBody(this: InternalAxiosRequestConfig, text: unknown) {
  if (typeof text !== 'string' || this.responseType === 'text') return text
  try {
    const body = readCodes(parseJson(text))
    if (isReply(body) && body.content && typeof body.content !== 'string') body.content = JSON.stringify(body.content)
    return body
  } catch {
    return text
  }
}

const client = axios.create({
  timeout: ServerConfig.httpTimeout,
  withCredentials: true,
  transformResponse: readBody,
  headers: {
    'Content-Type': 'application/json',
    'lh-referer': isPC() ? 'retailPCJson' : 'retailAppJson',
    'lh-appversion': ServerConfig.appVersion
  }
})

/**
 * For files that nobody waits for. They may come from the backend's own host, to which a browser has six connections: when
 * none of them comes, and the log store is silent as well, the till goes on with the others.
 */
const askBeside = limitAsync<typeof client.request>((config) => client.request(config), 2)

let session = new AbortController()
/**
 * The session has ended: its headers are forgotten, and what it still waits for fails in silence, so that nothing of it
 * reaches the next one. So does all that its pages ask for until they are gone.
 */
export function endHeaderSession(pagesAreGone?: Promise<unknown>) {
  session.abort()
  clearSessionHeaders()
  const next = () => void (session = new AbortController())
  if (pagesAreGone) void pagesAreGone.then(next)
  else next()
}

const sessionHeadersToSend = () =>
  Object.fromEntries(
    Object.entries(ServerConfig.headerConfig).filter((pair): pair is [string, string] => pair[1] !== null)
  )

function keepSessionHeaders(headers: unknown) {
  const own = new Map(Object.keys(ServerConfig.headerConfig).map((name) => [name.toLowerCase(), name]))
  for (const [name, value] of Object.entries(AxiosHeaders.from(headers as AxiosHeaders).toJSON())) {
    const known = own.get(name.toLowerCase())
    if (known && value != null) ServerConfig.headerConfig[known] = String(value)
  }
}

const isPage = (body: unknown) => typeof body === 'string' && /^\s*</.test(body)

/** Keeps the copy that later calls are served; a refusal is never kept, and a copy that doesn't fit is no reason to fail. */
function keepCopy(url: string, body: unknown) {
  if (!isSuccess(body)) return
  const key = REQUEST_CACHE + url
  try {
    Storage.localStorage.set(key, body)
  } catch {
    Storage.localStorage.remove(key)
  }
}

let waiting = 0
/** Somebody waits for the backend. */
export const isLineBusy = () => waiting > 0

/** The one road to the backend. Resolves with the body; rejects after the user has been told and the failure logged. */
export async function httpRequest<T = ServerReply>(description: RequestDescription): Promise<T> {
  const { url, cache, method = 'get', stringify, data, withCredentials = true, headers } = description
  if (cache) {
    if (!url) throw new Error('url用于缓存key，不能为空')
    const copy = readStored<T>(`${REQUEST_CACHE}${url}`)
    // Older versions have kept them as they came.
    if (copy) return readCodes(copy)
  }
  waiting++
  try {
    const isBeside = !withCredentials && description.muteNetworkError
    const reply = await (isBeside ? askBeside : client.request)({
      url,
      method,
      params: description.params,
      data: stringify && method.toLowerCase() === 'post' ? encodeForm(data as object) : data,
      headers: {
        ...headers,
        'lh-retail-sn': plainText(localStorage.getItem('lhRetailSn')),
        ...(withCredentials && sessionHeadersToSend())
      },
      withCredentials,
      responseType: description.responseType,
      onDownloadProgress: description.onProgress,
      ...(description.onProgress && { timeout: 0 }),
      signal: withCredentials ? session.signal : undefined
    })
    // A proxy or gateway has answered instead: the backend may not even have got the request.
    if (withCredentials && !description.responseType && isPage(reply.data))
      throw new AxiosError('a page instead of a reply', AxiosError.ERR_BAD_RESPONSE, reply.config, reply.request ?? {})
    if (cache !== undefined) keepCopy(url, reply.data)
    if (withCredentials) keepSessionHeaders(reply.headers)
    return reply.data as T
  } catch (error) {
    if (axios.isCancel(error)) throw error
    return failed(error as AxiosError<Partial<ServerReply> | null>, description) as T
  } finally {
    waiting--
  }
}

const said = new WeakMap<object, () => void>()
/** For whoever shows by themselves that nothing has come, at once when they hear of it: nobody needs to read it twice. */
export const unsay = (failure: unknown) => said.get(failure as object)?.()

function failed(error: AxiosError<Partial<ServerReply> | null>, description: RequestDescription) {
  const { response } = error
  if (response) {
    if (description.ignoreError && description.url.includes('sale/outStoreByOneTime.ac')) return undefined
    const body = response.data
    if (response.status === 403 && body?.statusCode === 1403 && !description.mayLackSession) askToSignOut(body.content)
    if (!description.ignoreError) toastShow(failureText(response.status, body))
    reportRequestError(response.status, description.url, body)
  } else if (error.request) {
    if (!description.muteNetworkError) said.set(error, showFailForNow(NO_NETWORK))
    setErrorAliLog('resp-error', { request: {}, url: description.url, message: NO_NETWORK })
  } else {
    const { message } = error
    if (!description.muteNetworkError) showFail(message?.includes('timeout') ? '当前网络不可用！' : message || NO_RIGHT)
    setErrorAliLog('resp-error-timeout', { message: message || '您的权限不足或者操作错误' })
  }
  throw error
}

function failureText(status: number, body: Partial<ServerReply> | null): string {
  const { statusCode, content } = body ?? {}
  if (statusCode && status === 500) return content || '服务器开了个小差'
  if (statusCode && status === 403 && statusCode === 2) return content || '操作出错'
  if (statusCode && status !== 403 && status !== 500) return `当前网络不可用！(${status})`
  return content || NO_RIGHT
}

let asking = false
/** One question at a time, however many requests learn that the login is no longer valid. */
function askToSignOut(content = '') {
  if (asking) return
  asking = true
  showAlert(
    content,
    () => {
      asking = false
      emit('sessionLost')
    },
    '提示',
    '确定'
  )
}
