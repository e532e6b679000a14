/*
 * Undoes sales and returns, cancels coupons, and withdraws cashback that a sale has earned.
 * Withdrawing takes two calls: the first reports whether the member has already spent the cashback
 * and hands out the sale's version, and the second has to bring that version back. Both find the
 * sale through the receipt's number.
 */
import { needs, ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { undo } from '../shop/books.ts'
import { findMember, takeBack } from '../shop/ledgers.ts'
import type { Sale, Shop } from '../shop/types.ts'
import { giveBackVouchers } from '../shop/vouchers.ts'

/* Sales and returns are undone, and what they have earned their customers. */

const SALE = '/admin/inner/sale/'
const RECORD = '/admin/inner/finance/banlance/record/'

type UndoCall = Call<{ refundPlatformCoupon?: true }>
interface Receipt {
  businessSn: string
  optimisticLockVersion?: number
}

function destroy(kind: Sale['kind'], { shop, query, body }: UndoCall) {
  const document = undo(shop, query.ordersSn ?? '')
  if (document.kind !== kind) return refuse('找不到单据信息')
  // Vouchers are given back only on request; otherwise they stay as they are.
  if (body.refundPlatformCoupon) giveBackVouchers(shop, document as Sale)
  return ok()
}

/** The sale whose cashback was booked with this receipt. */
const soldWith = (shop: Shop, { businessSn }: Receipt) =>
  shop.documents.find((one): one is Sale => 'earned' in one && one.earned?.receiptSn === businessSn) ??
  refuse('找不到收款单')

export const undoing: Endpoints = {
  [`${SALE}wholesaleOrderDestroy.ac`]: needs(
    'wholesaleOrderDestroy',
    answers('destroyWholesaleOrder', (call: UndoCall) => destroy('sale', call))
  ),
  [`${SALE}rejectWholesaleOrderDestroy.ac`]: needs(
    'wholesaleRejectOrderDestroy',
    answers('destroyRejectWholesaleOrder', (call: UndoCall) => destroy('return', call))
  ),
  '/admin/coupon/cancelCouponUser.ac': needs(
    'couponManualSend',
    answers('cancelCouponUser', ({ shop, body }: Call<{ couponCodeList: string[] }>) => {
      const isMeant = ({ couponCode }: Shop['coupons'][number]) => body.couponCodeList.includes(couponCode)
      // One used coupon among those named refuses the whole request, before any is removed.
      if (shop.coupons.some((coupon) => isMeant(coupon) && coupon.usedBy)) refuse('优惠券已被使用，不能作废')
      // Codes that match no coupon are passed over silently.
      shop.coupons = shop.coupons.filter((coupon) => !isMeant(coupon))
      return ok()
    })
  ),
  // Cashback that the member has spent since can only be withdrawn knowingly.
  [`${RECORD}getDestroyReceiptableData.ac`]: answers('getDestroyReceiptableData', ({ shop, body }: Call<Receipt>) => {
    const { earned, memberId, version } = soldWith(shop, body)
    // A balance below the cashback counts as spent: 300 left of 500. An unknown member counts as
    // having 0.
    const isSpent = (findMember(shop, memberId)?.gift ?? 0) < earned!.cashback
    const object = { optimisticLockVersion: version }
    return isSpent ? { statusCode: 8010, content: '返现已被使用，是否继续撤销收款？', object } : ok(object)
  }),
  [`${RECORD}deleteReceipt.ac`]: needs(
    'clientFinanceManDelete',
    answers('deleteReceipt', ({ shop, body }: Call<Receipt>) => {
      const { earned, version } = soldWith(shop, body)
      // A sale that has changed since the first call has another version and is refused.
      if (body.optimisticLockVersion !== version) refuse('收款单信息不完整')
      if (earned!.isWithdrawn) refuse('收款单已撤销')
      takeBack(shop, body.businessSn)
      // Set after taking back, so a failure there leaves the receipt open; once set, it prevents a
      // second withdrawal.
      earned!.isWithdrawn = true
      return ok()
    })
  )
}
