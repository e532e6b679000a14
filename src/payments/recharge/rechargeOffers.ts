import type { MemberCardChargeConfig } from '@/api/members'
import { dayjs } from '@/core/base/time'

/** An offer as the popup shows it; the first of the list stands for none of them. */
export type RechargeOffer = MemberCardChargeConfig & { label: string }
type OfferedCoupon = NonNullable<MemberCardChargeConfig['couponList']>[number]

export const NO_OFFER = { id: 0, rechargeAmount: 0, label: '不参与活动' }

/** Received already, none left, expired. */
const REFUSED = [1, 2, 3]
const day = (time?: number) => (time ? dayjs(time).format('YYYY.MM.DD') : '')

function labelOf(offer: MemberCardChargeConfig) {
  const { rechargeAmount, giftAmount, giftScore, couponList } = offer
  const coupons = (couponList ?? []).filter(({ couponStatus = 0 }) => !REFUSED.includes(couponStatus))
  return [
    `充${rechargeAmount}`,
    offer.giftAmountStatus ? `送${giftAmount ?? 0}` : '',
    giftScore && offer.giftScoreStatus ? `+${giftScore}积分` : '',
    ...(offer.giftCoupon && offer.giftCouponStatus ? coupons.map(({ shareTitle }) => `+${shareTitle ?? ''}优惠券`) : [])
  ].join('')
}

/** The offers in the order of their amounts, led by the choice of none. */
export function listOffers(offers: MemberCardChargeConfig[]): RechargeOffer[] {
  const sorted = offers
    .map((offer) => ({ ...offer, label: labelOf(offer) }))
    .sort((a, b) => a.rechargeAmount - b.rechargeAmount)
  return sorted.length ? [NO_OFFER, ...sorted] : []
}

/** The highest offer that the amount reaches; nothing below the first. */
export const offerFor = (offers: RechargeOffer[], amount: number) =>
  offers.filter(({ id, rechargeAmount }) => id !== NO_OFFER.id && rechargeAmount <= amount).pop()

export const isCouponGiven = ({ couponStatus }: OfferedCoupon) => !couponStatus
export const validity = ({ validBegin, validEnd }: OfferedCoupon) => `${day(validBegin)} - ${day(validEnd)}`
export const whyNot = ({ couponStatus = 0 }: OfferedCoupon) => ['', '重复领取', '数量不足', '已过期'][couponStatus]
