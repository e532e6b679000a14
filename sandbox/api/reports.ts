import { groupBy } from 'es-toolkit'
import type { PerformanceQuery, ReportQuery } from '../../src/api/reports.ts'
import { needs, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { CODELESS, findMember, stockOf } from '../shop/ledgers.ts'
import { deal, nameIn, sum, yuan } from '../shop/papers.ts'
import { findGoods } from '../shop/ranges.ts'
import { countedSales, goodsFilter, percent, soldLines, totalsOf, type SoldLine } from '../shop/sold.ts'
import type { Cents, Goods, Sale, Shop } from '../shop/types.ts'
import { skuOf } from './goodsRows.ts'

const SALE = '/admin/inner/report/retail/sale/'
const VIEW = 'saleReportView'

type ReportCall = Call<ReportQuery>
const salesOf = ({ shop, user, body }: ReportCall) => countedSales(shop, user, body)

/** What stands in a line of the overview, and below all of them. */
function figures(shop: Shop, sales: Sale[]) {
  const { quantity, amount, refunded, profit, profitRate } = totalsOf(soldLines(shop, sales))
  return {
    saleOrdersCount: sales.length,
    goodsQuantity: quantity,
    saleAmount: yuan(amount),
    wipeZeroTotalAmount: yuan(sum(sales, ({ wipeZero }) => wipeZero)),
    reFundAmount: yuan(refunded),
    grossProfit: yuan(profit),
    grossProfitRate: profitRate
  }
}

/** One line for each day on which something was sold, the newest first. */
export const saleDays = (call: ReportCall) =>
  Object.entries(groupBy(salesOf(call), ({ time }) => new Date(time).setHours(0, 0, 0, 0)))
    .map(([day, sales]) => ({ businessDate: Number(day), ...figures(call.shop, sales) }))
    .sort((a, b) => b.businessDate - a.businessDate)

export const methodOf = (shop: Shop, accountId: number) =>
  shop.accounts.find(({ id }) => id === accountId)?.settlementMethod

/** Customer, salespeople and payments, as every report tells of them. What was paid from the balance isn't named twice. */
export function saleParties(shop: Shop, { memberId, salespeople, payments, due, kind, warehouse }: Sale) {
  const member = findMember(shop, memberId)
  const others = payments.filter(({ accountId }) => methodOf(shop, accountId) !== 'balance')
  const named = others.length ? others : payments
  return {
    itemType: kind === 'sale' ? 1 : 2,
    clientId: memberId,
    clientName: member?.clientName,
    accountNames: named.map(({ accountId }) => nameIn(shop.accounts, accountId)).join('+'),
    orderAlreadyPaid: yuan(sum(others, ({ amount }) => amount)),
    orderSaleAmount: yuan(due),
    salerName: salespeople.map(({ id }) => nameIn(shop.users, id)).join('、'),
    storehouseName: nameIn(shop.warehouses, warehouse.split('-')[1])
  }
}

function orderRow(shop: Shop, sale: Sale) {
  const { quantity, amount, profit, profitRate } = totalsOf(soldLines(shop, [sale]))
  return {
    ...saleParties(shop, sale),
    businessDate: sale.time,
    ordersSn: sale.sn,
    cellphone: findMember(shop, sale.memberId)?.cellphone ?? undefined,
    goodsQuantity: quantity,
    saleAmount: yuan(amount),
    promotionAmount: yuan(sum(sale.reductions, (reduction) => reduction.amount)),
    grossProfit: yuan(profit),
    grossProfitRate: profitRate
  }
}

/** Lines of the goods that the filter leaves. */
function linesOf(call: ReportCall) {
  const isWanted = goodsFilter(call.shop, call.body)
  return soldLines(call.shop, salesOf(call)).filter(({ line }) => isWanted(line))
}

function soldSku(shop: Shop, { sale, line, quantity, amount }: SoldLine) {
  const goods = findGoods(shop, line.goodsSn)
  const sku = goods?.skus.find(({ colorId, sizeId }) => colorId === line.colorId && sizeId === line.sizeId)
  return {
    ...saleParties(shop, sale),
    itemType: line.back ? 2 : 1,
    businessTime: sale.time,
    goodsId: goods?.id ?? 0,
    goodsSn: line.goodsSn,
    goodsName: goods?.name ?? '',
    imgUrl: goods?.imgUrl,
    colorName: sku?.colorName,
    sizeName: sku?.sizeName,
    price: yuan(line.truePrice),
    quantity,
    trueAmount: yuan(amount),
    payTypes: JSON.stringify(sale.payments.map(({ accountId }) => ({ payType: methodOf(shop, accountId) }))),
    currentNumber: line.goodsSn === CODELESS ? null : stockOf(shop, sale.warehouse, line).onHand
  }
}

/** A style, with what all warehouses have of it. */
function soldStyle(shop: Shop, goodsSn: string, quantity: number, amount: Cents) {
  const goods = findGoods(shop, goodsSn)
  const warehouses = [...new Set(shop.warehouses.map(({ id }) => `0-${id}` as const))]
  const inStock = (style: Goods) =>
    sum(warehouses, (key) => sum(style.skus, (sku) => stockOf(shop, key, skuOf(style, sku)).onHand))
  return {
    goodsId: goods?.id ?? 0,
    goodsSn,
    goodsName: goods?.name ?? '',
    imgUrl: goods?.imgUrl,
    quantity,
    trueAmount: yuan(amount),
    currentNumber: goods ? inStock(goods) : null
  }
}

/** Rows are made only for the page that is asked for; the list is in order before. */
export function pageOf<T extends object, Row>(list: T[], call: Call<object>, row: (entry: T) => Row) {
  const page = rows(list, call)
  return { ...page, rows: page.rows.map(row) }
}

/** What each salesperson has sold; people who sold together share it as they agreed. */
function performance({ shop, ...call }: Call<PerformanceQuery>) {
  const { salerComStoreId, salerComStoreIdList } = call.body
  const shops =
    salerComStoreIdList ?? (salerComStoreId === null || salerComStoreId === undefined ? [] : [salerComStoreId])
  const shares = soldLines(shop, countedSales(shop, call.user, call.body)).flatMap((line) => {
    const people = line.sale.salespeople.length ? line.sale.salespeople : [{ id: 0, rate: 100 }]
    const rates = people.map(({ rate }) => rate)
    const [amounts, costs] = [deal(line.amount, rates), deal(line.cost, rates)]
    return people.map(({ id, rate }, place) => ({
      ...line,
      salerId: id,
      quantity: (line.quantity * rate) / 100,
      amount: amounts[place]!,
      cost: costs[place]!
    }))
  })
  const isAsked = ({ salerId }: (typeof shares)[number]) =>
    !shops.length || shops.map(Number).includes(shop.users.find(({ id }) => id === salerId)?.storeId ?? 0)
  const asked = shares.filter(isAsked)
  const whole = totalsOf(asked)
  const people = Object.entries(groupBy(asked, ({ salerId }) => salerId)).map(([id, sold]) => {
    const { quantity, amount, profit, profitRate } = totalsOf(sold)
    return {
      salerName: nameIn(shop.users, id) ?? '未指定',
      userName: shop.users.find((user) => user.id === Number(id))?.userName,
      quantity: Math.round(quantity * 100) / 100,
      trueAmount: yuan(amount),
      salePercent: percent(amount, whole.amount),
      grossProfit: yuan(profit),
      grossProfitRate: profitRate
    }
  })
  return {
    people: people.sort((a, b) => Number(b.trueAmount) - Number(a.trueAmount)),
    sum: { quantity: Math.round(whole.quantity * 100) / 100, totalAmount: yuan(whole.amount) }
  }
}

type HomeQuery = ReportQuery & Record<'beginTimeMonth' | 'endTimeMonth', string>

export const reports: Endpoints = {
  [`${SALE}saleDetailListSumSimple.ac`]: needs(
    VIEW,
    answers('getSaleDetailListSumSimple', ({ shop, user, body }: Call<HomeQuery>) => {
      const { beginTimeMonth: beginTime, endTimeMonth: endTime } = body
      const today = countedSales(shop, user, body)
      const total = (sales: Sale[]) => yuan(sum(sales, ({ due }) => due))
      return {
        statusCode: 1,
        todaySaleNumber: today.filter(({ kind }) => kind === 'sale').length,
        todaySumTrueAmount: total(today),
        thisMonthSumTrueAmount: total(countedSales(shop, user, { ...body, beginTime, endTime }))
      }
    })
  ),
  [`${SALE}saleGroupByBusinessDateList.ac`]: needs(
    VIEW,
    answers('getSaleGroupByBusinessDateList', (call: ReportCall) => rows(saleDays(call), call))
  ),
  [`${SALE}saleSum.ac`]: needs(
    VIEW,
    answers('getSaleSum', (call: ReportCall) => ok(figures(call.shop, salesOf(call))))
  ),
  [`${SALE}saleOrdersByBusinessDateList.ac`]: needs(
    VIEW,
    answers('getSaleOrdersByBusinessDateList', (call: ReportCall) =>
      pageOf(
        salesOf(call).sort((a, b) => b.time - a.time),
        call,
        (sale) => orderRow(call.shop, sale)
      )
    )
  ),
  [`${SALE}saleOrdersSum.ac`]: needs(
    VIEW,
    answers('getSaleOrdersSum', (call: ReportCall) => {
      const { saleOrdersCount, grossProfit } = figures(call.shop, salesOf(call))
      return ok({ saleOrdersCount, grossProfit })
    })
  ),

  [`${SALE}soldGoodsListJSON.ac`]: needs(
    VIEW,
    answers('getSoldGoodsList', (call: ReportCall) => {
      const lines = linesOf(call).map((sold) => ({ ...sold, businessTime: sold.sale.time, trueAmount: sold.amount }))
      return pageOf(lines, call, (sold) => soldSku(call.shop, sold))
    })
  ),
  [`${SALE}soldGoodsGroupByGoodsListJSON.ac`]: needs(
    VIEW,
    answers('getSoldGoodsGroupByGoodsList', (call: ReportCall) => {
      const styles = Object.entries(groupBy(linesOf(call), ({ line }) => line.goodsSn)).map(([goodsSn, lines]) => {
        const { quantity, amount } = totalsOf(lines)
        return { goodsSn, quantity, trueAmount: amount, businessTime: lines.at(-1)!.sale.time }
      })
      return pageOf(styles, call, (style) => soldStyle(call.shop, style.goodsSn, style.quantity, style.trueAmount))
    })
  ),
  [`${SALE}soldGoodsSum.ac`]: needs(
    VIEW,
    answers('getSoldGoodsSum', (call: ReportCall) => {
      const { quantity, amount } = totalsOf(linesOf(call))
      return ok({ quantity, trueAmount: yuan(amount) })
    })
  ),

  [`${SALE}performanceGroupByEmployeeList.ac`]: needs(
    'achievementView',
    answers('getPerformanceGroupByEmployeeList', (call: Call<PerformanceQuery>) => {
      const { people, sum: performanceSum } = performance(call)
      return ok({ performanceList: rows(people, call), performanceSum })
    })
  )
}
