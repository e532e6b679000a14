import { onScopeDispose, watch } from 'vue'
import { whenOnShow } from '@/core/base/pages/navigation'
import { beforePageGoes } from '@/core/base/kept/pageEnd'
import { openWindows, thisWindow } from '@/core/base/kept/windows'
import { currentUserId } from '@/core/store/userSettings'
import { setErrorAliLog } from '@/core/base/log'
import { confirmed, showText } from '@/core/base/messages'
import type { Served } from './bundles/served'
import { renumberCodeless } from './codeless'
import { keptFromForm } from './header'
import { mayPutAway, sentSales } from './payment/sentSales'
import type { RfidReading } from './rfid/reading'
import { type UnsoldSale, unsoldSales } from './unsoldSales'

/** Row and total come first; a copy a moment later is early enough for a battery that dies. */
const PAUSE = 50

/**
 * The sale that isn't sold yet, kept on this device for its user. It follows every change of the cart and goes only with
 * the end of that very sale. While the sale form is shown, the copy stays the cart as it was at 结算.
 */
export function useBackup({
  identity,
  cart,
  cartPrices,
  header,
  customer,
  panels,
  vouchers,
  rfid
}: Served & { rfid: RfidReading }) {
  // Whoever signs in next has a register, and a copy, of their own.
  const userId = currentUserId()
  const isSignedIn = () => currentUserId() === userId
  // What this register writes after its user has signed out is free for their next login.
  const ownWindow = thisWindow()
  let waiting: ReturnType<typeof setTimeout> | undefined
  let kept: UnsoldSale | undefined
  /** The sale that this window has stored last, if it had goods. */
  let storedSale: string | undefined

  const tags = () => (rfid.rfidEntryVisible.value ? rfid.dumpUnicodes() : undefined)
  const present = (): UnsoldSale => ({
    cartList: cart.cartList.value,
    orderDetail: header.orderDetail.value,
    depotOfTill: header.depotOfTill(),
    clientDetail: customer.clientDetail.value,
    clientText: customer.clientText.value,
    clientPointRule: customer.clientPointRule.value,
    rfidUnicodes: tags(),
    pricesDue: cartPrices.due()
  })

  /** A storage that is full keeps the copy before; the sale goes on. */
  function saveBackupSaleOrder() {
    clearTimeout(waiting)
    waiting = undefined
    if (!panels.isFormShown.value || !kept) kept = present()
    const saleId = identity.saleId.value
    kept = {
      ...kept,
      orderDetail: { ...kept.orderDetail, ...keptFromForm(header.orderDetail.value) },
      // Chosen in the form.
      douYinCouponMap: [...vouchers.couponMap.value],
      saleId,
      window: ownWindow
    }
    try {
      unsoldSales.keep(userId, { ...kept, saleId })
      storedSale = kept.cartList.length ? saleId : undefined
    } catch (error) {
      setErrorAliLog('saveBackupSaleOrder', { error: String(error) })
    }
  }
  function clearBackupSaleOrder(saleId = identity.saleId.value) {
    clearTimeout(waiting)
    waiting = kept = undefined
    if (!isElsewhere(saleId)) unsoldSales.remove(userId, saleId)
  }

  /** Another window has taken it up, and may have ended it since. */
  const isElsewhere = (saleId = identity.saleId.value) =>
    storedSale === saleId && unsoldSales.of(userId).find((one) => one.saleId === saleId)?.window !== ownWindow
  let taken = () => {}
  const look = () => void (isElsewhere() && taken())
  const hear = ({ key }: StorageEvent) => void (key?.includes('backupSaleOrder') && look())
  window.addEventListener('storage', hear)
  // What happened while this window was asleep it may not be told.
  window.addEventListener('pageshow', look)
  document.addEventListener('visibilitychange', look)
  onScopeDispose(() => {
    window.removeEventListener('storage', hear)
    window.removeEventListener('pageshow', look)
    document.removeEventListener('visibilitychange', look)
  })

  // With the sale, its copy ends.
  watch(identity.saleId, (_now, before) => clearBackupSaleOrder(before), { flush: 'sync' })
  function follow() {
    // Without goods there is nothing to lose, but what was removed mustn't come back.
    if (!cart.isEmpty.value || kept) waiting ??= setTimeout(saveBackupSaleOrder, PAUSE)
  }
  watch([cart.cartList, header.orderDetail, customer.clientDetail, customer.clientText, vouchers.couponMap], follow)
  // The tag of a piece that was there before it changes nothing else. Watched on its own: beside shallow refs, each reading
  // of the same tags would count as a change.
  watch(() => JSON.stringify(tags()), follow)
  const saveAtOnce = () => void (waiting && saveBackupSaleOrder())
  beforePageGoes(saveAtOnce)
  onScopeDispose(saveAtOnce)

  /** Unsold sales of this user that no open window has in its hands. */
  const left = (isOpen = (owner?: string) => owner === thisWindow()) =>
    unsoldSales.of(userId).filter(({ window: owner }) => !isOpen(owner))

  /** Copies of older versions only have the sale's own. */
  const depotOfTillIn = ({ depotOfTill, orderDetail }: UnsoldSale) =>
    depotOfTill === undefined ? (orderDetail?.depot ?? null) : depotOfTill

  function bringBack(stored: UnsoldSale & { saleId: string }) {
    identity.resume(stored.saleId)
    sentSales.adopt(stored.saleId)
    customer.clientDetail.value = stored.clientDetail ?? {}
    customer.clientText.value = stored.clientText
    customer.clientPointRule.value = stored.clientPointRule ?? null
    const ofTill = depotOfTillIn(stored)
    if (ofTill) header.chooseDepot(ofTill)
    header.update(stored.orderDetail)
    vouchers.couponMap.value = new Map(stored.douYinCouponMap)
    cart.change(() => renumberCodeless(stored.cartList))
    if (rfid.rfidEntryVisible.value && stored.rfidUnicodes) rfid.restoreUnicodes(stored.rfidUnicodes)
    cartPrices.resume(stored.pricesDue)
    saveBackupSaleOrder()
  }

  return {
    hasUnsoldSale: () => left().length > 0,
    saveBackupSaleOrder,
    clearBackupSaleOrder,
    /** A browser that puts windows to sleep has taken this one for closed: its sale goes on in another. */
    whenTaken: (tell: () => void) => void (taken = tell),
    /** Offers what was left unsold; true when a sale is back. */
    async restoreBackupSaleOrder() {
      let isOpen = await openWindows()
      const offered = new Set<string>()
      // One may be paid for while the cashier is asked, and leave goods that were added to it.
      const next = () => left(isOpen).find(({ saleId }) => !offered.has(saleId))
      let ignored: UnsoldSale['orderDetail']['depot'] | undefined
      for (let sale = next(); sale && (await whenOnShow('CashRegister')) && isSignedIn(); sale = next()) {
        const { saleId } = sale
        offered.add(saleId)
        const isWanted = await confirmed({
          message: '存在未出售的单据，是否恢复上次单据',
          confirmButtonText: '恢复',
          cancelButtonText: '忽略',
          // Only 忽略 itself gives the sale up.
          backAgrees: true,
          closeOnPopstate: false
        })
        if (!isSignedIn()) break
        const redeemed = (sale.douYinCouponMap ?? []).map(([, record]) => record)
        const isPutAway = !isWanted && !vouchers.mustStay(redeemed) && (await mayPutAway(saleId, '忽略'))
        if (!isPutAway && sale.douYinCouponMap?.length) await vouchers.applyCouponAccountConfig().catch(() => {})
        isOpen = await openWindows()
        if (!isSignedIn()) break
        // Two windows that open together ask about the same ones: it belongs to the first that is answered.
        const stored = left(isOpen).find((one) => one.saleId === saleId)
        if (!stored) {
          if (isWanted) showText('这一单已收款，或已在其他窗口处理', 4000)
          continue
        }
        if (!isPutAway) {
          bringBack(stored)
          return { restored: true }
        }
        ignored = depotOfTillIn(stored)
        unsoldSales.remove(userId, saleId)
      }
      return { restored: false, ignored }
    }
  }
}
export type Backup = ReturnType<typeof useBackup>
