import axios, { isAxiosError } from 'axios'
import { readStored } from '@/core/base/kept/storage'
import { messageOf } from '@/core/base/text'

/*
 * The scanning assistant is a program of the RFID tag system, on this PC or another one of the shop. It drives the reader
 * and the anti-theft door, takes commands over HTTP, and streams the tags that it reads over a WebSocket.
 */

export type AssistantCommand =
  | 'status'
  | 'scanstart'
  | 'scanrestart'
  | 'scanstop'
  /** The tags that have been read so far. */
  | 'scandata'
  /** Ends a reading and tells the door. */
  | 'scanfinish'
  /** What passes the door is sold. */
  | 'doorreg'
  /** What passes the door comes back. */
  | 'doorunreg'
  /** Tells the door alone. */
  | 'senddoor'

export interface RfidAssistantConfig {
  protocol: string
  host: string
  httpPort: string
  wsPort: string
}
const DEFAULTS: RfidAssistantConfig = { protocol: 'http', host: 'localhost', httpPort: '8080', wsPort: '8183' }

export interface AssistantCallResult {
  ok: boolean
  raw: unknown
  path: string
  /** In ms, the search for the port included. */
  cost: number
  httpPort: string
  portSource: 'explicit' | 'stored' | 'probe'
  errKind?: 'biz_fail' | 'http_error' | 'timeout' | 'not_reachable'
  errMsg?: string
}

const fieldsOf = (value: unknown) =>
  value && typeof value === 'object' && !Array.isArray(value) ? (value as Record<string, unknown>) : undefined

/** Written by hand on devices whose assistant is elsewhere. */
const storedConfig = () => fieldsOf(readStored('rfidDebugConfig')) as Partial<RfidAssistantConfig> | undefined
export const getAssistantConfig = (): RfidAssistantConfig => ({ ...DEFAULTS, ...storedConfig() })

export const getAssistantHttpBase = ({ protocol, host, httpPort } = getAssistantConfig()) =>
  `${protocol}://${host}:${httpPort}`
export const getAssistantWsUrl = ({ protocol, host, wsPort } = getAssistantConfig()) =>
  `${protocol === 'https' ? 'wss' : 'ws'}://${host}:${wsPort}/`

const post = (url: string, timeout: number) =>
  axios.post<unknown>(url, undefined, { timeout, withCredentials: false }).then(({ data }) => data)

// ---- Where it listens

const PORTS = ['8080', '18080']
const PROBE_TIMEOUT = 1200
/** How long a search that has found nothing holds. */
const MISS_HOLDS = 15_000

let found: { port: string; hit: boolean; at: number } | undefined
let probing: Promise<string> | undefined
export const getActiveHttpPort = () => found?.port ?? DEFAULTS.httpPort

const OPENED = ['scanOpened', 'scanOpend', 'scanOpen']
const openedField = (reply: unknown) => {
  const fields = fieldsOf(reply)
  return fields && OPENED.find((name) => name in fields)
}
const isAssistant = (reply: unknown) =>
  Boolean(openedField(reply)) || String(fieldsOf(reply)?.title ?? '').includes('扫描助手')

async function probe() {
  let hit: string | undefined
  for (const httpPort of PORTS) {
    const address = `${getAssistantHttpBase({ ...getAssistantConfig(), httpPort })}/status`
    if (isAssistant(await post(address, PROBE_TIMEOUT).catch(() => undefined))) {
      hit = httpPort
      break
    }
  }
  found = { port: hit ?? DEFAULTS.httpPort, hit: hit !== undefined, at: Date.now() }
  return found.port
}

async function addressOf(forced?: Partial<RfidAssistantConfig>) {
  if (forced) return { config: { ...DEFAULTS, ...forced }, portSource: 'explicit' as const }
  const config = getAssistantConfig()
  if (storedConfig()?.httpPort) return { config, portSource: 'stored' as const }
  const isKnown = found && (found.hit || Date.now() - found.at < MISS_HOLDS)
  const httpPort = isKnown ? found!.port : await (probing ??= probe().finally(() => (probing = undefined)))
  return { config: { ...config, httpPort }, portSource: 'probe' as const }
}

// ---- Commands

function failureOf(error: unknown): Pick<AssistantCallResult, 'errKind' | 'errMsg'> {
  const errMsg = messageOf(error)
  if (isAxiosError(error) && error.response) return { errKind: 'http_error', errMsg }
  return { errKind: /timeout/i.test(errMsg) ? 'timeout' : 'not_reachable', errMsg }
}

/** Sends one command. Never rejects and shows nothing: whoever asked decides what to say. */
export async function callAssistant(
  key: AssistantCommand,
  cfg?: Partial<RfidAssistantConfig>,
  { timeout = key === 'scanrestart' ? 40_000 : 20_000 } = {}
): Promise<AssistantCallResult> {
  const began = Date.now()
  const { config, portSource } = await addressOf(cfg)
  const path = `/${key}`
  const result = (outcome: Pick<AssistantCallResult, 'ok' | 'raw' | 'errKind' | 'errMsg'>) => ({
    path,
    cost: Date.now() - began,
    httpPort: config.httpPort,
    portSource,
    ...outcome
  })
  try {
    const raw = await post(getAssistantHttpBase(config) + path, timeout)
    const reply = fieldsOf(raw)
    if (reply?.success !== false) return result({ ok: true, raw })
    return result({ ok: false, raw, errKind: 'biz_fail', errMsg: String(reply.msg || '助手返回 success=false') })
  } catch (error) {
    const failure = failureOf(error)
    // The assistant may have been started again on the other port.
    if (failure.errKind === 'not_reachable' && portSource === 'probe') found = undefined
    return result({ ok: false, raw: null, ...failure })
  }
}

export async function fetchScanData(cfg?: Partial<RfidAssistantConfig>, options?: { timeout?: number }) {
  const result = await callAssistant('scandata', cfg, options)
  const data = fieldsOf(result.raw)?.data
  return { ...result, list: Array.isArray(data) ? (data as unknown[]) : [] }
}

/** Whether the reply to status says that the reader is open. */
export function isScanOpened(reply: unknown) {
  const name = openedField(reply)
  return name !== undefined && fieldsOf(reply)![name] === true
}
