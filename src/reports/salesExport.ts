import { ServerConfig } from '@/core/base/serverConfig'
import { dayjs, timeText } from '@/core/base/time'
import { ORDER_STATE } from '@/core/base/constants'
import type { SourceTerminal } from '@/core/base/constants'

/* The backend makes the spreadsheets; here is where they are, and what they are called. */

export interface ExportBatch {
  title: string
  url: string
  fileName: string
  status: 'idle' | 'downloading' | 'completed'
  /** Percent. */
  progress: number
  /** Where the file is, once the device has told. */
  savePath: string
  /** As long as the download is followed. */
  taskId?: string
}
export const newBatch = (title: string, url: string, fileName: string): ExportBatch => ({
  title,
  url,
  fileName,
  status: 'idle',
  progress: 0,
  savePath: ''
})

export function exportAddress([begin, end]: readonly Date[], sourceTerminal: SourceTerminal) {
  const query = new URLSearchParams({
    jsonUrl: '/is/admin/inner/report/sale/saleGroupByBusinessDateList.ac',
    beginTime: timeText(begin),
    endTime: timeText(end),
    page: '1',
    sourceTerminal: String(sourceTerminal),
    orderStatus: String(ORDER_STATE.SOLD)
  })
  return `${ServerConfig.webServer}/admin/inner/report/retail/sale/getRetailSaleExcel.ac?${query.toString()}`
}

export const exportFileName = (days: readonly Date[]) =>
  `销售概览报表_${days.map((day) => dayjs(day).format('YYYYMMDD')).join('至')}.xlsx`

/** Relative ones are meant from the page on which they stand. */
function webLink(href: string, pageAddress: string) {
  try {
    const { protocol, href: address } = new URL(href, pageAddress)
    if (!/^https?:$/.test(protocol)) return undefined
    return href.startsWith('http') ? href : address
  } catch {
    return undefined
  }
}

/**
 * The files that a page of batches links to, each with a name of its own, so that none replaces another. The page comes
 * from outside: nothing in it is loaded or run, and only web addresses count.
 */
export function batchesIn(page: string, pageAddress: string, fileName: string) {
  const links = new DOMParser().parseFromString(page, 'text/html').querySelectorAll('a[href]')
  const batches: ExportBatch[] = []
  for (const link of links) {
    const href = link.getAttribute('href')!.trim()
    const url = href && webLink(href, pageAddress)
    if (!url) continue
    const title = link.textContent.replace(/\s+/g, ' ').trim() || '导出批次'
    batches.push(newBatch(title, url, fileName.replace(/(\.\w+)?$/, `_${batches.length + 1}$1`)))
  }
  return batches
}
