import { needs, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { deleteHeld } from '../shop/books.ts'
import { openCoupons } from '../shop/coupons.ts'
import { CODELESS } from '../shop/ledgers.ts'
import { findDocument, nameIn, sum } from '../shop/papers.ts'
import { findGoods } from '../shop/ranges.ts'
import type { Sale, Shop } from '../shop/types.ts'
import { giveBackVouchers } from '../shop/vouchers.ts'
import {
  combinedPays,
  customerOf,
  earnedBy,
  goodsTotal,
  orderHeader,
  orderLines,
  orderPromotions,
  settledPayments
} from './documentRecords.ts'

/* Sales and held orders, as documents. */

const SALE = '/admin/inner/sale/'

const findSale = (shop: Shop, sn = '') => {
  const document = findDocument(shop, sn)
  return document.kind === 'sale' ? document : refuse('找不到单据信息')
}

const couponsCanBeUsed = (shop: Shop, { reductions, memberId }: Sale) => {
  const open = new Set(openCoupons(shop, memberId).map(({ couponCode }) => couponCode))
  const codes = reductions.flatMap(({ couponCodes = [] }) => couponCodes)
  return codes.length > 0 && codes.every((code) => open.has(code))
}

const documentRecord = (shop: Shop, sale: Sale) => ({
  ...ok(),
  order: orderHeader(shop, sale),
  orderGoods: orderLines(shop, sale.lines),
  orderPromotions: orderPromotions(shop, sale),
  saleCombinedPays: combinedPays(shop, settledPayments(shop, sale)),
  salerInfo: JSON.stringify(
    sale.salespeople.map(({ id, rate }) => ({ salerId: id, salerName: nameIn(shop.users, id), rate }))
  ),
  consumeBackPromotionRecord: earnedBy(shop, sale)
})

/** Documents that belong to another one, by their numbers. */
const linkedRecords = (shop: Shop, linked: Sale[]) =>
  Object.fromEntries(
    linked.map((document) => {
      const { state, businessTime, itemType, sourceTerminal, accountId, accountName, finalAmount, alreadyPaid } =
        orderHeader(shop, document)
      return [
        document.sn,
        {
          frontType: document.kind === 'return' ? 2 : 0,
          state,
          businessTime,
          itemType,
          sourceTerminal,
          accountId,
          accountName,
          finalAmount,
          alreadyPaid,
          saleCombinedPays: combinedPays(shop, settledPayments(shop, document)),
          lstWholesaleOrdersDt: orderLines(shop, document.lines)
        }
      ]
    })
  )

/** What went back to the phone that has paid. */
function phoneRefunds(shop: Shop, returns: Sale[]) {
  const refunds = returns.flatMap((document) =>
    combinedPays(shop, document.payments)
      .filter(({ type, amount }) => type === 'barpay' && amount < 0)
      .map(({ amount }) => ({
        userName: nameIn(shop.users, document.userId),
        refundAmount: amount,
        refundStatus: 'refund_success',
        createTime: document.time,
        mainPayType: '微信支付',
        reasonType: 1,
        refundSn: `TK${document.sn}`,
        remark: document.remark
      }))
  )
  if (!refunds.length) return null
  return {
    refundAmount: sum(refunds, ({ refundAmount }) => refundAmount),
    refundStatus: 'refund_success',
    salePayTradeRefundVOList: refunds
  }
}

export const documents: Endpoints = {
  [`${SALE}wholesaleOrdersGet.ac`]: answers('getWholesaleOrder', ({ shop, query, body }: Call) => {
    const sale = findSale(shop, query.ordersSn ?? body.ordersSn)
    const isHeld = sale.state === 1
    const returns = shop.documents.filter(
      (one): one is Sale => one.kind === 'return' && one.saleSn === sale.sn && one.state !== 1
    )
    return {
      ...documentRecord(shop, sale),
      saleCombinedPays: combinedPays(shop, isHeld ? sale.payments : settledPayments(shop, sale)),
      lstSubOrderGoods: linkedRecords(shop, returns),
      salePayTrade: phoneRefunds(shop, returns),
      extraData: { couponIsCanUse: couponsCanBeUsed(shop, sale) }
    }
  }),
  [`${SALE}rejectWholesaleOrdersGet.ac`]: answers('getRejectWholesaleOrder', ({ shop, query }: Call) => {
    const document = findDocument(shop, query.ordersSn ?? '')
    if (document.kind !== 'return') return refuse('找不到单据信息')
    const sale = document.saleSn ? [findSale(shop, document.saleSn)] : []
    return { ...documentRecord(shop, document), associatedOrder: linkedRecords(shop, sale) }
  }),
  [`${SALE}getWholesaleOrdersListJSON.ac`]: needs(
    'wholesaleOrderView',
    answers('getWholesaleOrdersList', (call: Call) => {
      const { shop, query } = call
      const { createTimeBegin = '', createTimeEnd = '', clientId, handlerId } = query
      const held = shop.documents
        .filter(
          (document): document is Sale =>
            document.kind === 'sale' &&
            document.state === Number(query.state ?? 1) &&
            !(document.time < Date.parse(createTimeBegin) || document.time > Date.parse(createTimeEnd)) &&
            (!clientId || document.memberId === Number(clientId)) &&
            (!handlerId || document.userId === Number(handlerId))
        )
        .sort((a, b) => b.time - a.time)
      const pictures = ({ lines }: Sale) =>
        lines.flatMap(({ goodsSn }) =>
          goodsSn === CODELESS ? [] : [[goodsSn, findGoods(shop, goodsSn)?.imgUrl ?? '']]
        )
      return rows(
        held.map((sale) => ({
          id: sale.id,
          ordersSn: sale.sn,
          ...customerOf(shop, sale),
          depotName: orderHeader(shop, sale).depotName,
          finalAmount: sale.due / 100,
          trueTotalAmount: goodsTotal(shop, sale) / 100,
          wipeZero: sale.wipeZero / 100,
          updateTime: sale.time,
          handlerId: sale.userId,
          imgs: Object.fromEntries(pictures(sale)) as Record<string, string>,
          douyinCouponPromotionList: sale.reductions.filter(({ vouchers }) => vouchers)
        })),
        call
      )
    })
  ),
  [`${SALE}orderDelete.ac`]: answers('deleteOrder', ({ shop, query }: Call) => {
    const sale = findSale(shop, query.ordersSn)
    deleteHeld(shop, sale.sn)
    if (query.refundPlatformCoupon === 'true') giveBackVouchers(shop, sale)
    return { ...ok(), content: '删除成功' }
  })
}
