import type { ReportQuery } from '../../src/api/reports.ts'
import { needs, ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { sum, yuan } from '../shop/papers.ts'
import { worksIn } from '../shop/people.ts'
import type { Sale, Shop, User } from '../shop/types.ts'

/** Sales and returns that count, as far as this person may see them. All of them were made at the till. */
const countedSales = (
  { documents }: Shop,
  user: User,
  { storeId = '', salerId = '', sourceTerminal = '' }: ReportQuery
) =>
  documents.filter((document): document is Sale => {
    if ((document.kind !== 'sale' && document.kind !== 'return') || document.state !== 2) return false
    const [shopOfSale] = document.warehouse.split('-')
    return (
      worksIn(user, shopOfSale) &&
      ['', shopOfSale].includes(String(storeId)) &&
      (salerId === '' || document.salespeople.some(({ id }) => id === Number(salerId))) &&
      ['', '2'].includes(String(sourceTerminal))
    )
  })

const within =
  (from: string, to: string) =>
  ({ time }: Sale) =>
    time >= Date.parse(from) && time <= Date.parse(to)

const total = (sales: Sale[]) => yuan(sum(sales, ({ due }) => due))

type HomeQuery = ReportQuery & Record<'beginTime' | 'endTime' | 'beginTimeMonth' | 'endTimeMonth', string>

export const reports: Endpoints = {
  '/admin/inner/report/retail/sale/saleDetailListSumSimple.ac': needs(
    'saleReportView',
    answers('getSaleDetailListSumSimple', ({ shop, user, body }: Call<HomeQuery>) => {
      const sales = countedSales(shop, user, body)
      const today = sales.filter(within(body.beginTime, body.endTime))
      return {
        statusCode: 1,
        todaySaleNumber: today.filter(({ kind }) => kind === 'sale').length,
        todaySumTrueAmount: total(today),
        thisMonthSumTrueAmount: total(sales.filter(within(body.beginTimeMonth, body.endTimeMonth)))
      }
    })
  ),
  '/admin/inner/report/retail/sale/saleDetailListSum.ac': answers(
    'getSaleDetailListSum',
    ({ shop, user, body }: Call<ReportQuery & Record<'beginTime' | 'endTime', string>>) => {
      const sales = countedSales(shop, user, body).filter(within(body.beginTime, body.endTime))
      const lines = sales.flatMap((sale) => sale.lines).filter((line) => !body.goodsSn || line.goodsSn === body.goodsSn)
      const signed = (value: (line: (typeof lines)[number]) => number) =>
        sum(lines, (line) => (line.back ? -value(line) : value(line)))
      return {
        ...ok(),
        saleNumber: sales.length,
        sumQuantity: signed(({ quantity }) => quantity),
        sumTrueAmount: yuan(signed(({ paid }) => paid))
      }
    }
  )
}
