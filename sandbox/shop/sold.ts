import type { ReportQuery } from '../../src/api/reports.ts'
import { sum } from './papers.ts'
import { worksIn } from './people.ts'
import type { Cents, Sale, SaleLine, Shop, User } from './types.ts'

/* What was sold, for all reports: sums over the documents. What comes back counts as negative. */

const isAny = (asked: unknown) => asked === undefined || asked === null || asked === ''

/** Sales and returns that count, as far as this person may see them. All of them were made at the till. */
export function countedSales(shop: Shop, user: User, query: ReportQuery) {
  const from = query.beginTime ? Date.parse(String(query.beginTime)) : 0
  const to = query.endTime ? Date.parse(String(query.endTime)) : Infinity
  const paidInto = new Set(
    shop.accounts
      .filter(({ id, settlementMethod }) =>
        isAny(query.accountId) ? settlementMethod === query.payType : id === Number(query.accountId)
      )
      .map(({ id }) => id)
  )
  const isByAccount = !isAny(query.accountId) || !isAny(query.payType)
  const fits = (asked: unknown, value: unknown) => isAny(asked) || Number(asked) === value

  return shop.documents.filter((document): document is Sale => {
    if ((document.kind !== 'sale' && document.kind !== 'return') || document.state !== 2) return false
    const { time, warehouse, kind, memberId, salespeople, payments } = document
    const [storeId, warehouseId] = warehouse.split('-').map(Number)
    return (
      time >= from &&
      time <= to &&
      worksIn(user, storeId) &&
      fits(query.sourceTerminal, 2) &&
      fits(query.storeId, storeId) &&
      fits(query.storehouseId, warehouseId) &&
      fits(query.clientId, memberId) &&
      fits(query.orderType, kind === 'sale' ? 1 : 2) &&
      (isAny(query.salerId) || salespeople.some(({ id }) => id === Number(query.salerId))) &&
      (!isByAccount || payments.some(({ accountId }) => paidInto.has(accountId)))
    )
  })
}

export interface SoldLine {
  sale: Sale
  line: SaleLine
  quantity: number
  amount: Cents
  /** What the goods are bought for now. */
  cost: Cents
}

export function soldLines(shop: Shop, sales: Sale[]): SoldLine[] {
  const costs = new Map(
    shop.goods.map(({ goodsSn, factoryPrice }) => [goodsSn, Math.round(Number(factoryPrice) * 100)])
  )
  return sales.flatMap((sale) =>
    sale.lines.map((line) => {
      const sign = line.back ? -1 : 1
      const quantity = sign * line.quantity
      return { sale, line, quantity, amount: sign * line.paid, cost: quantity * (costs.get(line.goodsSn) || 0) }
    })
  )
}

export const percent = (part: number, whole: number) => (whole ? ((part / whole) * 100).toFixed(2) : '0.00')

/** Money and pieces of some lines together. */
export function totalsOf(lines: SoldLine[]) {
  const amount = sum(lines, (line) => line.amount)
  const profit = amount - sum(lines, ({ cost }) => cost)
  return {
    quantity: sum(lines, ({ quantity }) => quantity),
    amount,
    refunded: sum(lines, ({ line }) => (line.back ? line.paid : 0)),
    profit,
    profitRate: percent(profit, amount)
  }
}
