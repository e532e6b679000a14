import { computed, ref } from 'vue'
import { showAlert, showFail, showText } from '@/core/base/messages'
import { companySetting } from '@/core/store/companySettings'
import {
  adjustPoints,
  isCanUsePoint,
  maxScore,
  maxScoreAmount,
  type PointsAnswer,
  typeScore,
  typeScoreAmount
} from '@/core/trade/points'
import type { Due } from './due'

/** Points that the member pays with. */
export function usePoints({ header, customer, coupons, wipeZero }: Due) {
  const { pointsCashOutRule: rule } = customer
  const scoreAmountPopupVisible = ref(false)
  const pointDetailVisible = ref(false)
  const canUse = computed(() =>
    isCanUsePoint(Number(companySetting('notUsePointsWithCoupons')), coupons.selectedCoupon.value)
  )

  function take({ message, ...use }: PointsAnswer) {
    if (message) (use.score === undefined ? showFail : showText)(message)
    if (use.score === undefined) return
    header.update(use)
    wipeZero.resetWipeZero()
    wipeZero.autoWipeZeroRule()
  }

  /** On leaving either field. */
  function settleOnRule() {
    const adjusted = adjustPoints(rule.value, header.orderDetail.value)
    if (!adjusted) return
    const { message, ...use } = adjusted
    if (Number(use.scoreAmount) !== Number(header.orderDetail.value.scoreAmount)) wipeZero.resetWipeZero()
    header.update(use)
    showAlert(message)
  }

  return {
    scoreAmountPopupVisible,
    pointDetailVisible,
    maxScore: computed(() => maxScore(rule.value)),
    maxScoreAmount: computed(() => maxScoreAmount(rule.value)),
    /** The member's points may be taken for money. */
    clientPointCashEnabled: computed(() => customer.clientPointRule.value?.offsetState === 1),
    isCanUsePoint: canUse,
    openScoreAsAmountPopup: () => void (scoreAmountPopupVisible.value = true),
    handleScoreChange: (text: string) => take(typeScore(rule.value, text)),
    handleScoreAmountChange: (text: string) => take(typeScoreAmount(rule.value, text)),
    scoreBlurHandler: settleOnRule,
    scoreAmountBlurHandler: settleOnRule,
    hanldeClickScoreField() {
      if (!canUse.value) showText('已开启配置【积分抵现不与优惠券同时使用】，请取消优惠券或关闭该配置')
    },
    goToPointDetail: () => void (pointDetailVisible.value = customer.hasMember.value)
  }
}
export type Points = ReturnType<typeof usePoints>
