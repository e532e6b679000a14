import { addBalance } from './ledgers.ts'
import { nextId, paper } from './papers.ts'
import type { Cents, Sale, Shop } from './types.ts'

/* What members get back for buying: money for their balance, and a coupon. */

const DAY = 86_400_000
export const CASHBACK = { from: 10_000, percent: 2 }
export const COUPON = { from: 30_000, name: '回头客满200减20', benefit: 20, minConsume: 200, days: 30 }

export const rebatesFor = (due: Cents) => ({
  cashback: due < CASHBACK.from ? 0 : Math.floor((due * CASHBACK.percent) / 100),
  coupons: due < COUPON.from ? 0 : 1
})

export const rebateCoupon = () => ({
  couponName: COUPON.name,
  promotionType: 'reduce',
  benifitAmount: COUPON.benefit,
  minConsume: COUPON.minConsume,
  validBegin: Date.now(),
  validEnd: Date.now() + COUPON.days * DAY,
  isUseOfflineStore: 1,
  isUseWechatShop: 1,
  superimposed: 0,
  statues: 1
})

/** How the numbers of these receipts begin. */
export const CASHBACK_RECEIPT = 'FX'
/** The cashback has a receipt of its own: it can be taken back by itself. */
export function giveRebates(shop: Shop, sale: Sale) {
  if (!sale.wanted || !sale.memberId) return
  const earned = rebatesFor(sale.due)
  const cashback = sale.wanted.cashback ? earned.cashback : 0
  const couponCodes = sale.wanted.coupons && earned.coupons ? [`FQ${nextId(shop)}`] : []
  if (!cashback && !couponCodes.length) return
  const receipt = cashback ? paper(shop, CASHBACK_RECEIPT) : undefined
  if (receipt) addBalance(shop, receipt, sale.memberId, 0, cashback)
  for (const couponCode of couponCodes)
    shop.coupons.push({ ...rebateCoupon(), couponCode, couponId: 3, memberId: sale.memberId })
  sale.earned = { receiptSn: receipt?.sn, cashback, couponCodes }
}
