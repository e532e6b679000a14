import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import type { GoodsRow, GoodsStockRecord } from '@/api/goods'
import { latest } from '@/core/base/latest'
import { showFail, showMaskSoon, showText, whileBusy } from '@/core/base/messages'
import { isGiven } from '@/core/base/money'
import { skuKey } from '@/core/trade/cart'
import type { SkuKey } from '@/core/trade/types'
import { companySetting } from '@/core/store/companySettings'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import { soldOutText } from '@/core/trade/stock'
import { stockOfStyle } from '@/widgets/sku/knownStock'
import { learnColorsAndSizes } from '@/core/store/learnColorsAndSizes'
import { hasSeveralSkus, searchedSku, stockedOptions, type SkuOption } from '@/widgets/sku/skuOptions'
import { countStock, type SkuSelection } from '@/widgets/sku/useSkuStock'
import { usePickedGoods } from './pickedGoods'
import type { PickerProps } from './pickerProps'
import { usePickedPrices } from './usePickedPrices'
import { GRID_VIEW } from '../list/goodsViews'
import { usePickerLists } from './usePickerLists'

/** A style with several colours or sizes, opened to choose among them. */
export interface OpenedStyle {
  goods: GoodsRow
  colors: SkuOption[]
  sizes: SkuOption[]
  /** The style's stock in the document's warehouse. */
  stock: GoodsStockRecord[]
  initSku: SkuSelection
}

/** A line for one SKU of a card. */
export const lineOf = (goods: GoodsRow, color: SkuOption, size: SkuOption): PickedGoodsLine => ({
  ...goods,
  goodsName: goods.name,
  number: goods.currentNumber,
  colorId: color.id,
  colorName: color.name,
  sizeId: size.id,
  sizeName: size.name,
  id: [goods.goodId ?? goods.id, color.id, size.id].join('-')
})

