/*
 * Picks sales and returns out of the shop's documents, turns their lines into signed pieces and
 * cents, and adds these up. The steps build on each other: countedSales chooses the documents,
 * soldLines flattens them, and totalsOf sums whatever lines it is handed. goodsFilter gives back a
 * test for single lines, which fits in between. The shop itself is only read.
 */
import type { OrderListQuery } from '../../src/api/documents.ts'
import type { ReportQuery } from '../../src/api/reports.ts'
import { sum } from './papers.ts'
import { worksIn } from './people.ts'
import { withLower } from './ranges.ts'
import type { Cents, Goods, Sale, SaleLine, Shop, User } from './types.ts'

/* What was sold, for all reports: sums over the documents. What comes back counts as negative. */

const isAny = (asked: unknown) => asked === undefined || asked === null || asked === ''

/** Sales and returns that count, as far as this person may see them. All of them were made at the till. */
export function countedSales(shop: Shop, user: User, query: OrderListQuery) {
  const from = query.beginTime ? Number(new Date(query.beginTime)) : 0
  const to = query.endTime ? Number(new Date(query.endTime)) : Infinity
  // An account id wins over the pay type, which selects accounts by settlementMethod only when no
  // id is asked for. The set counts only if isByAccount holds.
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
    // Without an orderStatus only state 2 passes, so held and undone documents must be asked for.
    if ((document.kind !== 'sale' && document.kind !== 'return') || document.state !== Number(query.orderStatus ?? 2))
      return false
    const { time, warehouse, kind, memberId, salespeople, payments } = document
    // "1-6" gives shop 1 and warehouse 6, as numbers, since fits compares strictly.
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
      fits(query.businessType, kind === 'sale' ? 1 : 2) &&
      (isAny(query.salerId) || salespeople.some(({ id }) => id === Number(query.salerId))) &&
      (!isByAccount || payments.some(({ accountId }) => paidInto.has(accountId)))
    )
  })
}

/** Which lines a filter by goods leaves: by brand, category, name, number or code. */
export function goodsFilter(shop: Shop, { blandId, categoryId, searchKey = '' }: ReportQuery) {
  if (!blandId && !categoryId && !searchKey) return () => true
  const categories = categoryId ? withLower(shop, Number(categoryId)) : undefined
  const text = searchKey.trim().toLowerCase()
  const isWanted = ({ name, goodsSn, barCode, skus, ...goods }: Goods) =>
    (!blandId || Number(goods.blandId) === Number(blandId)) &&
    (!categories || categories.includes(Number(goods.categoryId))) &&
    [name, goodsSn, barCode, ...skus.map(({ skuBarCode }) => skuBarCode)].some((word) =>
      word?.toLowerCase().includes(text)
    )
  // Lines are matched by article number against the present goods: a line whose goods are gone
  // from the list passes without a filter, but drops out with one.
  const wanted = new Set(shop.goods.filter(isWanted).map(({ goodsSn }) => goodsSn))
  return ({ goodsSn }: Pick<SaleLine, 'goodsSn'>) => wanted.has(goodsSn)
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
      // Two pieces brought back for 3000 cents, with a factoryPrice of "12.50", give quantity -2,
      // amount -3000 and cost -2 * 1250 = -2500. Goods that are missing or have no numeric price
      // cost 0.
      const sign = line.back ? -1 : 1
      const quantity = sign * line.quantity
      return { sale, line, quantity, amount: sign * line.paid, cost: quantity * (costs.get(line.goodsSn) || 0) }
    })
  )
}

/**
 * A whole of 0 gives '0.00' instead of a division by zero; 1 of 3 gives '33.33'.
 */
export const percent = (part: number, whole: number) => (whole ? ((part / whole) * 100).toFixed(2) : '0.00')

/** Money and pieces of some lines together. */
export function totalsOf(lines: SoldLine[]) {
  const amount = sum(lines, (line) => line.amount)
  // Returned lines carry negative cost, so they take back the profit of their sale as well as its
  // amount.
  const profit = amount - sum(lines, ({ cost }) => cost)
  return {
    quantity: sum(lines, ({ quantity }) => quantity),
    amount,
    refunded: sum(lines, ({ line }) => (line.back ? line.paid : 0)),
    profit,
    profitRate: percent(profit, amount)
  }
}
