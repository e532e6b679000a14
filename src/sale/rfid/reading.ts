import { sumBy } from 'es-toolkit'
import { watch } from 'vue'
import { setErrorAliLog } from '@/core/base/log'
import { isSameSku } from '@/core/trade/cart'
import type { CartLine } from '@/core/trade/types'
import { colorNameOf, sizeNameOf } from '@/core/store/shades'
import type { SoldTag } from '@/devices/rfid/reports'
import type { TagDump } from '@/devices/rfid/tags'
import { useRfidScan } from '@/devices/rfid/useRfidScan'
import { isOnDevice } from '@/payments/sentNotes'
import { askAboutTags } from '@/payments/sentTags'
import type { Served } from '../bundles/served'
import { RIGHT_CONTENT_TYPE } from '../panels'
import { openTagSales, sentSales } from '../payment/sentSales'
import { addReadGoods } from './readGoods'

const codedSkus = (lines: CartLine[]) => lines.flatMap(({ isCodeLess, skuList }) => (isCodeLess ? [] : skuList))

/** A whole basket at once: its tags become goods of the sale, and leave the shop with it. */
export function useRfidReading({ identity, panels, header, cart, cartPrices, lookups, customerChoice }: Served) {
  /** Sales that may have been booked, and whose pieces the reader has seen again. */
  const seenAgain = new Set<string>()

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
    openPieces() {
      const open = openTagSales(identity.isAtTill)
      return (unicode) => {
        const sales = open.filter(({ soldTags = [] }) => soldTags.some((tag) => tag.unicode === unicode))
        for (const { id } of sales) seenAgain.add(id)
        return sales.length > 0
      }
    },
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

  return {
    ...scan,
    /**
     * Nobody may have said yet whether an earlier sale was booked: that is asked once its pieces are here again, unless
     * somebody can still go on with that sale.
     */
    async stop() {
      await scan.stop()
      void askAboutTags(
        'sale',
        sentSales.all().filter(({ id, recordId }) => seenAgain.has(id) && !isOnDevice(recordId)),
        { areHereAgain: true }
      )
      seenAgain.clear()
    },
    /** Goods that come of it belong to the sale as it is now: who settles it waits for them. */
    retryFailed: async () => void (panels.mayChange() && (await lookups.track(scan.retryFailed()))),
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
