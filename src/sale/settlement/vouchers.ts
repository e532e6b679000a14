import { computed } from 'vue'
import type { Amount } from '@/core/base/money'
import type { DouYinVouchers } from '@/core/trade/saleRequestPromotions'

/** What vouchers of the Douyin platform take off this order and have already paid of it. No screen enters them yet. */
export function useVouchers() {
  const vouchers = computed((): DouYinVouchers | undefined => undefined)
  return {
    vouchers,
    douYinPromotionQuantity: computed(() => 0),
    douYinPromotionAmount: computed((): Amount => vouchers.value?.promotionAmount ?? 0),
    douYinReceivedAmount: computed((): Amount => 0)
  }
}
export type Vouchers = ReturnType<typeof useVouchers>
