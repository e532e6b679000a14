import { sumBy } from 'es-toolkit'
import { watch } from 'vue'
import { setErrorAliLog } from '@/core/base/log'
import { isSameSku } from '@/core/trade/cart'
import type { CartLine } from '@/core/trade/types'
import { colorNameOf, sizeNameOf } from '@/core/store/shades'
import type { SoldTag } from '@/devices/rfid/reports'
import type { TagDump } from '@/devices/rfid/tags'
import { useRfidScan } from '@/devices/rfid/useRfidScan'
import { askAboutTags, type SentTags } from '@/payments/sentTags'
import type { Served } from '../bundles/served'
import { RIGHT_CONTENT_TYPE } from '../panels'
import { openTagSales, sentSales } from '../payment/sentSales'
import { addReadGoods } from './readGoods'

const codedSkus = (lines: CartLine[]) => lines.flatMap(({ isCodeLess, skuList }) => (isCodeLess ? [] : skuList))

const codesOf = ({ soldTags = [] }: SentTags) => soldTags.map(({ unicode }) => unicode)

/** A whole basket at once: its tags become goods of the sale, and leave the shop with it. */
export function useRfidReading({ identity, panels, header, cart, cartPrices, lookups, customerChoice }: Served) {
  const openSales = () => openTagSales(identity.isAtTill, scan.maybeSold())
  /** Orders with the pieces that were to be paid for: 取单 may bring one back when the phone has given up. */
  const ordered = new Set<string>()
  // At once: a payment that is refused is forgotten as soon as its order is known. What another window has sent is only
  // seen when a sale comes to the till.
  watch(
    [identity.saleId, sentSales.all],
    ([, sales]) => {
      for (const sale of sales)
        if (sale.ordersSn) for (const code of codesOf(sale)) ordered.add(`${sale.ordersSn} ${code}`)
    },
    { immediate: true, flush: 'sync' }
  )
  const scan = useRfidScan({
    addGoodsList(read) {
      cart.change((list) =>
        addReadGoods(list, read, (kind, id) => (kind === 'color' ? colorNameOf(id) : sizeNameOf(id)))
      )
      const { goodsSn, colorId = 0, sizeId = 0 } = read[read.length - 1]!
      cartPrices.activeSkuItem.value = { goodsSn, colorId, sizeId }
      cartPrices.refreshSoon({ reprice: false })
    },
    piecesOf: (sku) => sumBy(codedSkus(cart.cartList.value), (one) => (isSameSku(one, sku) ? one.quantity : 0)),
    openPieces: () => openSales().flatMap(codesOf),
    isBack: (unicode) => ordered.has(`${header.orderDetail.value.ordersSn} ${unicode}`),
    clearOrder() {
      if (!panels.mayChange()) return false
      cart.clear()
      header.setDocument()
      header.initOrderDetail()
      return customerChoice.applyDefaultClient()
    },
    getVisibleStoreId: () => header.storehouse.value?.storeId ?? null,
    beforeStart: () => panels.mayChange()
  })

  // Gifts need tags too.
  watch(cart.cartList, () => scan.keepWithin(codedSkus(cart.cartList.value)))
  watch(panels.mainContentType, (_now, before) => {
    if (before === RIGHT_CONTENT_TYPE.GOODS) void scan.stopAndApply()
  })

  const isShort = ({ goodsSn, skuList }: (typeof cart.cartList.value)[number]) =>
    scan.isMissingCode(
      goodsSn,
      skuList.reduce((count, { quantity }) => count + quantity, 0)
    )

  /**
   * Nobody may have said yet whether an earlier sale was booked: that is asked once its pieces are here again, and those
   * that aren't sold come into this one. False while some wait on: they would leave the shop unpaid.
   */
  async function askAboutMaybeSold() {
    const codes = scan.maybeSold()
    if (!codes.length) return true
    const areHere = (sale: SentTags) => codesOf(sale).some((code) => codes.includes(code))
    let answer
    do answer = await askAboutTags('sale', openSales().filter(areHere), { areHereAgain: true })
    while (answer === 'yes' || answer === 'no')
    return lookups.track(scan.takeUnsold())
  }
  /** 结算 may follow 停止 closely: it waits for the answer that was given there. */
  let taken = Promise.resolve(true)
  const takeUnsold = () => (taken = taken.then(askAboutMaybeSold, askAboutMaybeSold))

  return {
    ...scan,
    takeUnsold,
    async stop() {
      await scan.stop()
      void takeUnsold()
    },
    /** Goods that come of it belong to the sale as it is now: who settles it waits for them. */
    async retryFailed() {
      if (!panels.mayChange()) return
      const retried = lookups.track(scan.retryFailed())
      // What it doesn't find may have to wait on.
      taken = Promise.all([taken, retried]).then(() => true)
      await retried
    },
    restoreUnicodes: (dump: Partial<TagDump>) => scan.restoreUnicodes(dump, codedSkus(cart.cartList.value)),
    /** Goods of which fewer tags were read than pieces are sold; none unless tags were read for this sale. */
    missingCodes: () => cart.cartList.value.filter(isShort),
    /** A round was run, and not one tag was read. */
    isRoundEmpty: () => scan.state.roundScanned && scan.state.emptyRound,

    /** Before the till is cleared for the next sale: the door lets the pieces of the paid one through. */
    sold({ ordersSn = '', soldTags = [] }: { ordersSn?: string; soldTags?: SoldTag[] }) {
      const { usedRfid, roundScanned, status } = scan.state
      const entryOn = scan.rfidEntryVisible.value
      const scanning = status === 'scanning'
      const ok = entryOn && (usedRfid || roundScanned || scanning)
      const trigger = 'api-success'
      const gate = { ok, trigger, entryOn, usedRfid, roundScanned, scanning, status, orderSn: ordersSn }
      setErrorAliLog('rfid-sale', { action: 'afterSale-finish-gate', ...gate })
      if (entryOn) void scan.finish(soldTags.map(({ unicode }) => unicode))
    }
  }
}
export type RfidReading = ReturnType<typeof useRfidReading>
