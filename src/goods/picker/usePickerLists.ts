import { ALL_CATEGORIES, chosenCategory } from '@/core/store/category'
import { debounce } from 'es-toolkit'
import { computed, reactive, ref, watch } from 'vue'
import { searchGoodsForApp, type GoodsRow } from '@/api/goods'
import { getGoodsListStoredCountNew } from '@/api/register'
import { searchGoodsForSku } from '@/api/stock'
import { accepted } from '@/core/base/backend/reply'
import type { Id } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { showFail } from '@/core/base/messages'
import { isGiven, moneyText } from '@/core/base/money'
import { skuKey } from '@/core/trade/cart'
import { appStore } from '@/core/store'
import { learnColorsAndSizesOf } from '@/core/store/learnColorsAndSizes'
import { colorNameOf, sizeNameOf } from '@/core/store/shades'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import { stockRows } from '@/core/trade/stock'
import { knownStock } from '@/widgets/sku/knownStock'
import { fromOptions } from '@/widgets/lists/usePagedList'
import { useQueriedList } from '@/widgets/lists/useQueriedList'
import type { SortChange } from '@/widgets/table/columns'
import { ANY_STYLE } from '../list/goodsQuery'
import { GRID_VIEW, TABLE_VIEW } from '../list/goodsViews'
import type { PickerProps } from './pickerProps'

const PAGE_SIZE = 18

const noFilter = () => ({
  materialId: '' as Id,
  patternId: '' as Id,
  seasonId: '' as Id,
  yearId: '' as Id,
  /** The unit's name. */
  unit: '' as Id,
  supplierId: '' as Id
})

const categoryIdOf = (id: Id) => chosenCategory(appStore.state.category.categoryData, id)

/** A SKU as the search has found it, as a line for a document. */
function asRow({ colorId = 0, sizeId = 0, ...sku }: GoodsRow): PickedGoodsLine {
  return {
    ...sku,
    colorId,
    sizeId,
    goodsName: sku.name ?? '',
    colorName: colorNameOf(colorId),
    sizeName: sizeNameOf(sizeId),
    categoryName: sku.categoryName || '未分类',
    currentNumber: sku.currentNumber ?? '无',
    factoryPrice: moneyText(sku.factoryPrice),
    retailPriceArea: moneyText(sku.retailPriceArea)
  }
}