/** What may be picked, and how it gets into the document. */
export function useGoodsPicker(
  picker: PickerProps & Required<Pick<PickerProps, 'quantityAlias' | 'storedNumberJudgeWay' | 'maxSelectionCount'>>,
  visible: Ref<boolean | undefined>,
  confirm: (lines: PickedGoodsLine[]) => void
) {
  const picked = usePickedGoods(() => picker.quantityAlias)
  const prices = usePickedPrices(picker, picked)
  const lists = usePickerLists(picker, { isOpen: () => Boolean(visible.value), rowsHaveCome: prices.prepare })

  const basis = computed(() => picker.storedNumberJudgeWay)
  const isCheckStore = computed(() => Boolean(picker.disableNegativeStore) && !companySetting('saleNegativeStore'))
  const barred = computed(() => new Set(picker.disabledSelection?.map(skuKey)))
  const isBarred = (sku: SkuKey) => barred.value.has(skuKey(sku))
  const tellBarred = () => void (picker.disabledSelectionTips && showText(picker.disabledSelectionTips))

  const willSubmitCount = computed(() => picked.lines.value.length)
  const isOverLimit = computed(() => picker.maxSelectionCount > 0 && willSubmitCount.value > picker.maxSelectionCount)
  /** A document that holds too many already may go on with as many. */
  const isConfirmDisabled = computed(
    () => isOverLimit.value && willSubmitCount.value > (picker.selectionList?.length ?? 0)
  )

  function mayAdd(sku: SkuKey) {
    if (isBarred(sku)) return tellBarred()
    const { maxSelectionCount: most } = picker
    if (!most || picked.find(sku) || willSubmitCount.value < most) return true
    showFail(`最多支持${most}个单品，当前已选${willSubmitCount.value}个，无法再添加；请先取消部分商品`, 3500)
    return false
  }

  const opened = shallowRef<OpenedStyle>()
  const detailVisible = ref(false)
  const newestStyle = latest()
  async function openGoodsDetail(goods: GoodsRow, searchKey: string) {
    const isNewest = newestStyle()
    const storehouseId = lists.storehouseId()
    const asked = stockOfStyle({ goodsSn: goods.goodsSn, storehouseId })
    const stock = await asked.finally(showMaskSoon('查询库存中...'))
    if (!stock || !isNewest() || !visible.value || storehouseId !== lists.storehouseId()) return
    const { colors, sizes } = stockedOptions(goods, Boolean(picker.notQueryHiddenColorSize))
    const [color, size] = [colors[0]?.id, sizes[0]?.id]
    // Where stock counts, only what there is no choice about is chosen: it may be sold out.
    const onlyOne = colors.length === 1 ? { colorId: color } : sizes.length === 1 ? { sizeId: size } : {}
    const first = isCheckStore.value ? onlyOne : { colorId: color, sizeId: size }
    const searched = searchedSku(goods, searchKey, { colors, sizes })
    const isThere = searched && (!isCheckStore.value || countStock(stock, searched, basis.value) > 0)
    const initSku = isThere ? searched : first
    opened.value = { goods, colors, sizes, stock, initSku }
    detailVisible.value = true
  }

  /** As they were when they were unticked: who ticks them again finds their pieces and prices. */
  const unticked = new Map<string, PickedGoodsLine>()
  watch(
    visible,
    (isOpen) => {
      detailVisible.value = false
      if (!isOpen) return
      const before = picker.selectionList ?? []
      if (before.some(isBarred)) tellBarred()
      unticked.clear()
      picked.begin(before.filter((line) => !isBarred(line)))
      lists.renew()
    },
    { immediate: true }
  )

  /** Why a row can't be ticked; an empty text for no reason that is told. */
  function rowRefusal(row: PickedGoodsLine) {
    if (isBarred(row)) return picker.disabledSelectionTips ?? ''
    return (isCheckStore.value && soldOutText(row, basis.value, '商品')) || undefined
  }
  function setRows(rows: readonly PickedGoodsLine[], selected: boolean) {
    if (!selected) {
      for (const line of rows.flatMap((row) => picked.find(row) ?? [])) unticked.set(skuKey(line), line)
      return picked.remove(rows)
    }
    const added = rows.filter((row) => !picked.find(row)).map((row) => unticked.get(skuKey(row)) ?? row)
    picked.add(added)
    prices.give(added)
  }

  function areTooMany() {
    if (!isConfirmDisabled.value) return false
    const { maxSelectionCount: most } = picker
    const [count, over] = [willSubmitCount.value, willSubmitCount.value - most]
    showFail(`最多支持${most}个单品，当前已选${count}个，超出${over}个，请取消勾选后再确认`, 4000)
    return true
  }
  function handOver(goodsByGoods: boolean) {
    confirm(picked.asLines(goodsByGoods))
    visible.value = false
  }

  return {
    picked,
    lists,
    basis,
    isCheckStore,
    willSubmitCount,
    isOverLimit,
    isConfirmDisabled,
    opened,
    detailVisible,

    /** A card was tapped: its only SKU is picked once more; of several one is chosen in the popup. */
    async selectGoods(goods: GoodsRow) {
      const { colorIds, sizeIds } = goods
      const { searchKey } = lists.searchForm
      await learnColorsAndSizes({ colorIds, sizeIds })
      if (hasSeveralSkus({ colorIds, sizeIds })) return openGoodsDetail(goods, searchKey)
      const refusal = isCheckStore.value && soldOutText(goods, basis.value)
      if (refusal) return showText(refusal)
      const { colors, sizes } = stockedOptions(goods, Boolean(picker.notQueryHiddenColorSize))
      const line = lineOf(
        goods,
        colors[0] ?? { id: goods.colorId ?? (colorIds || 0), name: '' },
        sizes[0] ?? { id: goods.sizeId ?? (sizeIds || 0), name: '' }
      )
      if (!mayAdd(line)) return
      picked.add([line])
      prices.give([line])
    },
    /** From the popup: as many as it says, for what it says. */
    addSkuToCart(line: PickedGoodsLine) {
      if (!mayAdd(line)) return
      picked.put(line)
      if (!isGiven(line.price)) prices.give([line])
    },
    /** What the popup has heard about the member's prices. */
    resetGoodsClientPoint: (goodsSn: string, clientPointState: number) =>
      picked.update((line) => (line.goodsSn === goodsSn ? { ...line, clientPointState } : line)),

    mayBePicked: (row: PickedGoodsLine) => rowRefusal(row) === undefined,
    setRows,
    /** Ticks or unticks one row, if it may be; tells whether it has changed. */
    toggleRow(row: PickedGoodsLine, selected = !picked.find(row)) {
      const refusal = selected ? rowRefusal(row) : undefined
      if (refusal) showText(refusal)
      if (refusal !== undefined) return false
      setRows([row], selected)
      return true
    },

    async submitHandler() {
      if (lists.updatingStock.value) return showText('正在更新商品库存信息，请稍等')
      if (areTooMany()) return
      if (picker.enablePrice) await whileBusy('请稍等', prices.allPriced)
      // The document has closed it meanwhile.
      if (!visible.value) return
      handOver(lists.view.value === GRID_VIEW)
    },
    isPicking: () => Boolean(visible.value) && willSubmitCount.value > 0,
    /**
     * For the draft of whoever is called away: nobody waits for stock or prices, which the document asks for itself, and
     * its lines stay in their order. False when there are too many.
     */
    putAside() {
      if (areTooMany()) return false
      handOver(false)
      return true
    }
  }
}
export type GoodsPicker = ReturnType<typeof useGoodsPicker>
