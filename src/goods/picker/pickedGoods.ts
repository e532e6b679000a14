import { pick } from 'es-toolkit'
import { computed, shallowRef } from 'vue'
import { isGiven, money, sum } from '@/core/base/money'
import { skuAmounts, skuKey } from '@/core/trade/cart'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import type { SkuKey } from '@/core/trade/types'

export interface PickedGoodsEntry {
  goodsSn: string
  skuList: PickedGoodsLine[]
}

export const PRICE_FIELDS = [
  'price',
  'discount',
  'truePrice',
  'retailPriceArea',
  'amount',
  'trueAmount',
  'clientItemPrice',
  'storePrice'
] as const
const SKU_FIELDS = [
  'goodsSn',
  'colorId',
  'colorName',
  'sizeId',
  'sizeName',
  'multipleProp',
  'factoryPrice',
  'currentNumber',
  ...PRICE_FIELDS
] as const

/**
 * What has been picked for a document, whichever view it was picked in. Its lines are replaced, never written to. The
 * document says what its quantities are called.
 */
export function usePickedGoods(quantityAlias: () => string) {
  const lines = shallowRef<PickedGoodsLine[]>([])
  const byKey = computed(() => new Map(lines.value.map((line) => [skuKey(line), line])))

  const quantityOf = (line: object) => (line as Record<string, number>)[quantityAlias()]!
  function withQuantity(line: PickedGoodsLine, quantity: number): PickedGoodsLine {
    const { price, truePrice } = line
    const amounts = isGiven(price) && isGiven(truePrice) && skuAmounts({ price, truePrice, quantity })
    return { ...line, ...amounts, [quantityAlias()]: quantity }
  }
  /** A counted 0 is a count; without one there is one piece. */
  function asPicked({ skuList: _others, ...line }: PickedGoodsLine) {
    const quantity = quantityOf(line)
    return withQuantity(line, isGiven(quantity) ? money(quantity).toNumber() : 1)
  }

  function withMore(before: readonly PickedGoodsLine[], more: readonly PickedGoodsLine[]) {
    const all = new Map(before.map((line) => [skuKey(line), line]))
    for (const line of more.map(asPicked)) {
      const same = all.get(skuKey(line))
      all.set(skuKey(line), same ? withQuantity(same, quantityOf(same) + quantityOf(line)) : line)
    }
    return [...all.values()]
  }
  const replace = (before: PickedGoodsLine, line: PickedGoodsLine) =>
    void (lines.value = lines.value.map((one) => (one === before ? line : one)))

  const selectGoodsMap = computed<PickedGoodsEntry[]>(() => {
    const entries = new Map<string, PickedGoodsLine[]>()
    for (const line of lines.value) {
      const same = entries.get(line.goodsSn)
      if (same) same.push(line)
      else entries.set(line.goodsSn, [line])
    }
    return [...entries].map(([goodsSn, skuList]) => ({ goodsSn, skuList }))
  })
  const quantities = computed(
    () =>
      new Map(selectGoodsMap.value.map(({ goodsSn, skuList }) => [goodsSn, sum(skuList.map(quantityOf)).toNumber()]))
  )

  return {
    lines,
    /** The picked lines, goods by goods. */
    selectGoodsMap,
    quantityOf,
    /** Pieces of one style. */
    piecesOf: (goodsSn: string) => quantities.value.get(goodsSn) ?? 0,
    pieces: computed(() => sum(quantities.value.values()).toNumber()),
    find: (sku: SkuKey) => byKey.value.get(skuKey(sku)),

    /** Begins anew, with what the document holds. */
    begin: (before: readonly PickedGoodsLine[]) => void (lines.value = withMore([], before)),
    /** So many more of each; what has been picked before keeps its price. */
    add: (more: readonly PickedGoodsLine[]) => void (lines.value = withMore(lines.value, more)),
    /** The line as it is now, in quantity and price. */
    put(line: PickedGoodsLine) {
      const before = byKey.value.get(skuKey(line))
      if (before)
        replace(before, withQuantity({ ...before, ...pick(line, [...PRICE_FIELDS]) }, quantityOf(asPicked(line))))
      else lines.value = [...lines.value, asPicked(line)]
    },
    /** Lines change where the function gives another record. */
    update: (change: (line: PickedGoodsLine) => PickedGoodsLine) => void (lines.value = lines.value.map(change)),
    remove(skus: readonly SkuKey[]) {
      const gone = new Set(skus.map(skuKey))
      lines.value = lines.value.filter((line) => !gone.has(skuKey(line)))
    },

    /** For the document, in the order in which they were picked, or goods by goods. */
    asLines(goodsByGoods: boolean): PickedGoodsLine[] {
      const skuLists = new Map(
        selectGoodsMap.value.map(({ goodsSn, skuList }) => [
          goodsSn,
          skuList.map((line) => ({ ...pick(line, [...SKU_FIELDS]), [quantityAlias()]: quantityOf(line) }))
        ])
      )
      const ordered = goodsByGoods ? selectGoodsMap.value.flatMap(({ skuList }) => skuList) : lines.value
      return ordered.map((line) => ({ ...line, skuList: skuLists.get(line.goodsSn) }))
    }
  }
}
export type PickedGoods = ReturnType<typeof usePickedGoods>
