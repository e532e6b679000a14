import { type Amount, money, sum } from '@/core/base/money'
import { couponUiCanUse, sumUsableCoupons } from './amountDue'

/* Which of a member's coupons go together, and what each still needs once others have taken their part. */

export interface OfferedCoupon {
  couponCode: string
  promotionType?: string
  benifitAmount?: Amount
  minConsume?: Amount
  /** 1: goes together with others of its kind. */
  superimposed?: number
  isCanUse?: boolean
  /** What is missing to the least spend. */
  shortage?: Amount
  /** What the picker makes of the backend's verdict. */
  uiCanUse?: boolean
  couponApplyGoodsList?: { goodsSn: string; trueAmount: Amount }[] | null
}

export interface CouponChoice<Coupon extends OfferedCoupon = OfferedCoupon> {
  coupons: Coupon[]
  chosen: Coupon[]
}

const isSame = (one: OfferedCoupon, other: OfferedCoupon) => one.couponCode === other.couponCode
const joins = ({ superimposed }: OfferedCoupon) => superimposed === 1
export const isExchange = ({ promotionType }: OfferedCoupon) => promotionType === 'exchange'
export const isReached = ({ shortage }: OfferedCoupon) => money(shortage).isZero()

export const isChosen = ({ chosen }: CouponChoice, coupon: OfferedCoupon) => chosen.some((one) => isSame(one, coupon))
/** The cart lacks goods that it asks for. */
export const needsGoods = (coupon: OfferedCoupon) => !isReached(coupon) || (isExchange(coupon) && !coupon.isCanUse)

/** What a chosen coupon takes off the given goods: its benefit in whole yuan over its lines, the rest on the last. */
function takenFrom(goods: Set<string>, { benifitAmount, couponApplyGoodsList }: OfferedCoupon) {
  const lines = couponApplyGoodsList ?? []
  const benefit = money(benifitAmount)
  const share = benefit.div(lines.length || 1).floor()
  const last = benefit.minus(share.times(lines.length - 1))
  return sum(lines.map(({ goodsSn }, index) => (goods.has(goodsSn) ? (index < lines.length - 1 ? share : last) : 0)))
}

/** The others of its kind, after a coupon that goes together with them was taken or dropped. */
const withShortages = <Coupon extends OfferedCoupon>(choice: CouponChoice<Coupon>, changed: Coupon) =>
  choice.coupons.map((coupon) => {
    const lines = coupon.couponApplyGoodsList ?? []
    if (!joins(coupon) || isSame(coupon, changed) || isChosen(choice, coupon) || !lines.length) return coupon
    const goods = new Set(lines.map(({ goodsSn }) => goodsSn))
    const usable = sum(lines.map(({ trueAmount }) => trueAmount)).minus(
      sum(choice.chosen.map((one) => takenFrom(goods, one)))
    )
    const missing = money(coupon.minConsume).minus(usable)
    return missing.gt(0)
      ? { ...coupon, shortage: missing.toNumber(), uiCanUse: false }
      : { ...coupon, shortage: 0, uiCanUse: true }
  })

/** What can't go together with a coupon just taken. */
function exclude<Coupon extends OfferedCoupon>(choice: CouponChoice<Coupon>, taken: Coupon): CouponChoice<Coupon> {
  const coupons = joins(taken) ? withShortages(choice, taken) : choice.coupons
  const isOut = (coupon: Coupon) => (joins(taken) ? !joins(coupon) : !isSame(coupon, taken))
  return { ...choice, coupons: coupons.map((one) => (isOut(one) ? { ...one, uiCanUse: false } : one)) }
}

export const startChoice = <Coupon extends OfferedCoupon>(coupons: Coupon[], chosen: Coupon[]) =>
  chosen.reduce<CouponChoice<Coupon>>(exclude, { coupons, chosen })

export const takeCoupon = <Coupon extends OfferedCoupon>(choice: CouponChoice<Coupon>, coupon: Coupon) =>
  exclude({ ...choice, chosen: [...choice.chosen, coupon] }, coupon)

export function dropCoupon<Coupon extends OfferedCoupon>(
  choice: CouponChoice<Coupon>,
  coupon: Coupon
): CouponChoice<Coupon> {
  const left = { ...choice, chosen: choice.chosen.filter((one) => !isSame(one, coupon)) }
  const coupons = joins(coupon) ? withShortages(left, coupon) : left.coupons
  if (left.chosen.some(joins))
    return { ...left, coupons: coupons.map((one) => (joins(one) ? one : { ...one, uiCanUse: false })) }
  if (left.chosen.length) return { ...left, coupons }
  const isFree = (one: Coupon) => (isExchange(one) ? one.isCanUse : isReached(one))
  return { ...left, coupons: coupons.map((one) => (isFree(one) ? { ...one, uiCanUse: true } : one)) }
}

/** A tap on a coupon that is only kept out by those chosen takes their place. */
export function replacesChosen({ chosen }: CouponChoice, coupon: OfferedCoupon) {
  if (!isReached(coupon) || couponUiCanUse(coupon) || !chosen.some((one) => !isSame(one, coupon))) return false
  const isClash = !isExchange(coupon) && (!joins(coupon) || chosen.some((one) => !isExchange(one) && !joins(one)))
  return isClash || (!needsGoods(coupon) && [coupon, ...chosen].some(isExchange))
}

/** Codes of the coupons that are wanted for an order, and what it leaves room for. */
export interface CouponWishes {
  /** What a hand has left chosen, if it has touched them. */
  chosen?: string[]
  /** What the order was held with. */
  held?: string[]
  /** False where the order takes points, and the company lets no coupon join them. */
  mayJoinPoints: boolean
  /** Without any coupon. */
  due: Amount
}

/** The coupons that an order uses: a hand's choice as far as it may, or else the first that is offered, if there is room. */
export function couponsInUse<Coupon extends OfferedCoupon>(
  offered: Coupon[],
  { chosen, held = [], mayJoinPoints, due }: CouponWishes
): Coupon[] {
  const fitting = (coupons: Coupon[]) => {
    const { count, benifitAmount } = sumUsableCoupons(coupons)
    return !count || (mayJoinPoints && benifitAmount.lte(money(due))) ? coupons : []
  }
  const wanted = (codes: string[]) =>
    fitting(offered.filter((coupon) => codes.includes(coupon.couponCode) && couponUiCanUse(coupon)))
  if (chosen) return wanted(chosen)
  const again = wanted(held)
  return again.length ? again : fitting(offered.slice(0, 1))
}
