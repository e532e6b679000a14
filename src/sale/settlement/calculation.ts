import { debounce } from 'es-toolkit'
import { ref } from 'vue'
import { getClientPointBaseConfigInfo, getGoodsApplyCoupon } from '@/api/members'
import {
  calcOrderGoodsPromotionAmount,
  checkClientAllowUseCoupon,
  getOrderClientPointCashOffsetInfo
} from '@/api/register'
import { latest } from '@/core/base/latest'
import { showFail, showText } from '@/core/base/messages'
import { couponGoods, pointsQuestion } from '@/core/trade/offerQuestions'
import { calculationFields } from '@/core/trade/saleRequestForm'
import { shouldCalcOrderGoodsPromotion } from '@/core/trade/saleRequestPromotions'
import { companySetting } from '@/core/store/companySettings'
import {
  type CalculationRun,
  clearSubmitBlocked,
  inStep,
  measureCalcStep,
  salePromotionCalcLogEnd
} from './calculationTrace'
import type { Due } from './due'
import type { SaleRecord } from './saleRecord'

export type PromotionCalcStatus = 'idle' | 'loading' | 'success' | 'failed'

/** What the backend works out for a member's order: coupons, what promotions take off each piece, points. */
export function useCalculation({
  cart,
  header,
  customer,
  coupons,
  wipeZero,
  goodsForMulPromotion,
  member,
  record,
  runGetAvailableBalance
}: Due & {
  record: SaleRecord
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
    const isNewest = newestWork()
    gettingPromotion.value = customer.hasMember.value
    return () => void (isNewest() && (gettingPromotion.value = false))
  }
  let runs = 0

  const memberId = () => customer.clientDetail.value.id
  const newestCoupons = latest()
  const newestPoints = latest()
  /** A reply is of use to the member and cart that it was asked for, until it has been asked for again. */
  function asked(newest: typeof newestCoupons) {
    const [isNewest, id, cartList] = [newest(), memberId(), cart.cartList.value]
    return () => isNewest() && id === memberId() && cartList === cart.cartList.value
  }

  const document = () => {
    const { ordersSn, depot } = header.orderDetail.value
    return {
      clientId: memberId()!,
      ...(ordersSn && { orderSn: ordersSn }),
      ...(depot?.storeId != null && { storeId: depot.storeId })
    }
  }

  async function loadGoodsApplyCoupons(isAsked: () => boolean) {
    const fields = calculationFields(record.saleParts('calculation'))
    if (shouldCalcOrderGoodsPromotion(cart.newCartList.value)) {
      const { statusCode, object } = await calcOrderGoodsPromotionAmount(fields)
      if (!isAsked()) return
      if (statusCode === 1 && object) goodsForMulPromotion.value = object.goods ?? []
    } else goodsForMulPromotion.value = []

    const { statusCode, object, content } = await getGoodsApplyCoupon({
      ...document(),
      superimposedCoupon: true,
      supportDiscountCoupon: 1,
      supportExchangeCoupon: 1,
      goodsList: couponGoods(cart.cartList.value, goodsForMulPromotion.value),
      subPromotionAmountFlag: true
    })
    if (!isAsked()) return
    if (statusCode !== 1)
      await inStep('getGoodsApplyCoupon', () => Promise.reject(new Error(content || 'getGoodsApplyCoupon failed')))
    coupons.offer(object ?? [])
  }

  /** The member's coupons for this order; the first one is chosen. */
  const getAvailableCoupons = (isAsked = asked(newestCoupons)) =>
    inStep('getAvailableCoupons', async () => {
      if (!customer.hasMember.value) return coupons.clearCouponData()
      const { object: mayUse } = await checkClientAllowUseCoupon({ ...document(), supportDiscountCoupon: 1 })
      if (!isAsked()) return
      if (mayUse) await loadGoodsApplyCoupons(isAsked)
      else coupons.clearCouponData()
    })

  /** What points are worth in this order with the coupons that are chosen. */
  async function loadPointsRule() {
    const isAsked = asked(newestPoints)
    customer.pointsCashOutRule.value = {}
    const { clientLevelId, score, clientItem } = customer.clientDetail.value
    const { statusCode, object } = await getOrderClientPointCashOffsetInfo({
      storeId: header.storeId.value,
      clientLevelId,
      score,
      clientItem,
      ...pointsQuestion(
        cart.cartList.value,
        cart.newCartList.value,
        coupons.selectedCoupon.value,
        goodsForMulPromotion.value,
        companySetting('notUsePoints')
      )
    })
    if (!isAsked()) return
    if (statusCode === 1) customer.pointsCashOutRule.value = object ?? {}
    else {
      header.update({ score: 0, scoreAmount: 0 })
      wipeZero.followRule()
    }
    if (promotionCalcStatus.value === 'failed') promotionCalcStatus.value = 'success'
  }

  async function loadOffers(loadCoupons = true) {
    if (!customer.hasMember.value) return coupons.clearCouponData()
    if (loadCoupons) {
      const isAsked = asked(newestCoupons)
      await getAvailableCoupons(isAsked)
      if (!isAsked()) return
    }
    await inStep('getOrderClientPointCashOffsetInfo', loadPointsRule)
  }

  async function loadBasePointConfig(isStale: () => boolean) {
    const { statusCode, object } = await getClientPointBaseConfigInfo()
    if (statusCode === 1 && !isStale()) header.update({ asAmountPromotionId: object?.id })
  }

  function dropOffers() {
    coupons.clearCouponData()
    customer.pointsCashOutRule.value = {}
    header.update({ score: 0, scoreAmount: 0 })
    wipeZero.followRule()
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
      clientId: memberId() ?? '',
      cartList: cart.cartList.value,
      retryCount: promotionRetryCount.value
    }
    if (isMemberRun) promotionCalcStatus.value = 'loading'
    const endWork = startWork()
    const steps = {
      getClientDetail: member.refreshClientInfo,
      getBasePointConfig: () => loadBasePointConfig(isStale),
      getOrderOffsetInfo: loadOffers
    }
    try {
      for (const [name, step] of Object.entries(steps)) {
        await measureCalcStep(run.durations, name, () => step())
        if (isStale()) return
      }
      wipeZero.followRule()
      if (isMemberRun) {
        promotionCalcStatus.value = 'success'
        promotionRetryCount.value = 0
      }
      salePromotionCalcLogEnd(run)
    } catch (error) {
      if (isStale()) return
      if (isMemberRun) {
        dropOffers()
        promotionCalcStatus.value = 'failed'
        showFail('优惠计算失败，请点击「重新计算优惠」')
      }
      salePromotionCalcLogEnd(run, { error })
    }
    endWork()
    await runGetAvailableBalance()
  }

  /** After a change of coupons, discount or member; a failure leaves the form as it is. */
  async function getOrderOffsetInfo(loadCoupons = true) {
    // Without coupons nothing changes but what points are worth.
    const endWork = loadCoupons ? startWork() : () => {}
    await loadOffers(loadCoupons).catch((error) => console.error(error))
    endWork()
  }

  return {
    promotionCalcStatus,
    gettingPromotion,
    lastPromotionCalcTraceId,
    getAvailableCoupons: () => getAvailableCoupons(),
    loadSalePromotionInfo,
    getOrderOffsetInfo,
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
      newestCoupons()
      newestPoints()
      clearSubmitBlocked(lastPromotionCalcTraceId.value)
      lastPromotionCalcTraceId.value = 0
      promotionCalcStatus.value = 'idle'
      newestWork()
      gettingPromotion.value = false
      promotionRetryCount.value = 0
    }
  }
}
export type Calculation = ReturnType<typeof useCalculation>
