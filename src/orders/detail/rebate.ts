import type { ConsumeBackRecord, SaleOrderDetail } from '@/api/documents'
import { isGiven, money } from '@/core/base/money'
import { fromJson } from '@/core/base/text'
import type { RevokeOptions, UndoChoices } from '@/widgets/documents/undoOrder'
import type { DetailRow } from './detailRow'

const listIn = (value: unknown): unknown[] => {
  const list = typeof value === 'string' ? fromJson(value) : value
  return Array.isArray(list) ? list : []
}
/** An empty status is 0, a missing one is none. */
const statusOf = ({ consumeBackBalanceStatus: status }: ConsumeBackRecord) =>
  status === undefined ? undefined : Number(status)

/** What a document has earned its customer, and what of it can still be taken back. */
export function rebateInfo(record?: ConsumeBackRecord | null) {
  const { discountAmount, giftAmount, awardCoupon, consumeBackCouponUserList } = record ?? {}
  const valid = listIn(consumeBackCouponUserList).length
  const awardCouponCount = listIn(awardCoupon).length
  const hasCashBack = [discountAmount, giftAmount].some((amount) => !money(amount).isZero())
  const status = record ? statusOf(record) : undefined
  return {
    discountAmount: money(discountAmount).toNumber(),
    giftAmount: money(giftAmount).toNumber(),
    hasCashBack,
    awardCouponCount,
    hasAwardCoupon: awardCouponCount > 0,
    revokedCouponCount: Math.max(0, awardCouponCount - valid),
    balanceStatusText: status === 0 ? '已撤销' : '',
    showDestroyVoidCouponOption: valid > 0,
    showDestroyRecoverCashbackOption: hasCashBack && status === 1
  }
}

/** What undoing a document takes, with what it has earned. */
export function revokeOptions(
  choices: UndoChoices,
  { order, consumeBackPromotionRecord }: Pick<SaleOrderDetail, 'order' | 'consumeBackPromotionRecord'>,
  row: DetailRow
): RevokeOptions {
  const { consumeBackCouponUserList, receiptSn, consumeBackBalanceStatus: status } = consumeBackPromotionRecord ?? {}
  return {
    ...choices,
    precursor: {
      couponCodeList: (consumeBackCouponUserList ?? []).map(({ couponCode }) => couponCode).filter(Boolean),
      receiptSn: receiptSn ?? '',
      consumeBackBalanceStatus: isGiven(status) ? status : null,
      clientId: order.clientId ?? row.clientId
    }
  }
}
