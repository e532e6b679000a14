import type { Coupon } from '../../src/api/members.ts'
import { allRows, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { couponOnOrder, couponRecord, couponsOnOrder, isOver, openCoupons, type CouponLine } from '../shop/coupons.ts'
import { findMember } from '../shop/ledgers.ts'
import { cents, sum } from '../shop/papers.ts'
import { pointsCount } from '../shop/prices.ts'
import { covers } from '../shop/ranges.ts'
import { searchGoods } from './goodsRows.ts'

/* A member's coupons and points on an order. */

const COUPON = '/admin/coupon/'

interface CouponOrder {
  clientId: unknown
  goodsList: { goodsSn: string; tradePrice: unknown; quantity: unknown; activityPromotionAmount?: unknown }[]
}
const linesOf = ({ goodsList }: CouponOrder): CouponLine[] =>
  goodsList.map(({ goodsSn, tradePrice, quantity, activityPromotionAmount }) => ({
    goodsSn,
    price: cents(tradePrice),
    quantity: Number(quantity),
    off: cents(activityPromotionAmount)
  }))

interface PointsOrder {
  score?: unknown
  goodsList: { goodsSn: string; trueAmount: unknown; promotionType?: unknown; pointCashOffsetApply?: boolean }[]
  couponPromotionAmount?: unknown
}

export const coupons: Endpoints = {
  [`${COUPON}clientAllowUseCoupon.ac`]: answers('checkClientAllowUseCoupon', ({ shop, query }: Call) =>
    ok(Boolean(findMember(shop, Number(query.clientId))))
  ),
  [`${COUPON}getApplyCoupon.ac`]: answers('getApplyCoupon', ({ shop, body }: Call<{ clientId: unknown }>) =>
    ok(openCoupons(shop, Number(body.clientId)).map(couponRecord))
  ),
  [`${COUPON}getSaleApplyCouponGoods.ac`]: answers('getSaleApplyCouponGoods', (call: Call) => {
    const coupon = call.shop.coupons.find(({ couponId }) => couponId === Number(call.query.couponId))
    return ok(searchGoods(call, ({ goodsSn }) => !coupon || covers(call.shop, coupon, goodsSn)))
  }),
  [`${COUPON}getGoodsApplyCoupon.ac`]: answers('getGoodsApplyCoupon', ({ shop, body }: Call<CouponOrder>) =>
    ok(couponsOnOrder(shop, Number(body.clientId), linesOf(body)))
  ),
  [`${COUPON}getGoodsApplyMultiCoupon.ac`]: answers(
    'getGoodsApplyMultiCoupon',
    ({ shop, body }: Call<CouponOrder & { selectedCouponList: Coupon[] }>) => {
      const codes = body.selectedCouponList.map(({ couponCode }) => couponCode)
      const chosen = openCoupons(shop, Number(body.clientId)).filter(({ couponCode }) => codes.includes(couponCode))
      if (chosen.length < codes.length) refuse('优惠券已被使用或已过期')
      if (chosen.length > 1 && chosen.some(({ superimposed }) => !superimposed)) refuse('所选优惠券不可叠加使用')
      return ok(chosen.map((coupon) => couponOnOrder(shop, coupon, linesOf(body))))
    }
  ),
  [`${COUPON}getReceivedCouponList.ac`]: answers('getReceivedCouponList', (call: Call) => {
    const { clientId, status } = call.query
    const own = call.shop.coupons.filter(({ memberId }) => memberId === Number(clientId))
    const stateOf = (coupon: (typeof own)[number]) => (coupon.usedBy ? 3 : isOver(coupon) ? 2 : 1)
    return rows(own.filter((coupon) => !status || stateOf(coupon) === Number(status)).map(couponRecord), call)
  }),
  [`${COUPON}getAllCoupon.ac`]: answers('getAllCoupon', ({ shop }: Call) => ok(allRows(shop.couponOffers).rows)),
  [`${COUPON}getCouponByIds.ac`]: answers('getCouponByIds', ({ shop, body }: Call<{ idList: number[] }>) =>
    ok(shop.couponOffers.filter(({ id }) => body.idList.includes(id)))
  ),

  '/bms/is/clientPoint/baseConfig/getBaseConfigInfo.ac': answers('getClientPointBaseConfigInfo', ({ shop }: Call) =>
    ok(shop.pointRule)
  ),
  '/bms/is/clientPoint/deductRuleInfo/getOrderClientPointCashOffsetInfo.ac': answers(
    'getOrderClientPointCashOffsetInfo',
    ({ shop, body }: Call<PointsOrder>) => {
      const { point = 0, amount = 0 } = shop.pointWorth
      const goods = body.goodsList.filter(({ goodsSn }) => pointsCount(shop, goodsSn))
      const worth = sum(goods, ({ trueAmount }) => cents(trueAmount)) - cents(body.couponPromotionAmount)
      const times = Math.max(
        0,
        Math.min(Math.floor(Number(body.score ?? 0) / point), Math.floor(worth / cents(amount)))
      )
      return ok({
        point,
        amount,
        maxPoint: times * point,
        maxAmount: times * Number(amount),
        applyCashOffsetGoodsSnList: [...new Set(goods.map(({ goodsSn }) => goodsSn))]
      })
    }
  )
}
