import { uniq } from 'es-toolkit'
import { watch } from 'vue'
import { isSameId } from '@/core/base/ids'
import { isGiven } from '@/core/base/money'
import { skuKey } from '@/core/trade/cart'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import { usePriceContext } from '@/terms/priceContext'
import { useSkuPrice } from '@/terms/useSkuPrice'
import type { PickedGoods } from './pickedGoods'
import type { PickerProps } from './pickerProps'

/** Whose prices a document asks for, and from which shop. */
export const usePickerContext = (picker: PickerProps) =>
  usePriceContext(() => ({
    member: picker.clientDetail,
    pointRule: picker.clientPointRule,
    storehouse: picker.depot
  }))

/** What has been picked gets its price as soon as it is known. What can't be asked for stays without one. */
export function usePickedPrices(picker: PickerProps, picked: PickedGoods) {
  const context = usePickerContext(picker)
  const prices = useSkuPrice(() => context.value)
  watch(context, () => prices.resetGoodsPriceList())

  const rowOf = (goodsSn: string) => prices.goodsPriceList.value.find((row) => isSameId(row.goodsSn, goodsSn))
  function priced(line: PickedGoodsLine): PickedGoodsLine {
    const clientPointState = prices.clientPointStateOf(line.goodsSn)
    const sku = { ...line, clientPointState, quantity: picked.quantityOf(line) }
    return { ...line, clientPointState, ...prices.getSkuPrice(sku, { silent: true }) }
  }

  let running: Promise<unknown> = Promise.resolve()
  async function ask(skus: readonly PickedGoodsLine[]) {
    /** Goods without prices of their own for this member and shop. */
    const plain = new Set<string>()
    const unknown = uniq(skus.map(({ goodsSn }) => goodsSn)).filter((goodsSn) => !rowOf(goodsSn))
    await Promise.allSettled(
      unknown.map(async (goodsSn) => {
        await prices.updateSingleGoodsPrice(goodsSn)
        if (!rowOf(goodsSn)) plain.add(goodsSn)
      })
    )
    const wanted = new Set(skus.map(skuKey))
    const isWanted = (line: PickedGoodsLine) => wanted.has(skuKey(line)) && !isGiven(line.price)
    picked.update((line) => (isWanted(line) && (rowOf(line.goodsSn) || plain.has(line.goodsSn)) ? priced(line) : line))
  }

  return {
    /** For goods on show, all at once, so that those that are picked need no request of their own. */
    prepare(goodsSns: string[]) {
      if (!picker.enablePrice || !goodsSns.length) return
      prices.updateAllGoodsPrice(uniq(goodsSns)).catch(() => {
        // Asked for again once something is picked.
      })
    },
    give(skus: readonly PickedGoodsLine[]) {
      if (picker.enablePrice) running = Promise.all([running, ask(skus)])
    },
    /** Until all that was picked has its price. */
    allPriced: () => running
  }
}
