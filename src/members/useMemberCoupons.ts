import { computed, ref } from 'vue'
import { type Coupon, getReceivedCouponList } from '@/api/members'
import type { Id } from '@/api/replies'
import { fromRows, usePagedList } from '@/widgets/lists/usePagedList'

/** To be used, used, expired: as the backend counts them. */
export const COUPON_STATUS = { OPEN: 1, USED: 3, OVER: 2 } as const
export type CouponStatus = (typeof COUPON_STATUS)[keyof typeof COUPON_STATUS]

/**
 * The coupons that one member has received, and the popup that shows them.
 *
 *   const coupons = useMemberCoupons(() => clientId)
 *   <member-coupon-popup v-bind="coupons.popup" @to-cash-register="useCoupon" />
 */
export function useMemberCoupons(clientId: () => Id) {
  const couponPopupVisible = ref(false)
  const couponStatus = ref<CouponStatus>(COUPON_STATUS.OPEN)
  const coupons = usePagedList<Coupon>((page) =>
    getReceivedCouponList({
      clientId: clientId(),
      page,
      status: couponStatus.value,
      supportDiscountCoupon: 1,
      supportExchangeCoupon: 1
    }).then(fromRows)
  )
  function switchCouponStatus(status: CouponStatus) {
    if (status === couponStatus.value) return
    couponStatus.value = status
    void coupons.restartList()
  }

  return {
    couponPopupVisible,
    /** The popup begins with the coupons that can be used now. */
    openCouponPopup() {
      couponStatus.value = COUPON_STATUS.OPEN
      couponPopupVisible.value = true
      void coupons.restartList()
    },
    popup: computed(() => ({
      visible: couponPopupVisible.value,
      'onUpdate:visible': (visible: boolean) => void (couponPopupVisible.value = visible),
      couponList: coupons.tableOption.list as Coupon[],
      status: couponStatus.value,
      loading: coupons.tableOption.loading,
      finished: coupons.finished,
      error: coupons.tableOption.fail,
      'onUpdate:error': (fail: boolean) => void (coupons.tableOption.fail = fail),
      onLoad: coupons.getList,
      onChangeStatus: switchCouponStatus
    }))
  }
}
