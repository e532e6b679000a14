import { delay } from 'es-toolkit'
import { ref } from 'vue'
import { getWholesaleOrder, type SaleOrderDetail } from '@/api/documents'
import { type HeldOrderRow, saveWholesaleOrdersDraft } from '@/api/register'
import { tellFailure, yesTo } from '@/core/base/backend/answer'
import { NOT_SENT } from '@/core/base/backend/reply'
import { ORDER_STATE } from '@/core/base/constants'
import { isSameId } from '@/core/base/ids'
import { showFail, showMask, showSuccess, showText } from '@/core/base/messages'
import { isGiven, money } from '@/core/base/money'
import { rematchHeldSku } from '@/core/trade/candidates'
import { skuKey, updateCartSkuPrices, withoutSold } from '@/core/trade/cart'
import { methodTraits } from '@/core/trade/paymentKinds'
import { skusLeftOut } from '@/core/trade/promotionGroup'
import type { SaleParts } from '@/core/trade/saleRequest'
import { heldOrderFields } from '@/core/trade/saleRequestForm'
import type { CartLine, CartSku, SalesPromotionDTO } from '@/core/trade/types'
import { mayOrTell } from '@/core/store/rights'
import type { Paid } from '../bundles/paid'
import { goodsSnsOf, skusToMatch, untilCurrent } from '../cartPrices'
import { heldChoices } from './heldChoices'
import {
  cartOf,
  couponsOf,
  hasLostCoupons,
  headerOf,
  isSettledWithoutCoupon,
  vouchersOf,
  withGiftPromotions
} from './heldOrderRecord'
import { RIGHT_CONTENT_TYPE } from '../panels'
import type { SentPayment } from '../payment/sentPayment'
import { forgetHeld, saleIdOf, sentSales } from '../payment/sentSales'
import { clearPriceChangeLog } from '@/terms/priceChangeLog'

/** The second tap of a finger that means one: the till is empty by then, and the button would open the list. */
const DOUBLE_TAP = 300

const NOT_HELD = '该单据已失效，请刷新挂单列表'
const NO_PROMOTION = { promotionActivity: {}, promotionOptOut: true }

