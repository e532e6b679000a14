import { ALL_CATEGORIES, chosenCategory } from '@/core/store/category'
import { debounce } from 'es-toolkit'
import { computed, reactive, ref } from 'vue'
import { getMultiPriceGoodsList, getMultiPriceSkuList } from '@/api/goods'
import { accepted } from '@/core/base/backend/reply'
import { isSameId, type Id } from '@/core/base/ids'
import { appStore } from '@/core/store'
import { includeAuthority } from '@/core/store/rights'
import { fromRows } from '@/widgets/lists/usePagedList'
import { useQueriedList } from '@/widgets/lists/useQueriedList'
import type { SortChange } from '@/widgets/table/columns'
import { goodsIdOf } from '../list/goodsId'

export const PRICES_OF_GOODS = 1
export const PRICES_OF_SKUS = 2

const noFilter = () => ({
  categoryId: ALL_CATEGORIES as Id,
  brandId: '' as Id,
  styleId: '' as Id,
  materialId: '' as Id,
  seasonId: '' as Id,
  colorId: '' as Id,
  sizeId: '' as Id,
  /** The unit's name. */
  unitId: '' as Id
})

/** What the lists are asked with; the panel has a copy of its lower half, which 查询 puts in force. */
const noSearch = () => ({
  searchKey: '',
  sidx: '',
  sord: 'asc' as 'asc' | 'desc',
  storeId: 0 as Id,
  clientCategory: '' as Id,
  ...noFilter()
})
function queryOf({
  searchKey: text,
  clientCategory: clientItem,
  categoryId,
  brandId: blandId,
  colorId,
  sizeId,
  unitId,
  ...others
}: ReturnType<typeof noSearch>) {
  return {
    ...others,
    goodsSn: text,
    barCode: text,
    skuSn: text,
    name: text,
    clientItem,
    categoryIdsStr: chosenCategory(appStore.state.category.categoryData, categoryId),
    blandId,
    colorIds: String(colorId),
    sizeIds: String(sizeId),
    unit: String(unitId)
  }
}

const PAGE_SIZE = 18

/** The company's own price types, which have a column each. All who ask while they are on their way wait for the same reply. */
let asking: Promise<unknown> | undefined
export function ensurePriceSearchCustomPriceTypeList() {
  if (!includeAuthority('goodsManCustomPrice') || appStore.state.priceType.priceSearchCustomPriceTypeList.length) return
  asking ??= appStore.dispatch('priceType/setPriceSearchCustomPriceTypeList').finally(() => (asking = undefined))
  return asking
}

/** All prices of the goods on sale, by style and by SKU. */
export function usePriceSearch() {
  const selectValue = ref(PRICES_OF_GOODS)
  const searchForm = reactive(noSearch())
  const filterForm = reactive(noFilter())

  const query = () => queryOf(searchForm)
  const listOf = (ask: typeof getMultiPriceGoodsList) =>
    useQueriedList(query, async (page, asked) => {
      await ensurePriceSearchCustomPriceTypeList()
      const request = { ...asked, page, pageSize: PAGE_SIZE, ...ANY_GOODS }
      const { rows, ...place } = fromRows(accepted(await ask(request)).object!)
      // A price for a category of customers means something only beside the category that it was asked for.
      return { ...place, rows: rows.map((row) => ({ ...row, clientCategory: asked.clientItem })) }
    })
  const goods = listOf(getMultiPriceGoodsList)
  const skus = listOf(getMultiPriceSkuList)
  const shown = () => (selectValue.value === PRICES_OF_GOODS ? goods : skus)

  const search = () => void shown().restartList()
  const searchList = debounce(search, 200)
  function refreshList() {
    void goods.restartList()
    void skus.restartList()
  }

  return {
    selectValue: computed({
      get: () => selectValue.value,
      set(view) {
        selectValue.value = view
        shown().catchUp()
      }
    }),
    searchForm,
    filterForm,
    goods,
    skus,
    searchList,
    refreshList,
    /** Opened again, or something was saved: prices and stock have changed since. The rows stay until others are there. */
    renew(savedId?: Id) {
      goods.age()
      skus.age()
      shown().catchUp((row) => isSameId(goodsIdOf(row), savedId))
    },
    filterHandler() {
      Object.assign(searchForm, filterForm)
      search()
    },
    resetFilterForm: () => void Object.assign(searchForm, Object.assign(filterForm, noFilter())),
    handleSortChange({ prop, order }: SortChange) {
      Object.assign(searchForm, order ? { sidx: prop, sord: order } : { sidx: '', sord: 'asc' })
      search()
    },
    /** As on the first day, with the prices of this shop. */
    startAnew(storeId: Id) {
      selectValue.value = PRICES_OF_GOODS
      Object.assign(searchForm, { searchKey: '', sidx: '', sord: 'asc', clientCategory: '', storeId })
      Object.assign(searchForm, Object.assign(filterForm, noFilter()))
      refreshList()
    }
  }
}

/** The backend wants every field. */
const ANY_GOODS = { isOnSale: 1, remark: '', year: '', rangesId: '', hasPic: '' }
