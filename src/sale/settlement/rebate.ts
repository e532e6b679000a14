import { computed, ref, shallowRef } from 'vue'
import type { ConsumeBackResult } from '@/api/register'
import { isGiven, moneyText } from '@/core/base/money'
import { consumeBackRuleText } from '@/core/trade/rebates'
import type { Cart } from '../cart'

/** What the sale will earn the member: money back, or coupons. */
export function useRebate({ cart }: { cart: Cart }) {
  const result = shallowRef<ConsumeBackResult>({})
  const back = computed(() => result.value.consumeBackAmountResult)
  const gift = computed(() => result.value.consumeBackCouponResult)
  /** The cashier's answers; they stay from sale to sale. */
  const consumeRebateEnabled = ref(true)
  const consumeCouponGiftEnabled = ref(true)

  const rebateDetailPopupVisible = ref(false)
  const rebateDetailPopupType = ref<'rebate' | 'couponGift'>('rebate')

  const showRebateCashbackRow = computed(() => Boolean(back.value))
  const showRebateCouponGiftRow = computed(() => Boolean(gift.value))
  const previewRebateCashbackAmount = computed(() => {
    const { rebateAmount, cashbackAmount, consumeBackAmount } = result.value
    const amounts = back.value ? [back.value.consumeBackAmount] : [rebateAmount, cashbackAmount, consumeBackAmount]
    return amounts.find(isGiven) ?? null
  })
  const previewCouponGiftList = computed(() => gift.value?.couponList ?? [])

  return {
    consumeRebateEnabled,
    consumeCouponGiftEnabled,
    showRebateCashbackRow,
    showRebateCouponGiftRow,
    rebateDetailPopupVisible,
    rebateDetailPopupType,
    previewRebateCashbackAmount,
    previewCouponGiftList,
    previewCouponRuleVO: computed(() => gift.value?.couponRuleVO ?? null),
    previewCouponGiftResultObj: computed(() => gift.value ?? null),
    previewCouponGiftInfo: computed(() => ({
      ruleHint: result.value.couponGiftInfo?.ruleHint || result.value.ruleHint || ''
    })),
    rebateCellCashbackHint: computed(() =>
      previewRebateCashbackAmount.value === null ? '' : `返现${moneyText(previewRebateCashbackAmount.value)}`
    ),
    rebateCellCouponCountHint: computed(() =>
      previewCouponGiftList.value.length ? `赠送${previewCouponGiftList.value.length}张` : ''
    ),
    rebateDetailConsumeAmountText: computed(() => {
      const counted = rebateDetailPopupType.value === 'rebate' ? back.value : gift.value
      return moneyText(
        isGiven(counted?.consumeAmount) ? counted.consumeAmount : cart.cartListAmount.value.totalTrueAmount
      )
    }),
    rebateDetailRebateRuleDesc: computed(
      () => (back.value && consumeBackRuleText(back.value.consumeBackPromotion, back.value)) || '--'
    ),
    rebatePopupGoodsList: computed((): RebateGoodsRow[] => []),
    openRebateDetailPopup(mode: 'rebate' | 'couponGift') {
      rebateDetailPopupType.value = mode
      rebateDetailPopupVisible.value = true
    },
    /** The cashier's answers, as far as the sale earns anything. */
    rebateAnswers: () => ({
      ...(showRebateCashbackRow.value && { consumeBackBalanceStatus: consumeRebateEnabled.value }),
      ...(showRebateCouponGiftRow.value && { consumeBackCouponStatus: consumeCouponGiftEnabled.value })
    }),
    /** Asks anew, a moment after the last change. */
    fetchConsumeBackResult() {}
  }
}
export type Rebate = ReturnType<typeof useRebate>

/** Goods that count for the money back. */
export interface RebateGoodsRow {
  id?: number | string
  name: string
  goodsSn: string
  spec: string
  quantity?: number
  amount: string
  imagine: string
}
