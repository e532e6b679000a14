import { computed, shallowRef, watch } from 'vue'
import type { GoodsStockRecord } from '@/api/goods'
import type { Id } from '@/core/base/ids'
import { isSameId } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { showSpinnerAfter } from '@/core/base/messages'
import { stockBy } from '@/core/trade/stock'
import { stockBasis } from '@/core/store/companySettings'
import { stockOfStyle } from './knownStock'

/** What has been chosen so far; 0 is 均色 or 均码, and as good a choice as any. */
export interface SkuSelection {
  colorId?: Id
  sizeId?: Id
}

const fits = (wanted: Id | undefined, id: Id) => wanted === undefined || isSameId(wanted, id)

/** The pieces of this colour and size; without one of them, of all its colours or sizes. */
export const countStock = (
  rows: readonly Pick<GoodsStockRecord, 'colorId' | 'sizeId' | 'number' | 'availableNumber'>[],
  { colorId, sizeId }: SkuSelection,
  basis = stockBasis()
) =>
  rows
    .filter((row) => fits(colorId, row.colorId) && fits(sizeId, row.sizeId))
    .reduce((count, row) => count + stockBy(row, basis), 0)

/** The stock of one style in one warehouse, read anew whenever another is wanted; null while none is. */
export function useSkuStock(wanted: () => { goodsSn: string; storehouseId: Id } | null) {
  const rows = shallowRef<GoodsStockRecord[] | null>(null)
  const newest = latest()

  let running: Promise<void> | undefined

  async function loadSkuStock() {
    const isNewest = newest()
    const asked = wanted()
    rows.value = null
    if (!asked) return
    const hideNotice = showSpinnerAfter(800, '查询库存中...')
    const answer = await stockOfStyle(asked).finally(hideNotice)
    if (isNewest()) rows.value = answer ?? null
  }
  function load() {
    const own = loadSkuStock().finally(() => void (running === own && (running = undefined)))
    return (running = own)
  }
  watch(() => JSON.stringify(wanted()), load, { immediate: true })

  return {
    isKnown: computed(() => Boolean(rows.value)),
    /** For who has pressed something that needs it: false when nobody can tell, which has been told. */
    async ask() {
      await (running ?? load())
      return Boolean(rows.value)
    },
    /** Nothing as long as nobody knows. */
    stockOf: (sku: SkuSelection) => (rows.value ? countStock(rows.value, sku) : undefined)
  }
}
export type SkuStock = ReturnType<typeof useSkuStock>
