import { isAxiosError } from 'axios'
import { isSameId } from '@/core/base/ids'
import { showText } from '@/core/base/messages'
import { httpRequest } from '@/core/base/backend/request'
import type { ServerReply } from '@/core/base/backend/reply'
import { ServerConfig } from '@/core/base/serverConfig'
import { readStored, writeStored } from '@/core/base/kept/storage'
import { messageOf } from '@/core/base/text'
import { companyId } from '@/core/store/companySettings'
import { rfidLog } from './rfidLog'

/* Reports to the tag system that haven't arrived wait on the device, over restarts and sign-outs. */

const KEY = 'rfidReportRetryQueue'
const MAX_WAITING = 50
const MAX_ATTEMPTS = 5
const MAX_AGE = 7 * 24 * 3600 * 1000

export interface RfidReport {
  /** The document's number there. */
  thirdNum: string
  kind: 'sale' | 'refund'
  url: string
  data: object
}
interface RfidRetryItem extends RfidReport {
  enqueuedAt: number
  attempts: number
  /** The company that has sold them; older versions have left it out. */
  cid?: number | string
}
const log = rfidLog('rfid-report-retry')

const isMine = ({ cid }: RfidRetryItem) => cid === undefined || isSameId(cid, companyId())
const isSame = (one: RfidRetryItem, other: RfidRetryItem) => one.thirdNum === other.thirdNum && one.cid === other.cid

function load() {
  const stored = readStored<Partial<RfidRetryItem>[]>(KEY)
  const all = Array.isArray(stored) ? stored : []
  const kept = all.filter((item): item is RfidRetryItem =>
    Boolean(
      item?.thirdNum &&
      item.data &&
      item.url &&
      ['sale', 'refund'].includes(String(item.kind)) &&
      Date.now() - (item.enqueuedAt ?? 0) < MAX_AGE &&
      (item.attempts ?? 0) < MAX_ATTEMPTS
    )
  )
  if (kept.length < all.length) log('prune', { ok: true, dropped: all.length - kept.length, kept: kept.length })
  return kept
}
/** What was queued meanwhile stays. */
const replace = (item: RfidRetryItem, next?: RfidRetryItem) =>
  writeStored(
    KEY,
    load().flatMap((held) => (isSame(held, item) ? (next ?? []) : held))
  )
const logDrop = ({ thirdNum, kind, attempts }: RfidRetryItem, reason: string, message?: string) =>
  log('queue-drop', { ok: false, reason, thirdNum, kind, attempts, message })

/** Why a report didn't arrive; a refusal with a code is final, all else may pass. */
export interface Delivery {
  ok: boolean
  isFinal: boolean
  /** As text, empty without one. */
  code: string
  message: string
  errKind?: 'request_failed'
}
export async function deliver({ url, data }: Pick<RfidReport, 'url' | 'data'>): Promise<Delivery> {
  const codeOf = (body: unknown) => String((body as Partial<ServerReply> | null | undefined)?.statusCode ?? '')
  try {
    const reply = await httpRequest<ServerReply & { message?: string }>({
      url,
      method: 'post',
      data,
      ignoreError: true,
      muteNetworkError: true
    })
    const code = codeOf(reply)
    return { ok: code === '1', isFinal: code !== '', code, message: String(reply?.content || reply?.message || '') }
  } catch (error) {
    const code = isAxiosError(error) ? codeOf(error.response?.data) : ''
    return { ok: false, isFinal: code !== '', code, message: messageOf(error), errKind: 'request_failed' }
  }
}

/** A report that failed for a reason that passes. The cashier hears that it will be sent. */
export function enqueueRfidReport(report: RfidReport) {
  if (!ServerConfig.rfidDeviceEnabled) return { ok: false, errKind: 'gate_closed' }
  const item = { ...report, cid: companyId(), enqueuedAt: Date.now(), attempts: 0 }
  try {
    const queue = load()
    if (queue.some((held) => isSame(held, item))) return { ok: false, errKind: 'dup' }
    for (const dropped of queue.splice(0, queue.length - MAX_WAITING + 1)) logDrop(dropped, 'capacity')
    writeStored(KEY, [...queue, item])
    const { thirdNum, kind } = report
    log('enqueue', { ok: true, thirdNum, kind, pending: queue.length + 1 })
    showText('单据已结算，石雀同步失败，将在稍后自动重试', 2500)
    return { ok: true, pending: queue.length + 1 }
  } catch (errMsg) {
    log('enqueue', { ok: false, errMsg })
    return { ok: false, errKind: 'exception' }
  }
}

/** False: the way is blocked, and those behind it needn't try. */
async function resend(item: RfidRetryItem) {
  const began = Date.now()
  const { ok, isFinal, code, message, errKind } = await deliver(item)
  const { thirdNum, kind } = item
  log('resend', { ok, thirdNum, kind, cost: Date.now() - began, statusCode: code, message, errKind })
  if (ok) return void replace(item)
  // The login has ended, and its reports with it.
  if (!isMine(item)) return false
  // A gateway's failure may carry a code too.
  if (isFinal && !errKind) {
    logDrop(item, 'business', message)
    return void replace(item)
  }
  const attempts = (item.attempts ?? 0) + 1
  const isGivenUp = attempts >= MAX_ATTEMPTS
  if (isGivenUp) logDrop({ ...item, attempts }, 'max_attempts')
  replace(item, isGivenUp ? undefined : { ...item, attempts })
  return isGivenUp
}

let isDraining = false
/** Sends what waits, oldest first, as long as it arrives. Never rejects. */
export async function drainRfidReportQueue() {
  if (isDraining) return { ok: false, errKind: 'draining' }
  if (!ServerConfig.rfidDeviceEnabled) return { ok: false, errKind: 'gate_closed' }
  isDraining = true
  try {
    const waiting = load().filter(isMine)
    for (const item of waiting) if ((await resend(item)) === false) break
    const remain = load().filter(isMine).length
    if (waiting.length) log('drain', { ok: true, drained: waiting.length - remain, remain })
    return { ok: true, remain }
  } catch (errMsg) {
    log('drain', { ok: false, errMsg })
    return { ok: false, errKind: 'exception' }
  } finally {
    isDraining = false
  }
}
