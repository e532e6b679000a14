import { ref, shallowRef } from 'vue'
import type { PromotionCalcGoods } from '@/api/register'

export type PromotionCalcStatus = 'idle' | 'loading' | 'success' | 'failed'

/** What the backend works out for a member's order: coupons, what promotions take off each piece, points. */
export function useCalculation() {
  const promotionCalcStatus = ref<PromotionCalcStatus>('idle')
  const gettingPromotion = ref(false)
  const lastPromotionCalcTraceId = ref(0)
  const goodsForMulPromotion = shallowRef<PromotionCalcGoods[]>([])

  return {
    promotionCalcStatus,
    gettingPromotion,
    lastPromotionCalcTraceId,
    goodsForMulPromotion,
    async getAvailableCoupons() {},
    async getOrderOffsetInfo(_loadCoupons = true) {},
    async loadSalePromotionInfo(_run: { source?: 'toSalesForm' | 'retry' } = {}) {},
    retryLoadPromotion() {},
    /** Whatever is still being worked out is of no use any more. */
    stop() {}
  }
}
export type Calculation = ReturnType<typeof useCalculation>
