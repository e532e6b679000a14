import { type Amount, cents, Decimal, isGiven, money, sum } from '@/core/base/money'
import type { DouYinVouchers } from './saleRequestPromotions'

/* Vouchers that customers have bought on the Douyin platform. */

export interface DouYinCertificate {
  certificateId: string | number
  encryptedCode: string
  name: string
  startTime?: number
  expireTime?: number
  /** Face value, and the part of it that lowers the amount due: all of it unless told otherwise. */
  promotionAmount: Amount
  couponDiscountAmount?: Amount
  truePayAmount?: Amount
  /** Once the voucher is redeemed. */
  verifyId?: string
}

/** What was bought at once: vouchers of one kind. */
export interface VoucherOrder {
  orderId: string
  certificateList: DouYinCertificate[]
  code?: string
  encryptedData?: string
  verifyToken: string
  poiId?: string
  comStoreId?: string | number
}

const OF_FIRST = [
  'name',
  'startTime',
  'expireTime',
  'promotionAmount',
  'couponDiscountAmount',
  'truePayAmount'
] as const

/** An order of which a sale uses the first so many vouchers. What one of them is worth is the first one's. */
export interface DouYinCouponRecord extends VoucherOrder, Pick<DouYinCertificate, (typeof OF_FIRST)[number]> {
  quantity: number
  /** How many this sale may use. */
  maxQuantity: number
}

type Use = Pick<DouYinCouponRecord, 'quantity' | 'maxQuantity'>

/** The one shape of a record, wherever the order comes from. It holds a voucher at least. */
export function couponRecord(order: VoucherOrder, { quantity, maxQuantity }: Use): DouYinCouponRecord {
  const first = order.certificateList[0]!
  const ofFirst = Object.fromEntries(OF_FIRST.map((name) => [name, first[name]])) as Pick<
    DouYinCertificate,
    (typeof OF_FIRST)[number]
  >
  return { ...order, ...ofFirst, quantity, maxQuantity }
}

export const usedCertificates = ({ certificateList, quantity }: DouYinCouponRecord) =>
  certificateList.slice(0, Math.max(0, Number(quantity) || 0))

export const verifiedCount = ({ certificateList }: VoucherOrder) =>
  certificateList.filter(({ verifyId }) => verifyId).length

type Worth = Pick<DouYinCertificate, 'promotionAmount' | 'couponDiscountAmount'>
const discountPart = ({ couponDiscountAmount, promotionAmount }: Worth) =>
  isGiven(couponDiscountAmount) ? couponDiscountAmount : promotionAmount

/** What the vouchers take off, and what the platform pays the shop for them. */
export function voucherAmounts(records: DouYinCouponRecord[]) {
  const used = records.flatMap(usedCertificates)
  const promotionAmount = cents(sum(used.map(discountPart)))
  const faceAmount = cents(sum(used.map((one) => one.promotionAmount)))
  return {
    promotionAmount: promotionAmount.toNumber(),
    faceAmount: faceAmount.toNumber(),
    receivedAmount: Decimal.max(0, faceAmount.minus(promotionAmount)).toNumber()
  }
}

/** What the platform would pay if so many vouchers of one order were used. */
export const receivedWithQuantity = (records: DouYinCouponRecord[], orderId: string, quantity: number) =>
  cents(
    sum(
      records.map((record) =>
        Decimal.max(0, money(record.promotionAmount).minus(money(discountPart(record)))).times(
          record.orderId === orderId ? quantity : record.quantity
        )
      )
    )
  ).toNumber()

/** How many vouchers of this worth an order can take. */
export const mostVouchers = ({ certificateList }: VoucherOrder, worth: Amount, finalTotalAmount: Amount) =>
  money(worth).gt(0)
    ? Math.min(Math.max(0, money(finalTotalAmount).divToInt(money(worth)).toNumber()), certificateList.length)
    : certificateList.length

/** What requests say of them. */
export const requestedVouchers = (records: DouYinCouponRecord[]): DouYinVouchers => ({
  promotionAmount: voucherAmounts(records).promotionAmount,
  promotionParam: records.map((record) => {
    const { code, encryptedData, verifyToken, orderId, poiId, comStoreId } = record
    const certificateList = usedCertificates(record)
    return { code, encryptedData, verifyToken, orderId, poiId, comStoreId, certificateList }
  })
})
