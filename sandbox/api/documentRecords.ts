import { findMember } from '../shop/ledgers.ts'
import { nameIn, sum } from '../shop/papers.ts'
import { pointsCount } from '../shop/prices.ts'
import { findGoods } from '../shop/ranges.ts'
import { rebateCoupon } from '../shop/rebates.ts'
import { promotionShares } from '../shop/shares.ts'
import type { Payment, Sale, SaleLine, Shop } from '../shop/types.ts'

/* What a sale, a return or a held order looks like on the wire. */

const POINTS = 2

/** Before coupons, points and vouchers. */
export const goodsTotal = (shop: Shop, sale: Sale) =>
  sum(sale.lines, ({ gift, trueAmount }) => (gift ? 0 : trueAmount)) -
  sum(promotionShares(shop, sale), ({ all }) => all)

export const customerOf = (shop: Shop, { memberId }: Sale) => {
  const member = findMember(shop, memberId)
  return {
    clientId: memberId,
    clientName: member?.clientName ?? '散客',
    clientCellphone: member?.cellphone ?? '',
    memberGrade: nameIn(shop.memberLevels, Number(member?.clientLevelId)),
    paidMember: member?.paidMember ?? null
  }
}

const methodOf = (shop: Shop, { accountId }: Payment) =>
  shop.accounts.find(({ id }) => id === accountId)?.settlementMethod

export const payTypesOf = (shop: Shop, { payments }: Sale) =>
  JSON.stringify(payments.map((payment) => ({ payType: methodOf(shop, payment) })))

/** The balance is no account that money comes into. */
export const settledPayments = (shop: Shop, { payments }: Sale) =>
  payments.filter((payment) => methodOf(shop, payment) !== 'balance')

export const combinedPays = (shop: Shop, payments: Payment[]) =>
  payments.map((payment) => ({
    accountId: payment.accountId,
    accountName: nameIn(shop.accounts, payment.accountId),
    amount: payment.amount / 100,
    type: methodOf(shop, payment) === 'onlinePay' ? 'barpay' : 'cash'
  }))

/** Cashback and coupons that a document has brought its customer, and what is left of them. */
export function earnedBy(shop: Shop, { earned }: Sale) {
  if (!earned) return null
  const { cashback, couponCodes, receiptSn, isWithdrawn } = earned
  const isLeft = (code: string) => shop.coupons.some(({ couponCode, usedBy }) => couponCode === code && !usedBy)
  return {
    giftAmount: cashback / 100,
    consumeBackBalanceStatus: cashback ? Number(!isWithdrawn) : null,
    receiptSn,
    awardCoupon: couponCodes.map((couponCode) => ({ ...rebateCoupon(), couponCode })),
    consumeBackCouponUserList: couponCodes.filter(isLeft).map((couponCode) => ({ couponCode }))
  }
}

export function orderHeader(shop: Shop, sale: Sale) {
  const { salespeople, payments, due, state } = sale
  const isHeld = state === 1
  const [storeId, depotId] = sale.warehouse.split('-').map(Number)
  const { clientId, clientCellphone, paidMember } = customerOf(shop, sale)
  const [saler] = salespeople
  const settled = isHeld ? payments : settledPayments(shop, sale)
  const [payment = payments[0]] = settled
  return {
    id: sale.id,
    ordersSn: sale.sn,
    optimisticLockVersion: sale.version,
    state,
    itemType: sale.kind === 'sale' ? 1 : 2,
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
    trueTotalAmount: (isHeld ? goodsTotal(shop, sale) : due + (due < 0 ? -1 : 1) * sale.wipeZero) / 100,
    finalAmount: due / 100,
    wipeZero: sale.wipeZero / 100,
    alreadyPaid: isHeld ? 0 : sum(settled, ({ amount }) => amount) / 100,
    payTypes: payTypesOf(shop, sale),
    businessTime: sale.time,
    deliveryType: 1,
    deliveryDesc: '自提',
    handlerId: sale.userId,
    remark: sale.remark ?? ''
  }
}

export const orderLines = (shop: Shop, lines: SaleLine[]) =>
  lines.map((line) => {
    const goods = findGoods(shop, line.goodsSn)
    const sku = goods?.skus.find(({ colorId, sizeId }) => colorId === line.colorId && sizeId === line.sizeId)
    return {
      id: line.id,
      type: line.back ? 2 : 1,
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

export const orderPromotions = (shop: Shop, { reductions }: Sale) =>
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