/** What the picker offers, as styles and as SKUs, found by one search form. */
export function usePickerLists(
  picker: PickerProps,
  { isOpen, rowsHaveCome }: { isOpen: () => boolean; rowsHaveCome: (goodsSns: string[]) => void }
) {
  const searchForm = reactive({
    searchKey: '',
    categoryId: ALL_CATEGORIES as Id,
    blandId: '' as Id,
    ...noFilter()
  })
  /** The panel's fields, which 查询 puts in force. */
  const filterForm = reactive(noFilter())
  const sortParams = ref<{ sidx?: string; sord?: 'asc' | 'desc' }>({})
  const view = ref(GRID_VIEW)

  const storehouseId = () =>
    isGiven(picker.storehouseId) ? picker.storehouseId : appStore.state.user.defaultConfig.storeHouse?.id
  const ofStore = () => (isGiven(picker.storeId) ? { visibleStoreIdList: [picker.storeId] } : {})

  const styles = useQueriedList(
    () => ({ ...searchForm, warehouse: storehouseId() }),
    async (page, { warehouse, categoryId, ...asked }) => {
      const { object } = accepted(
        await searchGoodsForApp({
          ...ANY_STYLE,
          ...asked,
          page,
          pageSize: PAGE_SIZE,
          storehouseId: warehouse,
          styleId: asked.patternId,
          year: asked.yearId,
          categoryIdsStr: categoryIdOf(categoryId),
          ...(picker.orderType && { orderType: picker.orderType }),
          ...ofStore()
        })
      )
      return fromOptions<GoodsRow>(object!)
    }
  )
  /** Grows when the SKUs show what another warehouse has. */
  const round = ref(0)
  // A change of warehouse renews the stock of these rows, and leaves them.
  const skus = useQueriedList(
    () => ({ ...searchForm, ...sortParams.value, round: round.value }),
    async (
      page,
      { round: _round, categoryId, patternId: styleId, yearId: year, ...asked },
      _isNewest,
      before: readonly PickedGoodsLine[]
    ) => {
      const query = {
        ...asked,
        styleId,
        year,
        page,
        isSupplier: 1,
        storehouseId: storehouseId(),
        ...(categoryIdOf(categoryId) && { categoryIdsStr: categoryIdOf(categoryId) }),
        ...(picker.notQueryHiddenColorSize && { notQueryHiddenColorSize: true })
      } as const
      const { object } = accepted(await searchGoodsForSku(query, ofStore()))
      const { rows, ...place } = fromOptions<GoodsRow>(object!)
      rowsHaveCome([...before, ...rows].map(({ goodsSn }) => goodsSn))
      await learnColorsAndSizesOf(rows)
      return { ...place, rows: rows.map(asRow) }
    }
  )
  const shown = () => (view.value === GRID_VIEW ? styles : skus)
  /** Stock has changed, or may have: the view that is hidden follows when it is shown. */
  function renew() {
    styles.age()
    skus.age()
    if (isOpen()) shown().catchUp()
  }

  const updatingStock = ref(false)
  const newestStock = latest()
  async function updateListStock() {
    const isNewest = newestStock()
    const warehouse = storehouseId()!
    const asked = new Set(skus.tableOption.list.map(skuKey))
    const goodsList = JSON.stringify(
      skus.tableOption.list.map(({ goodsSn, colorId, sizeId }) => ({ goodsSn, colorId, sizeId }))
    )
    updatingStock.value = true
    const reply = await knownStock(getGoodsListStoredCountNew({ storehouseId: warehouse, goodsList }))
    if (!isNewest()) return
    updatingStock.value = false
    // The rows still show what the last warehouse has: they are asked for anew, with another try where that fails.
    if (!reply) return startAnew()
    const rowOf = stockRows(reply, warehouse)
    skus.tableOption.list = skus.tableOption.list.map((row) => {
      if (!asked.has(skuKey(row))) return row
      const stock = rowOf(row)
      return { ...row, currentNumber: stock?.number ?? '无', availableNumber: stock?.availableNumber ?? '无' }
    })
  }
  function startAnew() {
    round.value++
    if (isOpen()) shown().catchUp()
  }
  watch(
    () => picker.storehouseId,
    (id) => {
      if (!isGiven(id)) return
      const { list, loading } = skus.tableOption
      if (view.value !== TABLE_VIEW || !list.length || loading) return startAnew()
      void updateListStock()
    }
  )

  /** The view on show from its first page; the other one follows when it is shown. */
  function search() {
    searchSoon.cancel()
    void shown().restartList()
  }
  const searchSoon = debounce(search, 200)

  return {
    searchForm,
    filterForm,
    styles,
    skus,
    updatingStock,
    storehouseId,
    searchSoon,
    view: computed({
      get: () => view.value,
      set(chosen) {
        view.value = chosen
        // Stock may have changed since; a table that was scrolled far stays as it was.
        if (chosen === GRID_VIEW) styles.age()
        shown().catchUp()
      }
    }),
    renew,
    sort({ prop, order }: SortChange) {
      sortParams.value = order ? { sidx: prop, sord: order } : {}
      search()
    },
    /** 查询 in the panel. */
    filter() {
      Object.assign(searchForm, filterForm)
      searchSoon()
    },
    /** 清除 leaves the lists alone until then. */
    resetFilterForm: () => void Object.assign(filterForm, noFilter()),
    async searchCode(code: string) {
      searchForm.searchKey = code
      searchSoon.cancel()
      const isDone = await shown().restartList()
      const { list, fail } = skus.tableOption
      if (isDone && view.value === TABLE_VIEW && !fail && !list.length) showFail(`未找到与${code} 相关的商品`)
    }
  }
}
export type PickerLists = ReturnType<typeof usePickerLists>
