import { omit } from 'es-toolkit'
import { shallowRef } from 'vue'
import { setErrorAliLog } from '@/core/base/log'
import { showSpinnerAfter, showText } from '@/core/base/messages'
import { discountOrder } from '@/core/trade/cart'
import { skusLeftOut } from '@/core/trade/promotionGroup'
import type { CartLine } from '@/core/trade/types'
import { appStore } from '@/core/store'
import { keptFromForm, type OrderDetail } from '../header'
import { RIGHT_CONTENT_TYPE } from '../panels'
import type { Accounts } from './accounts'
import type { Calculation } from './calculation'
import type { Due } from './due'
import type { Offers } from './offers'
import { missingTagsAccepted } from './missingTags'

const SETTLING = '正在结算，请稍候'

/** Records of cart and header never change, so nothing has to be copied. */
interface Snapshot {
  cartList: CartLine[]
  orderDetail: OrderDetail
}

/** From the cart to the sale form, and back. */
export function useFormOpening({
  identity,
  panels,
  header,
  customer,
  cart,
  cartPrices,
  lookups,
  customerChoice,
  vouchers,
  accounts,
  wipeZero,
  calculation,
  offers,
  rfid,
  backup
}: Due & { accounts: Accounts; calculation: Calculation; offers: Offers }) {
  /** The sale at 结算, of the form that was opened last. */
  const original = shallowRef<Snapshot | null>(null)

  cartPrices.reachThrough((change) => {
    const before = original.value
    if (!panels.isFormShown.value || !before) return cart.change(change)
    const cartList = change(before.cartList)
    original.value = { ...before, cartList }
    cart.change(() => discountOrder(cartList, header.orderDetail.value.discount))
  })

  const refusal = () => {
    if (cart.isEmpty.value) return '请选择商品'
    // What is being asked for isn't missing.
    if (lookups.areRunning()) return ''
    if (!header.storehouse.value) return '请选择仓库'
    return customer.isChosen.value ? '' : '请选择会员'
  }

  /** Ends a reading round; one that can't be ended holds nobody up. */
  const finishReading = () =>
    rfid
      .stopAndApply()
      .catch((error) => {
        setErrorAliLog('rfid-sale', { action: 'settle-stop-fail', errMsg: String(error).slice(0, 200) })
      })
      .finally(showSpinnerAfter(500, SETTLING))

  /** Goods that miss the condition of their promotion leave it, or are sold as they are. */
  async function settlePromotions() {
    const left = new Set(cart.newCartList.value.flatMap(skusLeftOut))
    if (!left.size) return
    const isStill = identity.stillThis()
    const isRepriced =
      appStore.state.customConfig.isHideRefreshSalePromotion ||
      (await identity.confirmed({
        title: '提示',
        message: '存在商品未成功参加活动，是否将对应商品选为不参与活动并刷新价格？',
        confirmButtonText: '刷新价格',
        cancelButtonText: '直接出售',
        closeOnClickOverlay: true
      }))
    if (!isStill()) return
    if (!isRepriced) return void (cart.isDirectSale.value = true)

    await cartPrices.leavePromotions(left).catch(() => void (cart.isDirectSale.value = true))
  }

  async function mayBeSettled() {
    await finishReading()
    if (!(await rfid.takeUnsold())) return false
    // Scanned goods whose price nobody could tell have left the cart again.
    if (!(await customerChoice.isSaleKnown())) return false
    const refused = refusal()
    if (refused) showText(refused)
    return !refused && (await missingTagsAccepted(identity, rfid))
  }

  async function toSalesForm() {
    if (!panels.mayChange()) return
    const refused = refusal()
    if (refused) return showText(refused)
    // The form gets what is typed from here on.
    panels.typedEarly.take()
    const unlock = panels.lock(SETTLING)
    const isStill = identity.stillThis()
    try {
      // The copy tells, too, that tags are to be read.
      if (!(await mayBeSettled())) return void (isStill() && backup.saveBackupSaleOrder())
      await settlePromotions()
    } finally {
      unlock()
    }
    // The sale's customer has paid by phone meanwhile.
    if (!isStill() || cart.isEmpty.value) return
    original.value = { cartList: cart.cartList.value, orderDetail: header.orderDetail.value }
    // The copy stays as it is now, too.
    backup.saveBackupSaleOrder()
    cartPrices.activeSkuItem.value = null
    accounts.preselect()
    panels.switchMainContent(RIGHT_CONTENT_TYPE.FORM)
    wipeZero.autoWipeZeroRule()
    vouchers.askAgain()
    void calculation.loadSalePromotionInfo()
  }

  /**
   * Header and cart as they were at 结算. Who has sold it and the choice of coupons stay, and what backend and vouchers
   * have brought since.
   */
  function restore({ cartList, orderDetail: before }: Snapshot, keepCart: boolean) {
    const now = header.orderDetail.value
    const { ordersSn, saler, salerInfo } = now
    // A document that the backend knows keeps the accounts that were chosen, but not what each was to pay.
    const accounts = ordersSn ? now.payment.map((account) => omit(account, ['amount'])) : before.payment
    const payment = [
      ...accounts.filter(({ isSystemManaged }) => !isSystemManaged),
      ...now.payment.filter(({ isSystemManaged }) => isSystemManaged)
    ]
    header.orderDetail.value = { ...before, ...keptFromForm(now), saler, salerInfo, payment }
    if (!keepCart) cart.change(() => cartList)
    if (!ordersSn) return
    header.update({ score: 0, scoreAmount: 0, wipeZero: '' })
    wipeZero.autoWipeZeroRule()
  }

  /** Back to the goods, with the cart as it was at 结算 unless it is to stay as it is now. */
  function closeSalesForm(keepCart = false) {
    const before = original.value
    if (!panels.isFormShown.value || !before) return
    panels.switchMainContent(RIGHT_CONTENT_TYPE.GOODS)
    restore(before, keepCart)
    // What the form was still asking for, or couldn't have, counts at the register as well.
    offers.followCart()
  }

  return {
    /** Nothing unless the form is shown. */
    originalCartList: () => (panels.isFormShown.value ? original.value?.cartList : undefined),
    toSalesForm,
    closeSalesForm,
    /** 取消. What is being booked or held is finished first. */
    cancelSalesForm: () => (panels.busyWith.value ? showText(panels.busyWith.value) : closeSalesForm())
  }
}