/** 挂单 and 取单: a sale waits on the backend while its customer fetches another size. */
export function useHeldOrders({
  identity,
  panels,
  header,
  customer,
  cart,
  cartPrices,
  prices,
  promotions,
  skuPopup,
  customerChoice,
  vouchers,
  settlement,
  payment,
  life,
  rfid
}: Paid) {
  const isHolding = ref(false)

  const defaultAccount = () =>
    customer.usableAccounts.value.find(({ settlementMethod }) => !methodTraits(settlementMethod).isBalance)

  // ---- 挂单

  function whyNotHeld() {
    if (cart.isEmpty.value) return '请选择商品'
    if (!header.storehouse.value) return '请选择仓库'
    if (!header.orderDetail.value.saler.id) return '请选择销售员'
    const due = settlement.amounts.finalTotalAmount.value
    if (!isGiven(due)) return '请输入实收金额'
    if (money(due).lt(0)) return '实收金额不能小于0'
    return settlement.payLines.payAmountList.value.length || defaultAccount() ? '' : '请选择结算账户'
  }

  /** The cashier has made the price, or has taken something off the whole order. */
  function isOwnPrice({ clientPointState, retailPriceArea }: CartLine, sku: CartSku) {
    const { price, truePrice } = prices.getSkuPrice({ ...sku, clientPointState, retailPriceArea }, { silent: true })
    return !money(price).eq(money(sku.price)) || !money(truePrice).eq(money(sku.truePrice))
  }

  /** Goods that miss the condition of their promotion can't keep it, but a price of their own. */
  async function mayGiveUpPromotions() {
    const left = new Set(cart.newCartList.value.flatMap(skusLeftOut))
    if (!left.size) return true
    const message = '未成功参与活动的商品，挂单时将无法保留活动信息'
    if (!(await identity.confirmed({ title: '提示', message, confirmButtonText: '确认挂单' }))) return false
    const ownPrices = cart.cartList.value.flatMap((line) =>
      line.skuList
        .filter((sku) => left.has(sku) && isOwnPrice(line, sku))
        .map((sku) => ({ ...sku, ...NO_PROMOTION, clientPointState: line.clientPointState }))
    )
    try {
      await cartPrices.leavePromotions(left)
    } catch (error) {
      tellFailure(error)
      return false
    }
    cart.change((list) => ownPrices.reduce(updateCartSkuPrices, list))
    return true
  }

  /** What was sent before may be on the list already: there the cashier can see it. */
  async function mayHold() {
    if (await payment.mayPay()) return true
    if (sentSales.of(identity.saleId.value).some(({ isHeld }) => isHeld)) {
      settlement.closeSalesForm()
      panels.mainContentType.value = RIGHT_CONTENT_TYPE.DRAFT
    }
    return false
  }

  async function hold(parts: SaleParts) {
    const sent = await sentSales.send(
      payment.present(settlement.payLines.payAmountList.value, { isHeld: true }),
      () => saveWholesaleOrdersDraft(heldOrderFields(parts)),
      ({ statusCode }) => ({ end: statusCode === 1 ? 'done' : 'refused' })
    )
    if (sent.end === 'unknown') return
    if (sent.end === 'refused') {
      // Deleted or changed elsewhere: the next try is a new document.
      if (sent.reply.statusCode !== NOT_SENT) header.setDocument()
      return showFail(sent.reply.content || '挂单失败')
    }
    const attempt = sent.note
    showSuccess('挂单成功')
    // A phone that still pays for the document pays for what it held then.
    const isOther = ({ cartList }: SentPayment) =>
      withoutSold(attempt.cartList, cartList).length || withoutSold(cartList, attempt.cartList).length
    for (const sent of sentSales.of(attempt.recordId))
      if (isOther(sent)) sentSales.know(sent, { heldAmount: attempt.amount })
    // In one go with the end of its note: a browser that is killed between them would offer it again.
    payment.clearBooked(attempt)
  }

  async function holdSale() {
    await rfid.stopAndApply()
    if (rfid.state.usedRfid) return showFail('当前单据包含唯一码商品，不支持挂单，请重新开单')
    if (!(await customerChoice.isSaleKnown())) return
    if (!customer.isChosen.value) return showFail('请选择散客或会员！')
    // Without a coupon that was still on its way, the order would come back as one whose customer wants none. It is asked
    // about for the cart as it is before any goods leave their promotion.
    await settlement.calculation.ended()
    if (!(await mayHold()) || !(await mayGiveUpPromotions())) return
    if (!(await settlement.offers.areWantedKnown())) return
    const reason = whyNotHeld()
    if (reason) return showFail(reason)
    const parts = settlement.saleParts('held', { defaultAccountId: defaultAccount()?.id })
    const { chosenCoupons, reachedCoupons, ordersSn } = header.orderDetail.value
    // An order that has its number is known by that: see saleIdOf.
    const saleId = !ordersSn && sentSales.of(identity.saleId.value).length ? identity.saleId.value : undefined
    const areCouponsUnknown = settlement.calculation.promotionCalcStatus.value === 'failed'
    const choices = { chosenCoupons, reachedCoupons, saleId, areCouponsUnknown }
    heldChoices.note(customer.clientDetail.value.id, cart.cartList.value, choices)
    await Promise.all([hold(parts), delay(DOUBLE_TAP)])
  }

  async function holdOrShowHeld() {
    skuPopup.visible.value = false
    if (isHolding.value) return
    if (panels.busyWith.value) return showText(panels.busyWith.value)
    if (cart.isEmpty.value) return panels.switchMainContent(RIGHT_CONTENT_TYPE.DRAFT)
    if (!mayOrTell('wholesaleOrdersSaveDraft', '您的权限不足，请联系贵公司负责人授权', showFail)) return
    const unlock = panels.lock('正在挂单，请稍候', { endsSale: identity.stillThis() })
    isHolding.value = true
    try {
      await holdSale()
    } finally {
      isHolding.value = false
      unlock()
    }
  }

  // ---- 取单

  /** What it costs now and which promotion it joins, if that still runs. */
  function matched(line: CartLine, held: CartSku, candidates: Map<string, SalesPromotionDTO[]>) {
    if (line.isCodeLess) return { sku: held, isReplaced: false }
    const { clientPointState, retailPriceArea } = line
    const today = prices.getSkuPrice({ ...held, clientPointState, retailPriceArea }, { silent: true })
    const sku = { ...held, clientItemPrice: today.clientItemPrice, storePrice: today.storePrice }
    if (sku.isGift) return { sku, isReplaced: false }
    const { change, needsPrice, isReplaced } = rematchHeldSku(sku, candidates.get(skuKey(sku)))
    const joined = { ...sku, ...change }
    return { sku: needsPrice ? prices.repriced(line, joined) : joined, isReplaced }
  }

  async function goodsOf({ orderGoods }: SaleOrderDetail) {
    const lines = cartOf(orderGoods ?? [])
    const asked = skusToMatch(lines)
    void promotions.getSalesPromotionList().catch(() => {})
    const candidates = await untilCurrent(async () => {
      const [found] = await Promise.all([promotions.candidatesOf(asked), prices.updateAllGoodsPrice(goodsSnsOf(lines))])
      return found
    })
    let isReplaced = false
    const cartList = lines.map((line) => ({
      ...line,
      skuList: line.skuList.map((held) => {
        const match = matched(line, held, candidates)
        isReplaced ||= match.isReplaced
        return match.sku
      })
    }))
    return { cartList: withGiftPromotions(cartList), isReplaced }
  }

  /**
   * Accounts that this shop no longer has are left out; the vouchers' own follows from them. What each was to pay holds
   * for the sum that it was dealt from.
   */
  function paymentOf({ order, saleCombinedPays }: SaleOrderDetail) {
    const isSameSum = money(order?.finalAmount).eq(money(settlement.amounts.finalTotalAmount.value))
    return (saleCombinedPays ?? []).flatMap(({ accountId, amount }) => {
      const account = customer.usableAccounts.value.find(({ id }) => isSameId(id, accountId))
      if (!account || isSameId(vouchers.douYinLockedSystemAccountId.value, accountId)) return []
      const { id, name, settlementMethod } = account
      return { id, name, settlementMethod, ...(isSameSum && { amount }) }
    })
  }

  /** Coupons count at once, for goods that cost what they did; the form asks anew what they are worth. */
  function takeCoupons(detail: SaleOrderDetail) {
    const costsTheSame = money(detail.order?.trueTotalAmount).eq(money(cart.cartListAmount.value.totalTrueAmount))
    if (costsTheSame) settlement.coupons.selectedCoupon.value = couponsOf(detail)
    if (hasLostCoupons(detail)) showText('挂单时使用的优惠券已不能使用，请核对优惠券')
  }

  async function takeBack(detail: SaleOrderDetail, { clientId }: HeldOrderRow) {
    clearPriceChangeLog()
    // A customer may still be paying for the held order by phone.
    const saleId = saleIdOf(detail.order.ordersSn)
    if (saleId) identity.resume(saleId)
    const isStill = identity.stillThis()
    header.orderDetail.value = headerOf(detail)
    await customerChoice.takeMember(Number(clientId) ? clientId : undefined)
    await vouchers.take(vouchersOf(detail))
    const { cartList, isReplaced } = await goodsOf(detail)
    // The customer has paid meanwhile, which has been told: nothing of it stays for the next one.
    if (!isStill()) return life.finish()
    const held = heldChoices.take(customer.clientDetail.value.id, cartList)
    if (held.saleId && sentSales.of(held.saleId).some(({ paidBy }) => !paidBy)) identity.resume(held.saleId)
    header.update({ chosenCoupons: held.chosenCoupons, reachedCoupons: held.reachedCoupons })
    cart.change(() => cartList)
    forgetHeld(cart.cartList.value)
    takeCoupons(detail)
    header.update({ payment: [...paymentOf(detail), ...header.orderDetail.value.payment] })
    if (isReplaced) showText('单据内商品参加的活动已失效,已为您更新到新活动状态')
    const isDropped = !held.chosenCoupons && !held.areCouponsUnknown && isSettledWithoutCoupon(detail)
    if (isDropped) await settlement.offers.noteDropped()
  }

  return {
    isHolding,
    holdOrShowHeld,

    /** A held order into the empty register: whole, or not at all. */
    async takeHeldOrder(row: HeldOrderRow) {
      if (!panels.mayChange()) return
      // Redeemed vouchers belong to a customer who is still here.
      if (vouchers.hasVerifiedCoupons()) return showText('存在已核销的抖音券，无法取单，请先收银或撤销')
      const unlock = panels.lock('挂单载入中，请稍候')
      const closeMask = showMask('挂单载入中...')
      try {
        // What was scanned just before would be lost among the order's goods.
        await cartPrices.allPriced()
        if (!cart.isEmpty.value) return showText('请先挂单或清空当前商品，再取单')
        const detail = await yesTo(getWholesaleOrder({ ordersSn: row.ordersSn }), NOT_HELD)
        if (!detail) return
        const { order, orderGoods } = detail
        // Another terminal may have sold it: its number then stands for a sale.
        const isHeld = order && (order.state ?? ORDER_STATE.DRAFT) === ORDER_STATE.DRAFT
        if (!isHeld || !orderGoods?.length) return showFail(NOT_HELD)
        await takeBack({ ...detail, order, orderGoods }, row)
        panels.switchMainContent(RIGHT_CONTENT_TYPE.GOODS)
      } catch (error) {
        // Half of it would be sold as if it were all. The list stays for another try.
        void life.finish()
        panels.mainContentType.value = RIGHT_CONTENT_TYPE.DRAFT
        tellFailure(error, '挂单载入失败，请重试')
      } finally {
        closeMask()
        unlock()
      }
    }
  }
}
