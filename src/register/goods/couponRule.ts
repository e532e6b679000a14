import type { Coupon } from '@/api/members'

/** What a coupon promises: 满100减10, 满100打9折, 礼品券. */
export function couponRule({ promotionType, minConsume, benifitAmount, discount }: Coupon, currency = '') {
  if (promotionType === 'reduce') return `满${currency}${minConsume}减${currency}${benifitAmount}`
  if (promotionType === 'discount') return `满${currency}${minConsume}打${discount}折`
  return promotionType === 'exchange' ? '礼品券' : ''
}
