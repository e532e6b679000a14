import type { SaleRequest } from '../../src/api/register.ts'
import type { SaleParts } from '../../src/core/trade/saleRequest.ts'
import type { balanceUse } from '../../src/core/trade/saleRequestForm.ts'
import type { Call } from '../http.ts'
import { refuse } from '../refusal.ts'
import type { Order } from '../shop/books.ts'
import { couponOnOrder } from '../shop/coupons.ts'
import { cents } from '../shop/papers.ts'
import { promotionShares } from '../shop/shares.ts'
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

/** What promotions say; which coupons the order can use shows only afterwards. */
const readPromotions = (form: SaleForm): Reduction[] =>
  read(form, 'orderPromotions').map(
    ({ promotionType = 0, promotionId, promotionName, promotionAmount, promotionParam }) => ({
      type: promotionType,
      id: promotionId ? Number(promotionId) : undefined,
      name: promotionName,
      amount: cents(promotionAmount),
      ...(promotionType === COUPON
        ? { couponCodes: (JSON.parse(promotionParam ?? '[]') as { couponCode: string }[]).map((one) => one.couponCode) }
        : { vouchers: promotionParam })
    })
  )

/** What promotions take off each of the goods. */
export function calculateShares(shop: Shop, form: SaleForm) {
  const shares = promotionShares(shop, { lines: readLines(form), reductions: readPromotions(form) })
  return read(form, 'goods').map((line, place) => ({ line, ...shares[place]! }))
}

/** All chosen coupons are named, also those that this order can't use: they stay as they are. */
function usableCoupons(shop: Shop, lines: Order['lines'], reductions: Reduction[]) {
  const shares = promotionShares(shop, { lines, reductions })
  const order = lines.map(({ goodsSn, truePrice: price, quantity }, place) => ({
    goodsSn,
    price,
    quantity,
    off: shares[place]!.all
  }))
  return (code: string) => {
    const coupon = shop.coupons.find(({ couponCode }) => couponCode === code)
    return !coupon || couponOnOrder(shop, coupon, order).isCanUse
  }
}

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
  const lines = readLines(form)
  const said = readPromotions(form)
  const isUsable = usableCoupons(shop, lines, said)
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
    lines,
    reductions: said.map((reduction) => ({ ...reduction, couponCodes: reduction.couponCodes?.filter(isUsable) })),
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
