import { debounce } from 'es-toolkit'
import { ref, watch } from 'vue'
import { getClientPointBaseConfigInfo } from '@/api/members'
import { SILENT } from '@/api/rows'
import { latest } from '@/core/base/latest'
import { showFail, showText } from '@/core/base/messages'
import { money } from '@/core/base/money'
import type { PointsUse } from '@/core/trade/points'
import { type CalculationRun, clearSubmitBlocked, measureCalcStep, salePromotionCalcLogEnd } from './calculationTrace'
import type { Due } from './due'
import type { Offers } from './offers'

export type PromotionCalcStatus = 'idle' | 'loading' | 'success' | 'failed'

/** While the form is open: what a member's order costs with all that the backend offers, and what if that can't be had. */
export function useCalculation({
  identity,
  cart,
  header,
  customer,
  coupons,
  wipeZero,
  customerChoice,
  offers,
  runGetAvailableBalance
}: Due & {
  offers: Offers
  runGetAvailableBalance: () => Promise<void>
}) {
  const promotionCalcStatus = ref<PromotionCalcStatus>('idle')
  const promotionRetryCount = ref(0)
  /** The run under way, 0 for none. */
  const lastPromotionCalcTraceId = ref(0)
  /** What is due may still change: 收银 waits. */
  const gettingPromotion = ref(false)
  const newestWork = latest()
  function startWork() {
    gettingPromotion.value = customer.hasMember.value
    return newestWork()
  }
  const endWork = (isNewest: () => boolean) => void (isNewest() && (gettingPromotion.value = false))
  let runs = 0
  const newestOffers = latest()

  async function loadBasePointConfig(isStale: () => boolean) {
    // A walk-in has no points: that their service is out concerns nobody.
    const { statusCode, object } = await getClientPointBaseConfigInfo(customer.hasMember.value ? undefined : SILENT)
    if (statusCode === 1 && !isStale()) header.update({ asAmountPromotionId: object?.id })
  }

  /** Points that were to be used when nobody could tell what they are worth: the next try brings them back. */
  let pointsLeftOut: PointsUse | undefined
  function bringPointsBack() {
    // Others may have been typed since.
    if (pointsLeftOut && !Number(header.orderDetail.value.score)) header.update(pointsLeftOut)
    pointsLeftOut = undefined
  }

  /** How often the offers have failed: each time, none of those that had come counts any more. */
  let failures = 0
  async function loadOffers(loadCoupons = true): Promise<void> {
    if (loadCoupons) bringPointsBack()
    const before = failures
    // What points are worth says nothing of coupons that have failed.
    if (!(await offers.load(loadCoupons)) || !loadCoupons || promotionCalcStatus.value !== 'failed') return
    // Another request has failed meanwhile, and taken these coupons out again, or the points.
    if (failures > before) return loadOffers()
    promotionCalcStatus.value = 'success'
  }

  /** None of the offers counts, until the next try. After a second one the cashier may go on without them. */
  async function fail(isStale: () => boolean) {
    failures++
    const { score, scoreAmount } = header.orderDetail.value
    if (!money(score).isZero()) pointsLeftOut = { score, scoreAmount }
    coupons.clearCouponData()
    customer.pointsCashOutRule.value = {}
    header.update({ score: 0, scoreAmount: 0 })
    wipeZero.followRule()
    promotionCalcStatus.value = 'failed'
    showFail('优惠计算失败，请点击「重新计算优惠」')
    if (!promotionRetryCount.value) return
    const goesOn = await identity.confirmed({
      title: '提示',
      message: '优惠仍然无法计算，继续收银将不使用会员的优惠券和积分抵现。是否继续？',
      confirmButtonText: '继续收银'
    })
    if (!goesOn || isStale() || promotionCalcStatus.value !== 'failed') return
    pointsLeftOut = undefined
    promotionCalcStatus.value = 'success'
  }

  async function loadSalePromotionInfo({ source = 'toSalesForm' }: Partial<Pick<CalculationRun, 'source'>> = {}) {
    const traceId = ++runs
    lastPromotionCalcTraceId.value = traceId
    const isStale = () => traceId !== runs
    const isMemberRun = customer.hasMember.value
    const run: CalculationRun = {
      traceId,
      source,
      begin: Date.now(),
      durations: {},
      clientId: customer.clientDetail.value.id ?? '',
      cartList: cart.cartList.value,
      retryCount: promotionRetryCount.value
    }
    if (isMemberRun) promotionCalcStatus.value = 'loading'
    const isNewestWork = startWork()
    const steps = {
      getClientDetail: customerChoice.refreshMember,
      getBasePointConfig: () => loadBasePointConfig(isStale),
      getOrderOffsetInfo: loadOffers
    }
    let failing: Promise<void> | undefined
    try {
      for (const [name, step] of Object.entries(steps)) {
        await measureCalcStep(run.durations, name, () => step())
        if (isStale()) return
      }
      wipeZero.followRule()
      // The calculation may have been asked for again meanwhile, and that may have failed.
      if (isMemberRun && promotionCalcStatus.value !== 'failed') {
        promotionCalcStatus.value = 'success'
        promotionRetryCount.value = 0
      }
      salePromotionCalcLogEnd(run)
    } catch (error) {
      if (isStale()) return
      if (isMemberRun) failing = fail(isStale)
      salePromotionCalcLogEnd(run, { error })
    }
    endWork(isNewestWork)
    await Promise.all([failing, runGetAvailableBalance()])
  }

  /** After a change of coupons, discount or member. */
  async function getOrderOffsetInfo(mayHaveNewCoupons = true) {
    // Where the offers have failed, there are none to go on with.
    const loadCoupons = mayHaveNewCoupons || promotionCalcStatus.value === 'failed'
    const isLast = newestOffers()
    // Without coupons nothing changes but what points are worth: that doesn't answer for coupons still on their way.
    const isNewest = loadCoupons ? startWork() : isLast
    try {
      await loadOffers(loadCoupons)
      if (loadCoupons && isNewest()) wipeZero.followRule()
    } catch (error) {
      console.error(error)
      if (isNewest()) void fail(() => !isNewest())
    }
    if (loadCoupons) endWork(isNewest)
  }

  return {
    promotionCalcStatus,
    gettingPromotion,
    lastPromotionCalcTraceId,
    getAvailableCoupons: offers.getAvailableCoupons,
    loadSalePromotionInfo,
    getOrderOffsetInfo,
    /** Resolves as soon as nothing is being worked out. */
    async ended() {
      while (promotionCalcStatus.value === 'loading' || gettingPromotion.value)
        await new Promise((resolve) => watch([promotionCalcStatus, gettingPromotion], resolve, { once: true }))
    },
    /** "重新计算优惠" */
    retryLoadPromotion: debounce(() => {
      if (promotionCalcStatus.value === 'loading') return
      promotionRetryCount.value++
      if (promotionRetryCount.value >= 3) showText('网络异常，请检查网络连接')
      void loadSalePromotionInfo({ source: 'retry' })
    }, 300),
    /** Whatever is still being worked out is of no use any more. */
    stop() {
      runs++
      newestOffers()
      offers.stop()
      clearSubmitBlocked(lastPromotionCalcTraceId.value)
      lastPromotionCalcTraceId.value = 0
      promotionCalcStatus.value = 'idle'
      newestWork()
      gettingPromotion.value = false
      promotionRetryCount.value = 0
      pointsLeftOut = undefined
    }
  }
}
export type Calculation = ReturnType<typeof useCalculation>
