import { computed, ref, shallowRef } from 'vue'
import type { OrderCoupon } from '@/api/members'
import { showText } from '@/core/base/messages'
import { money } from '@/core/base/money'
import { couponUiCanUse, sumUsableCoupons } from '@/core/trade/amountDue'
import { isCanUseCoupon as mayJoinPoints } from '@/core/trade/points'
import { companySetting } from '@/core/store/companySettings'
import type { Begun } from '../bundles/begun'

/** A member's coupon for this order. */
export interface SaleCoupon extends OrderCoupon {
  /** What the picker makes of the backend's verdict. */
  uiCanUse?: boolean
}

export function useCoupons({ header }: Begun) {
  const couponList = shallowRef<SaleCoupon[]>([])
  const selectedCoupon = shallowRef<SaleCoupon[]>([])
  const couponVisible = ref(false)
  /** Codes that a held order had been given, as far as the backend still allows them. */
  const draftSaveCouponCode = shallowRef<string[]>([])

  const usable = computed(() => sumUsableCoupons(selectedCoupon.value))
  const isCanUseCoupon = computed(() =>
    mayJoinPoints(Number(companySetting('notUsePointsWithCoupons')), header.orderDetail.value)
  )

  return {
    couponList,
    selectedCoupon,
    couponVisible,
    draftSaveCouponCode,
    isCanUseCoupon,
    /** What stands in the coupon row. */
    couponDesc: computed(() => {
      const [first] = couponList.value
      if (!first) return '无优惠券'
      const { count, benifitAmount } = usable.value
      if (!count && !money(first.shortage).isZero()) return `还差￥${first.shortage}，减￥${first.benifitAmount ?? 0}`
      const [chosen] = selectedCoupon.value
      if (count === 1 && chosen?.promotionType === 'discount')
        return `满￥${chosen.minConsume ?? 0}打${chosen.discount}折`
      return `已选${count}张优惠券,共优惠${benifitAmount.toString()}元`
    }),
    specialColors: computed(() => couponList.value.length > 0 && usable.value.count > 0),

    /** What the member can use on this order: the coupons that a held order had, else the first. */
    offer(coupons: OrderCoupon[]) {
      couponList.value = coupons.map((coupon) => ({ ...coupon, uiCanUse: Boolean(coupon.isCanUse) }))
      const held = header.orderDetail.value.ordersSn ? draftSaveCouponCode.value : []
      const again = couponList.value.filter((coupon) => held.includes(coupon.couponCode) && couponUiCanUse(coupon))
      selectedCoupon.value = again.length ? again : couponList.value.slice(0, 1)
    },
    clearCouponData() {
      if (selectedCoupon.value.length) selectedCoupon.value = []
      if (couponList.value.length) couponList.value = []
    },
    openCouponPopup() {
      if (isCanUseCoupon.value) couponVisible.value = true
      else showText('已开启配置【积分抵现不与优惠券同时使用】，请清空积分抵扣或关闭该配置')
    }
  }
}
export type Coupons = ReturnType<typeof useCoupons>
