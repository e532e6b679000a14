import axios, { type AxiosError } from 'axios'
import { limitAsync } from 'es-toolkit'
import { deployment } from './deployment'
import { pluginProxy } from './host/plugins'
import { getDeviceInfo, isPC, Platform } from './platform'
import { ServerConfig } from './serverConfig'
import { logTime } from './time'

/** The remote log takes records as the query of a GET: no headers of the app, no cookies, no texts on the screen. */
const TRACKING = 'log_store_tracking'
const REQUEST_ERRORS = 'error_report_log'

type Pairs = Record<string, unknown>

const asText = (value: unknown) =>
  typeof value === 'string' ? value : typeof value === 'object' ? JSON.stringify(value) : String(value)
const query = (pairs: Pairs) =>
  Object.entries(pairs)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `&${encodeURIComponent(name)}=${encodeURIComponent(asText(value))}`)
    .join('')

/**
 * Two records at a time, for some seconds at most: a browser has six connections to a host, which may be the backend's,
 * too, and refuses all requests when too many wait. A log store that never answers would stop the till.
 */
const ask = limitAsync((address: string, timeout: number) => axios.get(address, { timeout, withCredentials: false }), 2)
const send = (store: string, pairs: Pairs, timeout = 8000) =>
  ask(`${deployment.logHost}/logstores/${store}/track?APIVersion=0.6.0${query(pairs)}`, timeout)
const sendAndForget = (store: string, pairs: Pairs) => void send(store, pairs).catch(() => {})

export interface LogUser {
  id?: number | string
  cid?: number | string
}
let signedIn: () => LogUser | undefined = () => undefined
/** Handed in by the store: who the records are about. */
export const logAbout = (user: typeof signedIn) => void (signedIn = user)

const app = () => (isPC() ? 'retailPCRun' : 'retailAppRun')

/** Records an error. */
export function setErrorAliLog(type = 'componentError', params?: unknown) {
  sendAndForget(TRACKING, {
    cid: signedIn()?.cid ?? 0,
    userId: signedIn()?.id ?? '',
    version: ServerConfig.appVersion,
    androidChannel: ServerConfig.androidChannel,
    type,
    app: app(),
    isIpad: window.isIpad,
    deviceInfo: getDeviceInfo(),
    device: navigator.userAgent,
    timestamp: logTime(),
    params: params === undefined ? undefined : JSON.stringify(params)
  })
}

/** Records an event; the promise is that of the request. */
export const setAliLog = (topic: string, log: unknown = {}, timeout?: number) =>
  send(
    TRACKING,
    {
      userId: signedIn()?.id ?? 0,
      cid: signedIn()?.cid ?? 0,
      app: app(),
      isIpad: window.isIpad,
      appVersion: ServerConfig.appVersion,
      androidChannel: ServerConfig.androidChannel,
      shellVersion: window.desktopShellVersion?.value ?? 'N/A',
      log,
      topic,
      // The log store keeps these two in their encoded form.
      device: encodeURIComponent(navigator.userAgent),
      timestamp: encodeURIComponent(logTime())
    },
    timeout
  )

/** Records an event and hands it to the analytics plugin. */
export function setLog(topic: string, label = '', params: unknown = {}) {
  void setAliLog(topic, params).catch(() => {})
  umengOnEventWithLabel(topic, label)
}

/** The analytics service counts events where the container brings its plugin. */
export function umengOnEventWithLabel(event: string, label: string) {
  pluginProxy.mobclickAgent?.('onEventWithLabel', event, label).error(undefined, true)
}

/** Records a reply with an error status, unless the user only lacks a right or is offline. */
export function reportRequestError(status: number, url: string, body: unknown) {
  const data = body ? JSON.stringify(body) : undefined
  if (data && /权限不足|离线状态/.test(data)) return
  sendAndForget(REQUEST_ERRORS, {
    app: app(),
    status,
    url,
    data,
    statusCode: data && (body as { statusCode?: unknown }).statusCode,
    version: ServerConfig.appVersion,
    device: getDeviceInfo(),
    androidChannel: Platform.isAndroid() ? ServerConfig.androidChannel : undefined,
    userAgent: navigator.userAgent,
    timestamp: logTime()
  })
}

/** Stacks of the errors that the log store knows, or is being told. */
const recorded = new Set<string | null>()

/** Records an error that nobody caught; info names the phase of a component that failed. */
export function reportError(error: unknown, info?: string) {
  const { message = null, stack = null } = (error ?? {}) as Partial<Error>
  recorded.add(stack)
  const component = info === undefined ? undefined : { info, type: 'componentError' }
  const sent = send(TRACKING, {
    data: JSON.stringify({ onerror: 'is-onerror-event', msg: message, error: stack }),
    device: navigator.userAgent,
    cid: signedIn()?.cid ?? 0,
    version: ServerConfig.appVersion,
    androidChannel: ServerConfig.androidChannel,
    ...component,
    app: app(),
    isIpad: component && window.isIpad,
    timestamp: logTime()
  })
  sent.catch(() => void recorded.delete(stack))
}

/**
 * Timers, listeners and promises that nobody waits for are outside of all components. What fails there may do so all day:
 * one record says it. Requests have records of their own, and what the backend refuses with may name customers.
 */
export function reportErrorsOutside() {
  const report = (error: unknown) => {
    const { stack, response } = (error ?? {}) as Partial<AxiosError>
    if (stack && !recorded.has(stack) && !response && !axios.isAxiosError(error)) reportError(error)
  }
  window.addEventListener('error', ({ error }) => report(error))
  window.addEventListener('unhandledrejection', ({ reason }) => report(reason))
}
