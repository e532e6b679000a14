import { omit } from 'es-toolkit'
import type { Coupon, OrderCoupon } from '../../src/api/members.ts'
import { cents, sum } from './papers.ts'
import { covers, rangeCode } from './ranges.ts'
import type { Cents, MemberCoupon, Shop } from './types.ts'

/** A SKU of an order, as coupons are reckoned on it. */
export interface CouponLine {
  goodsSn: string
  price: Cents
  quantity: number
  /** What promotions take off it. */
  off: Cents
}

export const couponRecord = (coupon: MemberCoupon): Coupon => ({
  ...omit(coupon, ['memberId', 'usedBy', 'goods', 'categories']),
  promotionRange: rangeCode(coupon),
  lstGoodsCategoryId: coupon.categories
})

export const isOver = ({ validEnd }: Pick<Coupon, 'validEnd'>) => (validEnd ?? Infinity) < Date.now()

/** What the member can still use, the soonest to end first. */
export const openCoupons = (shop: Shop, memberId: number) =>
  shop.coupons
    .filter((coupon) => coupon.memberId === memberId && !coupon.usedBy && !isOver(coupon))
    .sort((a, b) => (a.validEnd ?? 0) - (b.validEnd ?? 0))

/** What the coupon is worth on this order, or how much is missing. */
export function couponOnOrder(shop: Shop, coupon: MemberCoupon, order: CouponLine[]): OrderCoupon {
  const lines = order.filter(({ goodsSn, price }) => price > 0 && covers(shop, coupon, goodsSn))
  const worth = (line: CouponLine) => line.price * line.quantity - line.off
  const amount = sum(lines, worth)
  const shortage = coupon.promotionType === 'exchange' ? 0 : Math.max(0, cents(coupon.minConsume) - amount)
  const benefits: Record<string, () => Cents> = {
    reduce: () => cents(coupon.benifitAmount),
    discount: () => Math.round((amount * (10 - (coupon.discount ?? 10))) / 10),
    exchange: () => Math.max(0, ...lines.map(({ price, quantity, off }) => price - Math.ceil(off / quantity)))
  }
  const isCanUse = lines.length > 0 && shortage === 0
  const benefit = benefits[coupon.promotionType]?.() ?? 0
  return {
    ...couponRecord(coupon),
    isCanUse,
    benifitAmount: benefit / 100,
    shortage: shortage / 100,
    couponApplyGoodsList: lines.map((line) => ({ goodsSn: line.goodsSn, trueAmount: worth(line) / 100 })),
    ...(coupon.promotionType === 'exchange' && { maxExchangeQuantity: 1 })
  }
}

const place = ({ isCanUse, shortage }: OrderCoupon) => (isCanUse ? 0 : Number(shortage) || Number.MAX_VALUE)

/** The member's coupons on this order: first what is worth most, then what could still be reached. */
export const couponsOnOrder = (shop: Shop, memberId: number, order: CouponLine[]) =>
  openCoupons(shop, memberId)
    .map((coupon) => couponOnOrder(shop, coupon, order))
    .sort((a, b) => place(a) - place(b) || Number(b.benifitAmount) - Number(a.benifitAmount))
