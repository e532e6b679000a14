import { computed, ref, shallowRef } from 'vue'
import type { OrderCoupon } from '@/api/members'
import { showText } from '@/core/base/messages'
import { type Amount, money } from '@/core/base/money'
import { couponUiCanUse, sumUsableCoupons } from '@/core/trade/amountDue'
import { couponsInUse } from '@/core/trade/couponChoice'
import { isCanUseCoupon as mayJoinPoints } from '@/core/trade/points'
import { companySetting } from '@/core/store/companySettings'
import type { Begun } from '../bundles/begun'

/** A member's coupon for this order. */
export interface SaleCoupon extends OrderCoupon {
  /** What the picker makes of the backend's verdict. */
  uiCanUse?: boolean
}

const codesOf = (coupons: SaleCoupon[]) => coupons.map(({ couponCode }) => couponCode)

export function useCoupons({ header, identity }: Begun) {
  const couponList = shallowRef<SaleCoupon[]>([])
  /** The coupons in use. Which ones are wanted, whatever the cart allows just now, stands in the header. */
  const selectedCoupon = shallowRef<SaleCoupon[]>([])
  const couponVisible = ref(false)
  /** The coupon that the cashier adds goods for, until there are enough. */
  const aimedAt = shallowRef<{ saleId: string; couponCode: string }>()
  const aim = () => (aimedAt.value?.saleId === identity.saleId.value ? [aimedAt.value.couponCode] : [])
  const wanted = () => {
    const { reachedCoupons = [], chosenCoupons, draftSaveCouponCode = [] } = header.orderDetail.value
    return [...reachedCoupons, ...(chosenCoupons ?? draftSaveCouponCode)]
  }
  /** Wanted coupons that can't be used, as they were told last. */
  let toldLost = ''

  const usable = computed(() => sumUsableCoupons(selectedCoupon.value))
  const isCanUseCoupon = computed(() =>
    mayJoinPoints(Number(companySetting('notUsePointsWithCoupons')), header.orderDetail.value)
  )

  /** A hand's choice: for this sale and its member, it stays. */
  function choose(chosen: SaleCoupon[]) {
    selectedCoupon.value = chosen
    aimedAt.value = undefined
    header.update({ chosenCoupons: codesOf(chosen), reachedCoupons: undefined })
  }

  return {
    couponList,
    selectedCoupon,
    couponVisible,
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

    choose,
    /** What can't be used yet, until its goods are in the cart. */
    aimAt: ({ couponCode }: SaleCoupon) => void (aimedAt.value = { saleId: identity.saleId.value, couponCode }),
    /** Somebody wants coupons, which have to be asked about anew when the cart changes. */
    areWanted: () => wanted().length > 0 || aim().length > 0,

    /** Left alone, the till would choose one that is worth something. */
    wouldChoose: (due: Amount) =>
      couponsInUse(couponList.value, { mayJoinPoints: isCanUseCoupon.value, due }).some(couponUiCanUse),
    /** What the member can use on this order. `due` is what it costs without them. */
    offer(coupons: OrderCoupon[], due: Amount) {
      couponList.value = coupons.map((coupon) => ({ ...coupon, uiCanUse: Boolean(coupon.isCanUse) }))
      const room = { mayJoinPoints: isCanUseCoupon.value, due }
      const inUseOf = (chosen: string[]) => couponsInUse(couponList.value, { ...room, chosen })
      if (inUseOf(aim()).length) {
        header.update({ reachedCoupons: aim() })
        aimedAt.value = undefined
      }

      const { reachedCoupons = [], chosenCoupons: chosen, draftSaveCouponCode: held } = header.orderDetail.value
      const reached = inUseOf(reachedCoupons)
      selectedCoupon.value = reached.length ? reached : couponsInUse(couponList.value, { ...room, chosen, held })
      const inUse = codesOf(selectedCoupon.value.filter(couponUiCanUse))
      const lost = (reached.length ? [] : wanted()).filter((code) => !inUse.includes(code)).join()
      if (lost && lost !== toldLost) showText('已选的优惠券不能用于现在的订单，请核对优惠券')
      toldLost = lost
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
