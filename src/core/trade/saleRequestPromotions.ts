import { PROMOTION_TYPE } from '@/core/base/constants'
import { type Amount, cents, money, sum } from '@/core/base/money'
import { type ChosenCoupon, couponUiCanUse } from './amountDue'
import { type GroupEvaluation, promotionAmount } from './promotionGroup'
import type { Traits } from './saleRequestKinds'

const { COUPON, CLIENT_POINT_AS_AMOUNT, FIXED_PRICE, SPECIAL_PRICE } = PROMOTION_TYPE
export const DOUYIN_VOUCHERS = 800

const amountOf = (value: Amount) => cents(value).toNumber()

function couponPromotion(says: Traits, chosen: ChosenCoupon[]) {
  const canUse = says.pickerJudgesCoupons ? couponUiCanUse : ({ isCanUse }: ChosenCoupon) => Boolean(isCanUse)
  const usable = chosen.filter(canUse)
  if (!usable.length) return []
  const named = says.namesAllCoupons ? chosen : usable
  return {
    promotionType: COUPON,
    promotionAmount: amountOf(sum(usable.map(({ benifitAmount }) => benifitAmount))),
    promotionParam: JSON.stringify(named.map(({ couponCode }) => ({ couponCode })))
  }
}

const pointsPromotion = (scoreAmount: Amount) =>
  money(scoreAmount).isZero()
    ? []
    : {
        promotionType: CLIENT_POINT_AS_AMOUNT,
        promotionAmount: amountOf(scoreAmount),
        promotionDiscount: null,
        promotionId: null
      }

/** What the group saves by its promotion, or what its gifts would have cost. */
function worth(group: GroupEvaluation) {
  const { promotionType, salesPromotionConditionValue: effect } = group.promotion
  if (promotionType === SPECIAL_PRICE || effect === 'discount') return group.amount.minus(group.trueAmount)
  if (promotionType === FIXED_PRICE || effect === 'reduce') return promotionAmount(group, group.amount)
  return sum(group.giftLines.flatMap(({ skuList }) => skuList.map(({ amount }) => amount)))
}

function groupPromotion(says: Traits, group: GroupEvaluation) {
  const { id: promotionId, promotionType, name } = group.promotion
  const isSpecial = promotionType === SPECIAL_PRICE
  if (isSpecial ? !says.hasSpecialPrices : !group.isMet) return []
  return {
    promotionType,
    promotionId,
    ...(isSpecial && { promotionName: name ?? '' }),
    promotionAmount: amountOf(worth(group))
  }
}

/** Vouchers of the Douyin platform: what they take off, and what the backend needs to redeem them. */
export interface DouYinVouchers {
  promotionAmount: Amount
  promotionParam: object[]
}

/** Also of those that take nothing off: the backend redeems what is named here. */
const voucherPromotion = (vouchers?: DouYinVouchers) =>
  vouchers
    ? {
        promotionName: '抖音券',
        promotionType: DOUYIN_VOUCHERS,
        promotionAmount: amountOf(vouchers.promotionAmount),
        promotionParam: JSON.stringify(vouchers.promotionParam)
      }
    : []

export function orderPromotions(
  says: Traits,
  groups: GroupEvaluation[],
  chosen: { selectedCoupon: ChosenCoupon[]; scoreAmount: Amount; vouchers?: DouYinVouchers }
) {
  const coupons = couponPromotion(says, chosen.selectedCoupon)
  const points = pointsPromotion(chosen.scoreAmount)
  return [
    says.pointsComeFirst ? [points, coupons] : [coupons, points],
    groups.map((group) => groupPromotion(says, group)),
    says.hasVouchers ? voucherPromotion(chosen.vouchers) : []
  ].flat(2)
}

/** Only money off the whole group has to be shared out among its pieces, which the backend does. */
export const shouldCalcOrderGoodsPromotion = (groups: GroupEvaluation[]) =>
  groups.some(
    ({ isMet, promotion }) =>
      isMet && (promotion.promotionType === FIXED_PRICE || promotion.salesPromotionConditionValue === 'reduce')
  )
