import type { Id } from '@/api/replies'

/** What the user wants undone along with a document. */
export interface RevokeOptions {
  /** The vouchers that paid for it are given back. */
  refundPlatformCoupon?: true
  /** Coupons that it earned lose their value. */
  voidCouponGift?: true
  /** Cashback that it earned is taken back. */
  recoverCashback?: true
  /** What that takes. */
  precursor: {
    couponCodeList: string[]
    receiptSn: string
    consumeBackBalanceStatus: number | null
    clientId: Id
  }
}
