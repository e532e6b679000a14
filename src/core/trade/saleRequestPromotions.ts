import { PROMOTION_TYPE } from '@/core/base/constants'
import { type Amount, cents, money, sum } from '@/core/base/money'
import { type ChosenCoupon, couponUiCanUse } from './amountDue'
import { promotionTraits } from './promotionKinds'
import type { Traits } from './saleRequestKinds'
import type { GroupEvaluation } from './types'

const { COUPON, CLIENT_POINT_AS_AMOUNT, DOUYIN_VOUCHERS } = PROMOTION_TYPE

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

function groupPromotion(says: Traits, group: GroupEvaluation) {
  const { id: promotionId, promotionType, name } = group.promotion
  const traits = promotionTraits(group.promotion)
  if (!traits || (traits.setsPrice ? !says.hasSpecialPrices : !group.isMet)) return []
  return {
    promotionType,
    promotionId,
    ...(traits.setsPrice && { promotionName: name ?? '' }),
    promotionAmount: amountOf(traits.worth(group))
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
  groups.some(({ isMet, promotion }) => isMet && promotionTraits(promotion)?.takesOff)
