import { getGoodsApplyCoupon } from '@/api/members'
import {
  calcOrderGoodsPromotionAmount,
  checkClientAllowUseCoupon,
  getOrderClientPointCashOffsetInfo
} from '@/api/register'
import { neededAnswer } from '@/core/base/backend/answer'
import { accepted, refused } from '@/core/base/backend/reply'
import { latest } from '@/core/base/latest'
import { money } from '@/core/base/money'
import { couponGoods, pointsQuestion } from '@/core/trade/offerQuestions'
import { calculationFields } from '@/core/trade/saleRequestForm'
import { shouldCalcOrderGoodsPromotion } from '@/core/trade/saleRequestPromotions'
import { companySetting } from '@/core/store/companySettings'
import { inStep } from './calculationTrace'
import type { Due } from './due'
import type { SaleRecord } from './saleRecord'

/** Several pieces are often scanned in a row. */
const GATHERING = 300

/** What the backend offers a member on this order: coupons, what promotions take off each piece, what points are worth. */
export function useOffers({
  cart,
  header,
  identity,
  customer,
  lookups,
  panels,
  coupons,
  amounts,
  wipeZero,
  goodsForMulPromotion,
  record
}: Due & { record: SaleRecord }) {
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
  const due = () => amounts.dueWithoutCoupons.value.minus(money(wipeZero.wipedByHand()))

  async function loadGoodsApplyCoupons(isAsked: () => boolean) {
    const fields = calculationFields(record.saleParts('calculation'))
    if (shouldCalcOrderGoodsPromotion(cart.newCartList.value)) {
      // Without it, coupons would be judged by what the goods cost before their promotions.
      const { object } = accepted(await calcOrderGoodsPromotionAmount(fields))
      if (!isAsked()) return
      goodsForMulPromotion.value = object?.goods ?? []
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
    coupons.offer(object ?? [], due())
  }

  /** The member's coupons for this order, and which of them it uses. */
  const getAvailableCoupons = (isAsked = asked(newestCoupons)) =>
    inStep('getAvailableCoupons', async () => {
      if (!customer.hasMember.value) return coupons.clearCouponData()
      const reply = await checkClientAllowUseCoupon({ ...document(), supportDiscountCoupon: 1 })
      if (!isAsked()) return
      // A no may come without a status; a refusal without an answer is none.
      if ((reply.statusCode ?? 1) !== 1 && typeof reply.object !== 'boolean') throw refused(reply)
      if (reply.object) await loadGoodsApplyCoupons(isAsked)
      else coupons.offer([], due())
    })

  /** What points are worth in this order with the coupons that are chosen. */
  async function loadPointsRule() {
    const isAsked = asked(newestPoints)
    customer.pointsCashOutRule.value = {}
    const { clientLevelId, score, clientItem } = customer.clientDetail.value
    const reply = await getOrderClientPointCashOffsetInfo({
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
    if (!isAsked()) return false
    if (reply.statusCode === 1) customer.pointsCashOutRule.value = reply.object ?? {}
    else if (customer.clientPointRule.value?.offsetState === 1) throw refused(reply)
    else {
      // Nobody loses what they couldn't have used.
      header.update({ score: 0, scoreAmount: 0 })
      wipeZero.followRule()
    }
    return true
  }

  // ---- At the register

  const wanted = neededAnswer('已选的优惠券', '继续将不使用优惠券。', identity.confirmed)
  const renew = async () => {
    const isAsked = asked(newestCoupons)
    await new Promise((resolve) => setTimeout(resolve, GATHERING))
    if (isAsked() && !panels.isFormShown.value) await getAvailableCoupons(isAsked)
  }

  return {
    getAvailableCoupons: () => getAvailableCoupons(),
    /** True once all is known, false when it has been asked for again. */
    async load(loadCoupons = true) {
      if (!customer.hasMember.value) {
        coupons.clearCouponData()
        return true
      }
      if (loadCoupons) {
        const isAsked = asked(newestCoupons)
        await getAvailableCoupons(isAsked)
        if (!isAsked()) return false
      }
      return inStep('getOrderClientPointCashOffsetInfo', loadPointsRule)
    },
    /** Whatever is still on its way is of no use any more. */
    stop() {
      newestCoupons()
      newestPoints()
    },

    /** The cart has changed: coupons that somebody wants go on counting, whether or not the form is opened again. */
    followCart() {
      if (customer.hasMember.value && !cart.isEmpty.value && coupons.areWanted())
        void lookups.track(wanted.ask(renew, () => {}))
      else wanted.forget()
    },
    /**
     * A held order was settled without a coupon. If it could have had one, a hand has dropped it, which holds; otherwise
     * its customer may just have gone to fetch what was missing. Nothing may join the order before that is known.
     */
    async noteDropped() {
      if (!customer.hasMember.value) return
      header.update({ chosenCoupons: [] })
      const { saleId } = identity
      const own = saleId.value
      const ask = async () => {
        await getAvailableCoupons()
        return coupons.wouldChoose(due())
      }
      await lookups.track(
        wanted.ask(
          ask,
          (isDropped) => void (isDropped || saleId.value !== own || header.update({ chosenCoupons: undefined }))
        )
      )
    },
    /** False when they couldn't be asked about, and the cashier doesn't go on without them. */
    areWantedKnown: wanted.mayGoOn
  }
}
export type Offers = ReturnType<typeof useOffers>
