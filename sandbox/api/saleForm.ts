import type { SaleRequest } from '../../src/api/register.ts'
import type { SaleParts } from '../../src/core/trade/saleRequest.ts'
import type { balanceUse } from '../../src/core/trade/saleRequestForm.ts'
import type { Call } from '../http.ts'
import { refuse } from '../refusal.ts'
import type { Order } from '../shop/books.ts'
import { couponOnOrder, type CouponLine } from '../shop/coupons.ts'
import { cents, deal, sum } from '../shop/papers.ts'
import { comesOffTheWhole } from '../shop/sales.ts'
import type { Cents, Payment, Reduction, Shop } from '../shop/types.ts'
import { warehouseKey } from '../shop/warehouses.ts'

/* What the till posts for a sale, turned into what the books take. */

/** Every field of a form arrives as text. */
export type SaleForm = { [Name in keyof SaleRequest]?: string }

const COUPON = 100

interface Said {
  order: SaleParts['order'] & { salerInfo?: string }
  goods: SaleParts['goods']
  saleCombinedPays: SaleParts['saleCombinedPays']
  orderPromotions: {
    promotionType?: number
    promotionId?: unknown
    promotionName?: string
    promotionAmount?: unknown
    promotionParam?: string
  }[]
}

const read = <Name extends keyof Said>(form: SaleForm, name: Name): Said[Name] =>
  form[name] ? (JSON.parse(form[name]) as Said[Name]) : refuse('单据信息不完整')

/** What promotions take off each of the goods: their money off, and all together. */
export function promotionShares(shop: Shop, form: SaleForm) {
  const goods = read(form, 'goods')
  const shares = goods.map(() => ({ sales: 0, all: 0 }))
  for (const { promotionType = 0, promotionId, promotionAmount } of read(form, 'orderPromotions')) {
    if (!promotionId || !comesOffTheWhole(shop, { type: promotionType, id: Number(promotionId) })) continue
    const weights = goods.map((line) =>
      !line.isGift && line.promotionType === promotionType && Number(line.promotionId) === Number(promotionId)
        ? cents(line.trueAmount)
        : 0
    )
    const taken = Math.min(cents(promotionAmount), sum(weights, Number))
    for (const [place, share] of deal(taken, weights).entries()) {
      shares[place]!.all += share
      if (promotionType === 400) shares[place]!.sales += share
    }
  }
  return goods.map((line, place) => ({ line, ...shares[place]! }))
}

/** All chosen coupons are named, also those that this order can't use: they stay as they are. */
function usedCoupons(shop: Shop, form: SaleForm, codes: string[]) {
  const lines = promotionShares(shop, form).map(({ line, all }): CouponLine => ({
    goodsSn: line.goodsSn,
    price: cents(line.truePrice),
    quantity: line.quantity,
    off: all
  }))
  return codes.filter((code) => {
    const coupon = shop.coupons.find(({ couponCode }) => couponCode === code)
    return !coupon || couponOnOrder(shop, coupon, lines).isCanUse
  })
}

function readReductions(shop: Shop, form: SaleForm) {
  return read(form, 'orderPromotions').map(
    ({ promotionType = 0, promotionId, promotionName, promotionAmount, promotionParam }): Reduction => {
      const reduction = {
        type: promotionType,
        id: promotionId ? Number(promotionId) : undefined,
        name: promotionName,
        amount: cents(promotionAmount)
      }
      if (promotionType !== COUPON) return { ...reduction, vouchers: promotionParam }
      const codes = (JSON.parse(promotionParam ?? '[]') as { couponCode: string }[]).map(({ couponCode }) => couponCode)
      return { ...reduction, couponCodes: usedCoupons(shop, form, codes) }
    }
  )
}

const readLines = (form: SaleForm): Order['lines'] =>
  read(form, 'goods').map((line) => {
    const { goodsSn, quantity, promotionId, promotionType } = line
    const truePrice = cents(line.truePrice)
    const trueAmount = cents(line.trueAmount)
    if (trueAmount !== truePrice * quantity) refuse(`商品${goodsSn}的金额有误`)
    return {
      goodsSn,
      colorId: Number(line.colorId),
      sizeId: Number(line.sizeId),
      quantity,
      price: cents(line.price),
      truePrice,
      discount: Number(line.discount),
      amount: cents(line.amount),
      trueAmount,
      back: false,
      gift: line.isGift === 1,
      promotion: promotionId ? { type: Number(promotionType), id: Number(promotionId) } : undefined
    }
  })

/** The balance isn't named among the payments: it paid what `alreadyPaid` lacks. */
function balancePayment(shop: Shop, form: SaleForm, amount: Cents): Payment[] {
  const isRestricted = Number(shop.settings.clientBalanceUseRestrict ?? 0) !== 0
  if (Boolean(form.ordersUesBalance) !== isRestricted && (amount || !isRestricted)) refuse('余额使用信息有误')
  if (!amount) return []
  const use = form.ordersUesBalance ? (JSON.parse(form.ordersUesBalance) as ReturnType<typeof balanceUse>) : undefined
  if (use && cents(use.balance) !== amount) refuse('余额支付金额有误')
  const account = shop.accounts.find(({ settlementMethod }) => settlementMethod === 'balance')
  return [{ accountId: account!.id, amount, gift: use && cents(use.giftBalance) }]
}

/** A held order keeps its payments as they stand, change and balance included. */
export function readSale({ shop, user, body: form }: Call<SaleForm>, isHeld = false): Order {
  const order = read(form, 'order')
  const payments = read(form, 'saleCombinedPays').map(({ accountId, amount }) => ({
    accountId: Number(accountId),
    amount: cents(amount)
  }))
  const fromBalance = cents(order.finalTotalAmount) - cents(order.alreadyPaid)
  const salespeople = order.salerInfo
    ? (JSON.parse(order.salerInfo) as { salerId: unknown; rate: unknown }[])
    : [{ salerId: order.salerId, rate: 100 }]
  return {
    kind: 'sale',
    userId: user.id,
    warehouse: warehouseKey(shop, order.depotId, order.storeId),
    memberId: Number(order.clientId),
    salespeople: salespeople.map(({ salerId, rate }) => ({ id: Number(salerId), rate: Number(rate) })),
    lines: readLines(form),
    reductions: readReductions(shop, form),
    wipeZero: cents(order.wipeZero),
    discount: Number(order.discount),
    payments: isHeld
      ? payments
      : [...payments.filter(({ amount }) => amount), ...balancePayment(shop, form, fromBalance)],
    remark: order.remark,
    wanted: {
      cashback: form.consumeBackBalanceStatus === 'true',
      coupons: form.consumeBackCouponStatus === 'true'
    },
    sn: order.ordersSn,
    version: order.optimisticLockVersion
  }
}
