import { httpRequest } from '@/core/base/backend/request'
import type { ServerReply } from '@/core/base/backend/reply'
import { messageOf } from '@/core/base/text'
import { dayjs } from '@/core/base/time'
import { companyId } from '@/core/store/companySettings'
import { getRfidReportConfig, reportAddress, type RfidReportConfig } from './reportConfig'
import { deliver, drainRfidReportQueue, enqueueRfidReport } from './reportQueue'
import { rfidLog } from './rfidLog'
import { noteBack, noteSold } from './soldTags'

/** A piece as the tag system knows it. */
export interface SoldTag {
  skuCode: string
  unicode: string
}
type Kind = 'sale' | 'refund'
interface ReportOutcome {
  ok: boolean
  errKind?: string
  message?: string
  code?: string
}

const log = rfidLog('rfid-report')

let institution: { cid: unknown; isCode: string } | undefined
/** What the tag system calls this company; asked for once. */
export async function fetchRfidIsCode(config: RfidReportConfig) {
  const cid = companyId()
  if (institution?.cid === cid) return { ok: true, isCode: institution.isCode }
  try {
    const reply = await httpRequest<ServerReply<{ isCode?: unknown }> & { message?: string }>({
      url: reportAddress(config, config.reportCodesPath),
      method: 'post',
      data: {},
      ignoreError: true,
      muteNetworkError: true
    })
    const isCode = reply?.statusCode === 1 ? String(reply.object?.isCode ?? '').trim() : ''
    const message = reply?.content || reply?.message || '未返回 isCode'
    log('report-codes', isCode ? { ok: true, isCode } : { ok: false, errKind: 'not_configured', message })
    if (!isCode) return { ok: false, errKind: 'not_configured', message, isCode }
    institution = { cid, isCode }
    return { ok: true, isCode }
  } catch (errMsg) {
    log('report-codes', { ok: false, errKind: 'request_failed', errMsg })
    return { ok: false, errKind: 'request_failed', message: messageOf(errMsg), isCode: '' }
  }
}

function countBySku(tags: SoldTag[]) {
  const counts = new Map<string, number>()
  for (const { skuCode } of tags) counts.set(skuCode, (counts.get(skuCode) ?? 0) + 1)
  return [...counts]
}

const bodies = {
  sale: (config: RfidReportConfig, thirdNum: string, tags: SoldTag[]) => ({
    shopCode: config.shopCode,
    thirdNum,
    docDate: dayjs().format('YYYY-MM-DD'),
    sourceType: config.sourceType || 'BJ',
    prods: countBySku(tags).map(([skuCode, qty]) => ({ skuCode, qty, priceStrategy: 'D' })),
    unicodes: tags.map(({ skuCode, unicode }) => ({ skuCode, unicode }))
  }),
  refund: (config: RfidReportConfig, thirdNum: string, tags: SoldTag[]) => ({
    thirdNum,
    thirdType: '退货单',
    isCode: config.isCode,
    delivWhCode: config.whCode,
    rcvWhCode: config.whCode,
    docDate: dayjs().format('YYYY-MM-DD'),
    prods: countBySku(tags).map(([skuCode, planQty]) => ({ skuCode, planQty })),
    unicodes: tags.map(({ skuCode, unicode }) => ({ skuCode, prodUnicode: unicode }))
  })
}

async function report(kind: Kind, orderSn: string, tags: SoldTag[]): Promise<ReportOutcome> {
  let config = getRfidReportConfig()
  const path = config.apiPath || (kind === 'refund' ? config.returnPath : config.consumePath)
  const url = reportAddress(config, path)
  if (kind === 'refund') {
    const isCode = config.isCode.trim() || (await fetchRfidIsCode(config)).isCode
    config = { ...config, isCode }
  }
  const needed: Record<string, string> =
    kind === 'sale'
      ? { 'base/apiPath': url, shopCode: config.shopCode }
      : { 'base/apiPath': url, isCode: config.isCode, delivWhCode: config.whCode, rcvWhCode: config.whCode }
  const missing = Object.keys(needed).filter((name) => !needed[name])
  if (missing.length) {
    log('skip', { ok: false, errKind: 'not_configured', kind, missing, orderSn, unicodes: tags.length })
    return { ok: false, errKind: 'not_configured', message: `缺少配置：${missing.join()}` }
  }

  const thirdNum = config.thirdNumPrefix + orderSn
  const data = bodies[kind](config, thirdNum, tags)
  const began = Date.now()
  const { ok, isFinal, code, message, errKind } = await deliver({ url, data })
  const counts = { prods: data.prods.length, unicodes: tags.length, cost: Date.now() - began }
  log('submit', {
    ok,
    kind,
    url,
    orderSn,
    thirdNum,
    ...counts,
    statusCode: code,
    message,
    errKind,
    transient: !isFinal
  })
  if (ok) void drainRfidReportQueue()
  else if (!isFinal) enqueueRfidReport({ kind, url, thirdNum, data })
  return { ok, errKind, message, code }
}

/** Tells the tag system which pieces a document has sold or taken back. Never rejects; nobody has to wait for it. */
export async function reportRfidUnicodes(kind: Kind, orderSn: string, tags: SoldTag[]): Promise<ReportOutcome> {
  const known = tags.filter(({ skuCode, unicode }) => skuCode && unicode)
  if (!known.length) {
    log('skip', { ok: false, errKind: 'no-unicodes', kind, orderSn })
    return { ok: false, errKind: 'no-unicodes' }
  }
  const unicodes = known.map(({ unicode }) => unicode)
  if (kind === 'sale') noteSold(orderSn, unicodes)
  else noteBack(unicodes)
  try {
    return await report(kind, orderSn, known)
  } catch (errMsg) {
    log('submit', { ok: false, kind, errKind: 'exception', errMsg })
    return { ok: false, errKind: 'exception', message: messageOf(errMsg) }
  }
}
