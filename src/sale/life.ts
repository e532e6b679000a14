import { pick } from 'es-toolkit'
import { onScopeDispose } from 'vue'
import { on } from '@/core/base/events'
import { setLog } from '@/core/base/log'
import { showAlert } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { companyId } from '@/core/store/companySettings'
import { includeAuthority } from '@/core/store/rights'
import type { CartLine } from '@/core/trade/types'
import type { Begun } from './bundles/begun'
import { goodsSnsOf } from './cartPrices'
import { NOTHING_OF_MEMBER } from './header'
import { RIGHT_CONTENT_TYPE } from './panels'
import { clearPriceChangeLog } from '@/terms/priceChangeLog'
import { mayPutAway } from './payment/sentSales'
import { logStorehouse, type Warehouse } from './warehouse'

/** How a sale begins, and how the register gets ready for the next one. */
export function useLife({
  identity,
  panels,
  header,
  customer,
  lookups,
  cart,
  prices,
  cartPrices,
  promotions,
  customerChoice,
  vouchers,
  warehouse,
  rfid,
  backup
}: Begun) {
  /**
   * All that belongs to one sale goes in one turn: nobody sees half of it. Its id goes first: whatever watches that lets go
   * of this sale at once, and nobody takes its cart for one that was emptied by hand.
   */
  function clear({ keepRedeemed = false } = {}) {
    identity.renew()
    vouchers.clearDouYinCoupons(!keepRedeemed)
    clearPriceChangeLog()
    rfid.resetCaches()
    if (panels.mainContentType.value !== RIGHT_CONTENT_TYPE.GOODS) panels.switchMainContent(RIGHT_CONTENT_TYPE.GOODS)
    cart.clear()
    cartPrices.activeSkuItem.value = null
    customer.clear()
    header.setDocument()
    header.initOrderDetail()
  }

  backup.whenTaken(() => {
    clear()
    showAlert('这一单已在另一个窗口中打开，请在那里继续。')
    void customerChoice.applyDefaultClient()
  })

  async function takeStorehouse(source: string) {
    if (header.storehouse.value) return false
    await warehouse.ensureStorehouseLists(source)
    return warehouse.applyDefaultStorehouse()
  }

  /** The warehouse of the sale that was put aside, if it is still in use. */
  async function keepWarehouseOf(depot: Parameters<Warehouse['resolveStorehouseOption']>[0]) {
    await warehouse.ensureStorehouseLists('backup_ignore')
    const found = depot?.val ? warehouse.resolveStorehouseOption(depot) : null
    const fromBackupDepot = warehouse.applyStorehouse(found)
    const applied = fromBackupDepot || warehouse.applyDefaultStorehouse()
    const { storehouse } = header
    setLog('ali_retail_sale_backup_ignore', '', {
      applied,
      fromBackupDepot,
      hasStorehouse: Boolean(storehouse.value),
      hasDepot: Boolean(storehouse.value),
      storehouseVal: String(storehouse.value?.val ?? ''),
      storehouseText: (storehouse.value?.text ?? '').slice(0, 40),
      listCount: warehouse.enabledOrderStorehouses.value.length,
      ignoredDepotVal: String(depot?.val ?? ''),
      ignoredStoreId: String(depot?.storeId ?? ''),
      errorMsg: '',
      cid: companyId()
    })
  }

  /** Whoever sold here has signed out: what was still on its way is for nobody. */
  let isOver = false
  onScopeDispose(() => {
    isOver = true
    clearPriceChangeLog()
  })

  /** Offers the unsold sale; true when it is back. */
  async function restore() {
    // What is added before the answer would take the unsold sale's place.
    const unlock = backup.hasUnsoldSale() ? panels.lock('正在打开收银台，请稍候') : () => {}
    try {
      header.update({ depot: null })
      vouchers.clearDouYinCoupons(true)
      // Whoever needs them waits for them.
      void vouchers.loadCouponAccountConfig()
      const appliedBeforeBackup = await takeStorehouse('init')
      return isOver ? undefined : { ...(await backup.restoreBackupSaleOrder()), appliedBeforeBackup }
    } finally {
      unlock()
    }
  }

  /** What the shop offers this customer. */
  const askOffers = () =>
    Promise.allSettled([
      promotions.getSalesPromotionList(),
      customerChoice.loadApplyCoupons(),
      // Pieces keep their prices; one that changes its promotion has to know the others.
      prices.updateAllGoodsPrice(goodsSnsOf(cart.cartList.value))
    ])
  // The till may be back from a power cut before its network.
  onScopeDispose(on('signedIn', () => void (promotions.isKnown.value || askOffers())))

  async function begin() {
    const answer = await restore()
    if (!answer || isOver) return
    const { restored, ignored, appliedBeforeBackup } = answer
    appStore.commit('dirty/REMOVE_REFRESH_ROUTE', 'CashRegister')
    if (restored) {
      // One that is out of use goes as it does from any sale.
      const found = warehouse.resolveStorehouseOption(header.orderDetail.value.depot)
      if (found) header.update({ depot: pick(found, ['val', 'text', 'storeId']) })
      // Who may not choose anybody for it needs the company's choice, which may be another one by now.
      if (customer.isChosen.value || includeAuthority('clientView')) return void askOffers()
    }
    if (ignored !== undefined) await keepWarehouseOf(ignored)
    if (!header.storehouse.value) {
      const appliedAfter = await takeStorehouse('init_after_backup')
      logStorehouse({
        source: 'init_after_backup',
        appliedBeforeBackup,
        appliedAfter,
        hasStorehouse: Boolean(header.storehouse.value),
        hasDepot: Boolean(header.storehouse.value),
        listCount: warehouse.enabledOrderStorehouses.value.length
      })
    }
    if (!customer.isChosen.value) await customerChoice.applyDefaultClient()
  }
  let beginning: Promise<void> | undefined
  /**
   * The first showing since the sign-in: an unsold sale is offered, else a new one begins. Whoever leaves meanwhile and
   * comes back finds the same beginning.
   */
  const init = () => (beginning ??= lookups.track(begin()).finally(() => (beginning = undefined)))
  // After a power cut the unsold sale may come later than the register.
  const beginAgain = async () => {
    // What has been scanned or held is on its way into the sale that is at the till.
    await lookups.allAnswered()
    if (isOver || panels.busyWith.value || !cart.isEmpty.value || !backup.hasUnsoldSale()) return
    appStore.commit('dirty/ADD_REFRESH_ROUTE', 'CashRegister')
    void init()
  }
  onScopeDispose(on('workPutBack', beginAgain))

  return {
    init,
    takeStorehouse,

    /** 清空重开. What the platform has redeemed for this customer pays the next try. */
    async resetSaleData() {
      clear({ keepRedeemed: true })
      await customerChoice.applyDefaultClient()
    },
    /** 清空 */
    async clearAllData() {
      if (!panels.mayChange()) return
      if (vouchers.mustStay()) return
      // A piece that came while this is asked would be deleted with the rest.
      const unlock = panels.lock('请先确认是否清空商品')
      const own = identity.saleId.value
      try {
        const question = { title: '提示', message: '确认清空已选择的商品吗？', danger: true }
        if (!(await identity.confirmed(question))) return
        if (!(await mayPutAway(own, '清空')) || !identity.isAtTill(own)) return
      } finally {
        unlock()
      }
      await this.resetSaleData()
    },

    /**
     * A sale has been sold or held: the till is ready for the next customer at once. What the next sale may start with is
     * remembered first.
     */
    async finish(remember: () => Promise<unknown> = async () => {}) {
      clear()
      void remember().catch(() => {})
      await customerChoice.applyDefaultClient()
    },
    /** A sale was paid while goods were added to it: these are a new one, for the same customer. */
    goOnWith(goods: CartLine[]) {
      identity.renew()
      vouchers.clearDouYinCoupons(true)
      header.setDocument()
      header.update({ ...NOTHING_OF_MEMBER, wipeZero: '', salerInfo: undefined })
      customerChoice.applyDefaultSaler()
      cart.change(() => goods)
      backup.saveBackupSaleOrder()
    }
  }
}
export type Life = ReturnType<typeof useLife>
