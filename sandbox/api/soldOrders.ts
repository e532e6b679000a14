/*
 * Lists sales and returns, adds them up, and lists the goods sold in them. Each answer starts from
 * the sales that countedSales allows this user and query. The order list and its totals share one
 * search, so they cover the same documents, while the goods list filters and groups single lines.
 * Amounts are reckoned in hundredths of a yuan and converted when a row is built.
 */
import { groupBy, omit } from 'es-toolkit'
import type { OrderListQuery } from '../../src/api/documents.ts'
import type { PageQuery } from '../../src/api/replies.ts'
import { needs, ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { sum, yuan } from '../shop/papers.ts'
import { findGoods } from '../shop/ranges.ts'
import { countedSales, goodsFilter, soldLines, totalsOf } from '../shop/sold.ts'
import type { Sale, Shop } from '../shop/types.ts'
import { customerOf, earnedBy, payTypesOf } from './documentRecords.ts'
import { pageOf, saleParties } from './reports.ts'

/* Lists of sales and returns, and of the goods in them. */

const REPORT = '/admin/inner/report/retail/sale/'
const VIEW = 'saleReportView'

type ListCall = Call<OrderListQuery>

/**
 * Returns point at their sale by its number, and those in another state than 2 don't count.
 */
const returnsOf = ({ documents }: Shop, { sn }: Sale) =>
  documents.filter((one): one is Sale => one.kind === 'return' && one.saleSn === sn && one.state === 2)

function findOrders({ shop, user, body }: ListCall) {
  const { ordersSn = '', transactionSn, isRelatedReject = '' } = body
  const hasGoods = goodsFilter(shop, body)
  const isTrade = (sale: Sale) =>
    shop.trades.some(({ sn, documentSn }) => sn === transactionSn && documentSn === sale.sn)
  // One fitting line is enough to keep the whole order. isRelatedReject comes as text and passes
  // through Number first, since Boolean('0') would be true: '1' keeps sales with returns, '0'
  // those without, and an empty one keeps both.
  return countedSales(shop, user, body).filter(
    (sale) =>
      sale.sn.includes(ordersSn.trim()) &&
      sale.lines.some(hasGoods) &&
      (!transactionSn || isTrade(sale)) &&
      (isRelatedReject === '' || returnsOf(shop, sale).length > 0 === Boolean(Number(isRelatedReject)))
  )
}

/** Amounts of returns are what the shop pays. */
function orderRow(shop: Shop, sale: Sale) {
  const isSale = sale.kind === 'sale'
  const { accountNames, orderAlreadyPaid, salerName, storehouseName } = saleParties(shop, sale)
  // The key joins shop and warehouse: '3-12' gives houseStoreId 3 and depotId 12.
  const [houseStoreId, depotId] = sale.warehouse.split('-').map(Number)
  const { clientCellphone, paidMember: _, ...customer } = customerOf(shop, sale)
  // A sale may also take goods back. Lines marked back don't count in a sale, nor do lines with
  // back false in a return, so 3 pieces sold and 1 taken back make a quantity of 3.
  const own = sale.lines.filter(({ back }) => back !== isSale)
  return {
    ...customer,
    clientCellphone,
    cellPhone: clientCellphone,
    ordersSn: sale.sn,
    businessTime: sale.time,
    businessType: isSale ? '销售单' : '销售退货单',
    frontType: isSale ? 0 : 2,
    lstRejectSaleOrders: returnsOf(shop, sale).map(({ sn }) => ({ ordersSn: sn })),
    quantity: sum(own, ({ quantity }) => quantity),
    refundedNum: sum(own, ({ returned }) => returned),
    trueTotalAmount: yuan(isSale ? sale.due : -sale.due),
    alreadyPaid: yuan(Number(orderAlreadyPaid) * (isSale ? 100 : -100)),
    accountName: accountNames.split('+')[0],
    accountNames,
    payTypes: payTypesOf(shop, sale),
    sourceTerminal: 2,
    salerName,
    houseStoreId,
    storehouseName,
    depotId,
    depotName: storehouseName,
    remark: sale.remark ?? '',
    consumeBackPromotionRecord: earnedBy(shop, sale)
  }
}

/** What lists of documents are sorted by. */
const sortable = (shop: Shop) => (sale: Sale) => {
  const { quantity, trueTotalAmount } = orderRow(shop, sale)
  // The amount is compared as a number, since text would put '100' before '20'.
  return { sale, businessTime: sale.time, quantity, trueTotalAmount: Number(trueTotalAmount) }
}

function boughtGoods(call: ListCall) {
  const isWanted = goodsFilter(call.shop, call.body)
  // Lines are filtered again because a sale found for one of its goods may hold others.
  const lines = soldLines(call.shop, countedSales(call.shop, call.user, call.body)).filter(({ line }) => isWanted(line))
  // Colours and sizes of the same goods fall into one row.
  return Object.entries(groupBy(lines, ({ line }) => line.goodsSn)).map(([goodsSn, sold]) => {
    const goods = findGoods(call.shop, goodsSn)
    const { quantity, amount } = totalsOf(sold)
    // businessTime, the latest sale's, is there for sorting and is dropped from the reply. The
    // price is an average: 4 pieces for 10000 give a truePrice of 25 and a trueAmount of 100.
    return {
      businessTime: Math.max(...sold.map(({ sale }) => sale.time)),
      goodsSn,
      barCode: goods?.barCode,
      goodsName: goods?.name ?? '',
      imgUrl: goods?.imgUrl,
      truePrice: Number(yuan(amount / quantity)),
      quantity,
      trueAmount: amount / 100
    }
  })
}

export const soldOrders: Endpoints = {
  [`${REPORT}saleGroupByOrderListJSON.ac`]: needs(
    VIEW,
    answers('getSaleGroupByOrderList', (call: ListCall) =>
      pageOf(findOrders(call).map(sortable(call.shop)), call, ({ sale }) => orderRow(call.shop, sale))
    )
  ),
  [`${REPORT}saleDetailListSum.ac`]: answers('getSaleDetailListSum', (call: ListCall) => {
    const { shop, body } = call
    const isWanted = goodsFilter(shop, body)
    const sales = findOrders(call)
    // Goods asked for by number narrow the lines to exactly these; otherwise the general filter
    // decides. The number of sales still counts whole documents.
    const lines = soldLines(shop, sales).filter(({ line }) =>
      body.goodsSn ? line.goodsSn === body.goodsSn : isWanted(line)
    )
    const { quantity, amount } = totalsOf(lines)
    return { ...ok(), saleNumber: sales.length, sumQuantity: quantity, sumTrueAmount: yuan(amount) }
  }),
  [`${REPORT}saleGroupByGoodListJSON.ac`]: needs(
    VIEW,
    answers('getSaleGroupByGoodList', (call: Call<OrderListQuery & PageQuery>) =>
      pageOf(boughtGoods(call), call, (row) => omit(row, ['businessTime']))
    )
  )
}
