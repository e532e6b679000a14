import { needs, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { deleteHeld } from '../shop/books.ts'
import { openCoupons } from '../shop/coupons.ts'
import { CODELESS, findMember } from '../shop/ledgers.ts'
import { findDocument, nameIn, sum } from '../shop/papers.ts'
import { pointsCount } from '../shop/prices.ts'
import { findGoods } from '../shop/ranges.ts'
import { promotionShares } from '../shop/shares.ts'
import type { Sale, Shop } from '../shop/types.ts'
import { giveBackVouchers } from '../shop/vouchers.ts'

/* Sales and held orders, as documents. */

const SALE = '/admin/inner/sale/'
const POINTS = 2

const findSale = (shop: Shop, sn = '') => {
  const document = findDocument(shop, sn)
  return document.kind === 'sale' ? document : refuse('找不到单据信息')
}

/** Before coupons, points and vouchers. */
const goodsTotal = (shop: Shop, sale: Sale) =>
  sum(sale.lines, ({ gift, trueAmount }) => (gift ? 0 : trueAmount)) -
  sum(promotionShares(shop, sale), ({ all }) => all)

const customerOf = (shop: Shop, { memberId }: Sale) => {
  const member = findMember(shop, memberId)
  return {
    clientId: memberId,
    clientName: member?.clientName ?? '散客',
    clientCellphone: member?.cellphone ?? '',
    memberGrade: nameIn(shop.memberLevels, Number(member?.clientLevelId)),
    paidMember: member?.paidMember ?? null
  }
}

export function orderHeader(shop: Shop, sale: Sale) {
  const { salespeople, payments, due, state } = sale
  const [storeId, depotId] = sale.warehouse.split('-').map(Number)
  const { clientId, clientCellphone, paidMember } = customerOf(shop, sale)
  const [saler] = salespeople
  const [payment] = payments
  return {
    id: sale.id,
    ordersSn: sale.sn,
    optimisticLockVersion: sale.version,
    state,
    itemType: 1,
    sourceTerminal: 2,
    clientId,
    cellPhone: clientCellphone,
    paidMember,
    accountId: payment?.accountId,
    accountName: nameIn(shop.accounts, payment?.accountId),
    depotId,
    depotName: nameIn(shop.warehouses, depotId),
    storeId,
    salerId: saler?.id,
    salerName: nameIn(shop.users, saler?.id),
    discount: sale.discount ?? 100,
    totalAmount: sum(sale.lines, ({ amount }) => amount) / 100,
    trueTotalAmount: goodsTotal(shop, sale) / 100,
    finalAmount: due / 100,
    wipeZero: sale.wipeZero / 100,
    alreadyPaid: state === 2 ? due / 100 : 0,
    businessTime: sale.time,
    deliveryType: 1,
    deliveryDesc: '自提',
    handlerId: sale.userId,
    remark: sale.remark ?? ''
  }
}

const orderLines = (shop: Shop, { lines }: Sale) =>
  lines.map((line) => {
    const goods = findGoods(shop, line.goodsSn)
    const sku = goods?.skus.find(({ colorId, sizeId }) => colorId === line.colorId && sizeId === line.sizeId)
    return {
      id: line.id,
      type: 1,
      goodsId: goods?.id,
      goodsSn: line.goodsSn,
      goodName: goods?.name ?? '无码商品',
      imgUrl: goods?.imgUrl,
      colorId: line.colorId,
      colorName: sku?.colorName ?? '均色',
      sizeId: line.sizeId,
      sizeName: sku?.sizeName ?? '均码',
      colorIds: goods?.colorIds ?? '0',
      sizeIds: goods?.sizeIds ?? '0',
      retailPriceArea: goods?.retailPriceArea ?? line.price / 100,
      price: line.price / 100,
      truePrice: line.truePrice / 100,
      discount: line.discount,
      quantity: line.quantity,
      amount: line.amount / 100,
      trueAmount: line.trueAmount / 100,
      promotionType: line.promotion?.type ?? null,
      promotionId: line.promotion?.id ?? null,
      promotionEffect: line.gift ? 'gift' : '',
      clientPointState: pointsCount(shop, line.goodsSn) ? 1 : 2
    }
  })

const orderPromotions = (shop: Shop, { reductions }: Sale) =>
  reductions.map(({ type, id, name, amount, couponCodes, vouchers }) => ({
    promotionType: type,
    promotionId: id ?? null,
    promotionName: name,
    promotionAmount: amount / 100,
    ...(type === POINTS && {
      promotionClientPoint: Math.round((amount / 100 / Number(shop.pointWorth.amount)) * (shop.pointWorth.point ?? 0))
    }),
    promotionParam: couponCodes ? JSON.stringify(couponCodes.map((couponCode) => ({ couponCode }))) : vouchers
  }))

const couponsCanBeUsed = (shop: Shop, { reductions, memberId }: Sale) => {
  const open = new Set(openCoupons(shop, memberId).map(({ couponCode }) => couponCode))
  const codes = reductions.flatMap(({ couponCodes = [] }) => couponCodes)
  return codes.length > 0 && codes.every((code) => open.has(code))
}

export const documents: Endpoints = {
  [`${SALE}wholesaleOrdersGet.ac`]: answers('getWholesaleOrder', ({ shop, query, body }: Call) => {
    const sale = findSale(shop, query.ordersSn ?? body.ordersSn)
    const { earned } = sale
    return {
      ...ok(),
      order: orderHeader(shop, sale),
      orderGoods: orderLines(shop, sale),
      orderPromotions: orderPromotions(shop, sale),
      saleCombinedPays: sale.payments.map(({ accountId, amount }) => ({
        accountId,
        accountName: nameIn(shop.accounts, accountId),
        amount: amount / 100,
        type: shop.accounts.find(({ id }) => id === accountId)?.settlementMethod === 'onlinePay' ? 'barpay' : 'cash'
      })),
      salerInfo: JSON.stringify(
        sale.salespeople.map(({ id, rate }) => ({ salerId: id, salerName: nameIn(shop.users, id), rate }))
      ),
      extraData: { couponIsCanUse: couponsCanBeUsed(shop, sale) },
      consumeBackPromotionRecord: earned
        ? {
            giftAmount: earned.cashback / 100,
            consumeBackBalanceStatus: earned.cashback ? 1 : null,
            receiptSn: earned.receiptSn,
            awardCoupon: shop.coupons.filter(({ couponCode }) => earned.couponCodes.includes(couponCode)),
            consumeBackCouponUserList: earned.couponCodes.map((couponCode) => ({ couponCode }))
          }
        : null
    }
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
