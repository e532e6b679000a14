import { onScopeDispose, watch } from 'vue'
import type { Member } from '@/api/members'
import type { ClientPointRule } from '@/api/register'
import { setErrorAliLog } from '@/core/base/log'
import { confirmed } from '@/core/base/messages'
import { perUser } from '@/core/base/storage'
import type { CartLine } from '@/core/trade/types'
import type { DouYinCouponRecord } from '@/core/trade/vouchers'
import { currentUserId } from '@/core/store/userSettings'
import type { TagDump } from '@/devices/rfid/tags'
import type { Cart } from './cart'
import type { CartPrices } from './cartPrices'
import { renumberCodeless } from './codeless'
import type { Customer } from './customer'
import type { Header, OrderDetail } from './orderDetail'
import type { Panels } from './panels'
import type { RfidReading } from './rfid/reading'
import { mayForget, type SentPayment } from './sentPayment'
import type { Vouchers } from './settlement/vouchers'

export interface UnsoldSale {
  cartList: CartLine[]
  orderDetail: OrderDetail
  clientDetail: Partial<Member>
  clientText: string
  clientPointRule: ClientPointRule | null
  openPayments?: SentPayment[]
  /** Leave the device with the sale. */
  douYinCouponMap?: [string, DouYinCouponRecord][]
  rfidUnicodes?: TagDump
  /** Some goods stand there at prices that have yet to be asked for. */
  pricesDue?: boolean
}

const store = perUser<UnsoldSale>('backupSaleOrder')

/** Row and total come first; a copy a moment later is early enough for a battery that dies. */
const PAUSE = 50

/**
 * The sale that isn't sold yet, kept on this device for its user. It follows every change of the cart and goes only with
 * the end of that very sale. While the sale form is shown, the copy stays the cart as it was at 结算.
 */
export function useBackup({
  cart,
  cartPrices,
  header,
  customer,
  panels,
  vouchers,
  rfid
}: {
  cart: Cart
  cartPrices: CartPrices
  header: Header
  customer: Customer
  panels: Panels
  vouchers: Vouchers
  rfid: RfidReading
}) {
  // Whoever signs in next has a register, and a copy, of their own.
  const userId = currentUserId()
  let waiting: ReturnType<typeof setTimeout> | undefined
  let kept: UnsoldSale | undefined
  let openPayments: SentPayment[] = []

  const present = (): UnsoldSale => ({
    cartList: cart.cartList.value,
    orderDetail: header.orderDetail.value,
    clientDetail: customer.clientDetail.value,
    clientText: customer.clientText.value,
    clientPointRule: customer.clientPointRule.value,
    rfidUnicodes: rfid.state.usedRfid ? rfid.dumpUnicodes() : undefined,
    pricesDue: cartPrices.areDue()
  })

  /** A storage that is full keeps the copy before; the sale goes on. */
  function saveBackupSaleOrder() {
    clearTimeout(waiting)
    waiting = undefined
    if (!panels.isFormShown.value || !kept) kept = present()
    const { id, ordersSn, optimisticLockVersion } = header.orderDetail.value
    kept = {
      ...kept,
      orderDetail: { ...kept.orderDetail, id, ordersSn, optimisticLockVersion },
      openPayments,
      // Chosen in the form.
      douYinCouponMap: [...vouchers.couponMap.value]
    }
    try {
      store.set(userId, kept)
    } catch (error) {
      setErrorAliLog('saveBackupSaleOrder', { error: String(error) })
    }
  }
  function clearBackupSaleOrder() {
    clearTimeout(waiting)
    waiting = kept = undefined
    openPayments = []
    if (store.get(userId)) store.remove(userId)
  }

  watch([cart.cartList, header.orderDetail, customer.clientDetail, customer.clientText, vouchers.couponMap], () => {
    // Without goods there is nothing to lose, but what was removed mustn't come back.
    if (!cart.isEmpty.value || kept) waiting ??= setTimeout(saveBackupSaleOrder, PAUSE)
  })
  // The page may never get another turn.
  const saveAtOnce = () => waiting && saveBackupSaleOrder()
  window.addEventListener('pagehide', saveAtOnce)
  onScopeDispose(() => {
    saveAtOnce()
    window.removeEventListener('pagehide', saveAtOnce)
  })

  /** A copy that can't be a cart is none: it would stop the register at each start. */
  const unsold = () => {
    const stored = store.get(userId)
    const lines = Array.isArray(stored?.cartList) ? stored.cartList : []
    return lines.length && lines.every((line) => line?.skuList?.length) ? stored : undefined
  }

  return {
    hasUnsoldSale: () => Boolean(unsold()),
    saveBackupSaleOrder,
    clearBackupSaleOrder,
    /** Of this sale, those whose end nobody knows yet. */
    openPayments: () => openPayments,
    /** Before it is sent, and again when more is known of it: a reload must not forget it. */
    keepPayment(payment: SentPayment) {
      if (!openPayments.includes(payment)) openPayments = [...openPayments, payment]
      saveBackupSaleOrder()
    },
    /** It has ended without a sale. */
    forgetPayment(payment: SentPayment) {
      if (!openPayments.includes(payment)) return
      openPayments = openPayments.filter((one) => one !== payment)
      saveBackupSaleOrder()
    },
    /** Offers the last sale; true when it is back. */
    async restoreBackupSaleOrder() {
      const stored = unsold()
      if (!stored) return { restored: false }
      const isWanted = await confirmed({
        message: '存在未出售的单据，是否恢复上次单据',
        confirmButtonText: '恢复',
        cancelButtonText: '忽略',
        // Only 忽略 itself gives the sale up.
        backAgrees: true,
        closeOnPopstate: false
      })
      if (!isWanted && (await mayForget(stored.openPayments ?? [], '忽略'))) {
        clearBackupSaleOrder()
        return { restored: false, ignored: stored.orderDetail?.depot ?? null }
      }
      if (stored.douYinCouponMap?.length) await vouchers.applyCouponAccountConfig().catch(() => {})
      customer.clientDetail.value = stored.clientDetail ?? {}
      customer.clientText.value = stored.clientText
      customer.clientPointRule.value = stored.clientPointRule ?? null
      header.update(stored.orderDetail)
      vouchers.couponMap.value = new Map(stored.douYinCouponMap)
      cart.change(() => renumberCodeless(stored.cartList))
      if (rfid.rfidEntryVisible.value && stored.rfidUnicodes) rfid.restoreUnicodes(stored.rfidUnicodes)
      if (stored.pricesDue) cartPrices.refreshSoon()
      openPayments = stored.openPayments ?? []
      saveBackupSaleOrder()
      return { restored: true }
    }
  }
}
export type Backup = ReturnType<typeof useBackup>
