import type { ReportQuery } from '../../src/api/reports.ts'
import { needs, type Call, type Endpoints } from '../http.ts'
import { saleDays } from './reports.ts'

const PATH = '/admin/inner/report/retail/sale/getRetailSaleExcel.ac'
/** Rows in one file. */
const BATCH = 1000

type Day = ReturnType<typeof saleDays>[number]
const COLUMNS: [header: string, cell: (day: Day) => string | number][] = [
  ['日期', ({ businessDate }) => new Date(businessDate).toLocaleDateString('sv')],
  ['单据数', ({ saleOrdersCount }) => saleOrdersCount],
  ['商品数', ({ goodsQuantity }) => goodsQuantity],
  ['实收金额', ({ saleAmount }) => Number(saleAmount)],
  ['抹零金额', ({ wipeZeroTotalAmount }) => Number(wipeZeroTotalAmount)],
  ['退款金额', ({ reFundAmount }) => Number(reFundAmount)],
  ['毛利润', ({ grossProfit }) => Number(grossProfit)],
  ['毛利率(%)', ({ grossProfitRate }) => Number(grossProfitRate)]
]

async function spreadsheet(days: Day[]) {
  const { default: write } = await import('write-excel-file/node')
  const sheet = [COLUMNS.map(([header]) => header), ...days.map((day) => COLUMNS.map(([, cell]) => cell(day)))]
  const content = await write(sheet, { columns: COLUMNS.map(() => ({ width: 14 })) }).toBuffer()
  return new File([new Uint8Array(content)], '销售概览报表.xlsx')
}

/** Where one file doesn't hold them all, a page with a link to each. */
function batchPage(days: Day[], query: Call['query']) {
  const links = Array.from({ length: Math.ceil(days.length / BATCH) }, (_, place) => {
    const address = new URLSearchParams({ ...(query as Record<string, string>), batch: String(place + 1) })
    const [first, last] = [place * BATCH + 1, Math.min((place + 1) * BATCH, days.length)]
    return `<li><a href="getRetailSaleExcel.ac?${address.toString().replaceAll('&', '&amp;')}">第${first}-${last}条</a></li>`
  })
  const page = `<!doctype html><html lang="zh"><meta charset="utf-8"><title>分批导出</title><ul>${links.join('')}</ul></html>`
  return new File([page], '分批导出.html')
}

export const reportExport: Endpoints = {
  [PATH]: needs('saleReportExport', (call: Call) => {
    const days = saleDays({ ...call, body: call.query as ReportQuery })
    const batch = Number(call.query.batch)
    if (days.length > BATCH && !batch) return batchPage(days, call.query)
    return spreadsheet(batch ? days.slice((batch - 1) * BATCH, batch * BATCH) : days)
  })
}
