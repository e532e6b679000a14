import { difference } from 'es-toolkit'
import { PROMOTION_TYPE } from '@/core/base/constants'
import { type Amount, money, sum } from '@/core/base/money'
import type { ChosenCoupon } from './amountDue'
import type { PointsCashOutRule } from './points'
import { promotionTraits } from './promotionKinds'
import { isSalesPromotionSku } from './promotionPicker'
import type { SaleHeader } from './saleRequest'
import { goodsLines } from './saleRequestGoods'
import { traitsOf } from './saleRequestKinds'
import { orderPromotions } from './saleRequestPromotions'
import type { CartLine, CartSku, GroupEvaluation, SkuKey } from './types'

/* What the backend is asked about an order before it is sold: coupons, points, balance. */

/** What promotions take off one piece of the cart; `showOrder` counts all its SKUs. */
export interface PromotionShare extends SkuKey {
  showOrder: number
  /** By sales promotions alone, and by all promotions. */
  salesPromotionAmount?: Amount
  promotionAmount?: Amount
}

interface NumberedSku {
  line: CartLine
  sku: CartSku
  showOrder: number
}

const numbered = (cart: CartLine[]): NumberedSku[] =>
  cart.flatMap((line) => line.skuList.map((sku) => ({ line, sku }))).map((one, showOrder) => ({ ...one, showOrder }))

const shareOf = (shares: PromotionShare[], { line, sku, showOrder }: NumberedSku) =>
  shares.find(
    (share) =>
      share.showOrder === showOrder &&
      share.goodsSn === line.goodsSn &&
      String(share.colorId) === String(sku.colorId) &&
      String(share.sizeId) === String(sku.sizeId)
  )

/** The cart as it is sold: with each piece's share of what sales promotions take off. */
export function withPromotionShares(cart: CartLine[], shares: PromotionShare[]): CartLine[] {
  if (!shares.length) return cart
  const owing = new Map(
    numbered(cart)
      .filter(({ line, sku }) => !line.isCodeLess && !sku.isGift && isSalesPromotionSku(sku))
      .map((one) => [one.sku, shareOf(shares, one)?.salesPromotionAmount ?? 0])
  )
  return cart.map((line) => ({
    ...line,
    skuList: line.skuList.map((sku) => (owing.has(sku) ? { ...sku, salesPromotionAmount: owing.get(sku) } : sku))
  }))
}

/** Goods for which coupons are looked up. */
export const couponGoods = (cart: CartLine[], shares: PromotionShare[]) =>
  numbered(cart).map((one) => {
    const { goodsSn } = one.line
    const { colorId, sizeId, isGift, truePrice, quantity, packetNumber } = one.sku
    return {
      goodsSn,
      showOrder: one.showOrder,
      sizeId,
      colorId,
      tradePrice: isGift ? 0 : truePrice,
      quantity: packetNumber ? quantity * packetNumber : quantity,
      ...(shares.length && { activityPromotionAmount: shareOf(shares, one)?.promotionAmount ?? 0 })
    }
  })

/** A coupon that the backend lets this order use, with the goods it applies to. */
export interface ApplicableCoupon extends ChosenCoupon {
  promotionType?: string
  discount?: Amount
  maxExchangeQuantity?: number
  couponApplyGoodsList?: { goodsSn: string; showOrder?: number; trueAmount: Amount }[] | null
}

/** Goods that another promotion than 满减送 gives something for: no points on top. */
function madeCheaper(group: GroupEvaluation) {
  const traits = promotionTraits(group.promotion)
  if (!traits || traits.isSalesPromotion) return []
  return difference(
    group.bought.map(({ sku }) => sku),
    traits.leavesOut(group)
  )
}

/** Goods on which points count, at what they cost, and the coupons that take something off them first. */
export function pointsQuestion(
  cart: CartLine[],
  groups: GroupEvaluation[],
  coupons: ApplicableCoupon[],
  shares: PromotionShare[],
  /** Points may be taken for money on goods of a sales promotion. */
  pointsApply: boolean
) {
  const cheaper = new Set(groups.flatMap(madeCheaper))
  const goodsList = numbered(cart).flatMap((one) => {
    const { line, sku } = one
    if (line.isCodeLess || sku.isGift || cheaper.has(sku)) return []
    const goods = {
      goodsSn: line.goodsSn,
      discount: sku.discount,
      trueAmount: money(sku.trueAmount).toNumber(),
      type: 1
    }
    if (!pointsApply || !isSalesPromotionSku(sku)) return goods
    const off = shareOf(shares, one)?.salesPromotionAmount ?? sku.salesPromotionAmount
    return { ...goods, trueAmount: money(sku.trueAmount).minus(money(off)).toNumber(), pointCashOffsetApply: true }
  })
  const usable = coupons.filter(({ isCanUse }) => isCanUse)
  return {
    goodsList,
    couponPromotionAmount: sum(usable.map(({ benifitAmount }) => benifitAmount)).toNumber(),
    couponList: usable.map((coupon) => ({
      couponCode: coupon.couponCode,
      couponPromotionAmount: coupon.benifitAmount ?? 0,
      couponGoodsList: coupon.couponApplyGoodsList?.map((goods) => {
        const share = shares.find(
          ({ showOrder, goodsSn }) => showOrder === goods.showOrder && goodsSn === goods.goodsSn
        )
        return { ...goods, trueAmount: money(goods.trueAmount).minus(money(share?.promotionAmount)).toNumber() }
      }),
      couponPromotionType: coupon.promotionType,
      couponDiscount: coupon.discount,
      ...(coupon.promotionType === 'exchange' && { maxExchangeQuantity: coupon.maxExchangeQuantity })
    })),
    superimposed: true as const
  }
}

const says = { ...traitsOf('calculation'), hasVouchers: true }

/** The order whose payment from the balance is in question. */
export function balanceQuestion(
  {
    cartList,
    orderDetail,
    ...chosen
  }: { cartList: CartLine[]; orderDetail: SaleHeader } & Omit<Parameters<typeof orderPromotions>[2], 'scoreAmount'>,
  groups: GroupEvaluation[],
  points: { asAmountPromotionId?: number | string; rule?: PointsCashOutRule | null }
) {
  const { finalTotalAmount, otherCost, wipeZero, id, ordersSn, scoreAmount } = orderDetail
  return {
    ordersGoodsList: goodsLines(says, cartList, false).map((line) => ({
      goodsSn: line.goodsSn,
      colorId: line.colorId,
      sizeId: line.sizeId,
      trueAmount: money(line.trueAmount).toNumber(),
      discount: line.discount,
      type: 1,
      quantity: line.quantity,
      amount: money(line.amount).toNumber(),
      isGift: line.isGift,
      promotionType: line.promotionType,
      promotionId: line.promotionId,
      truePrice: money(line.truePrice).toNumber()
    })),
    ordersPromotionList: orderPromotions(says, groups, { ...chosen, scoreAmount }).map((promotion) =>
      promotion.promotionType === PROMOTION_TYPE.CLIENT_POINT_AS_AMOUNT
        ? {
            promotionType: promotion.promotionType,
            promotionAmount: promotion.promotionAmount,
            promotionId: points.asAmountPromotionId,
            goodsSns: points.rule?.applyCashOffsetGoodsSnList
          }
        : promotion
    ),
    orders: {
      totalNeedAmount: finalTotalAmount,
      totalRealAmount: finalTotalAmount,
      otherCost: otherCost || 0,
      wipeZero,
      orderType: 1,
      id,
      itemType: 1,
      state: 1,
      ordersSn
    }
  }
}
