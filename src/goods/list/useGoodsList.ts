import { debounce } from 'es-toolkit'
import { computed, reactive, ref, shallowRef } from 'vue'
import {
  getGoodsSkuRetailList,
  getGoodsSkuRetailListSum,
  getGoodsWithStoredList,
  type GoodsRow,
  type SkuStockRow
} from '@/api/goods'
import type { PageQuery } from '@/api/replies'
import { tellMissing } from '@/core/base/backend/answer'
import { accepted } from '@/core/base/backend/reply'
import { isSameId, type Id } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { showAlert } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { ALL_CATEGORIES } from '@/core/store/category'
import { userSetting } from '@/core/store/userSettings'
import { fromRows } from '@/widgets/lists/usePagedList'
import { useQueriedList } from '@/widgets/lists/useQueriedList'
import { isOtherStorehouse, ownStorehouse } from '@/widgets/lists/useStorehouseOptions'
import type { SortChange } from '@/widgets/table/columns'
import { goodsIdOf } from './goodsId'
import { ANY_STYLE, clearFilter, goodsQuery, type GoodsFilter } from './goodsQuery'
import { GRID_VIEW } from './goodsViews'

const PAGE_SIZE = 18
/** The backend expects these too, set or not. */
const SENT_EMPTY = {
  categoryId: '',
  year: '',
  unit: '',
  minNumber: '',
  maxNumber: '',
  colorId: '',
  sizeId: '',
  hasPic: '',
  sex: '',
  supplierId: '',
  wechatShopOnsaleStatus: ''
} as const

type Query = Partial<ReturnType<typeof goodsQuery>> & Pick<PageQuery, 'sidx' | 'sord'>

const defaultStorehouse = () => appStore.state.user.defaultConfig.storeHouse?.id
const hidesZeroStock = () => (Number(userSetting('goodsList.hideZeroStock')) === 1 ? 1 : 0)

/** The goods of the company as styles and as SKUs, with the totals of both, all by one query. */
export function useGoodsList() {
  const filter = reactive<GoodsFilter>({ ...clearFilter(), hideZeroStock: 0 })
  const ListType = ref<number>(GRID_VIEW)

  /** The filter as it was when it was last applied, and the order of the table. */
  const query = shallowRef<Query>({})

  const skus = useQueriedList<SkuStockRow, Query>(
    () => query.value,
    async (page, asked) => {
      const storehouseId = await ownStorehouse()
      if (storehouseId === undefined) {
        showAlert('当前账号下没有可用仓库，请检查仓库启用状态和查看权限！', undefined, '提示')
        return { rows: [], page: 1, totalPage: 0 }
      }
      return fromRows(await getGoodsSkuRetailList({ page, pageSize: PAGE_SIZE, storehouseId, ...asked }))
    }
  )
  const styles = useQueriedList<GoodsRow, Query>(
    () => query.value,
    async (page, asked) => {
      const storehouseId = await ownStorehouse()
      return fromRows(await getGoodsWithStoredList({ page, storehouseId, ...ANY_STYLE, ...SENT_EMPTY, ...asked }))
    }
  )

  /** What all goods of the list come to; nothing as long as nobody knows. */
  const goodsSum = ref<{ skuCount?: number; totalNumber?: number }>()
  let summed: Query | undefined
  const newestSum = latest()
  async function loadSum() {
    const isNewest = newestSum()
    const asked = query.value
    try {
      const storehouseId = await ownStorehouse()
      if (storehouseId === undefined) return
      const { object } = accepted(await getGoodsSkuRetailListSum({ storehouseId, ...asked }))
      if (!isNewest()) return
      goodsSum.value = object ?? {}
      summed = asked
    } catch (failure) {
      if (!isNewest()) return
      tellMissing('合计', failure)
      // Sums of the same goods stay.
      if (summed !== asked) goodsSum.value = undefined
    }
  }

  function search() {
    searchSoon.cancel()
    const { sidx, sord } = query.value
    query.value = { ...goodsQuery(filter, appStore.state.category.formatCategoryData), ...(sidx && { sidx, sord }) }
    void skus.restartList()
    void styles.restartList()
    void loadSum()
  }
  /** Once nothing has been typed or chosen for a moment. */
  const searchSoon = debounce(search, 500)

  function sort({ prop, order }: SortChange) {
    const { sidx: _field, sord: _order, ...unsorted } = query.value
    query.value = order ? { ...unsorted, sidx: prop, sord: order } : unsorted
    void skus.restartList()
  }
  function show(view: number, savedId?: Id) {
    ListType.value = view
    const isSaved = (row: GoodsRow | SkuStockRow) => isSameId(goodsIdOf(row), savedId)
    ;(view === GRID_VIEW ? styles : skus).catchUp(isSaved)
  }

  /** 清除 leaves the list alone until 查询. */
  const resetForm = () => Object.assign(filter, clearFilter(defaultStorehouse()))

  const isFiltered = computed(() => {
    const { searchValue: _text, categoryId: _category, storehouseId, hideZeroStock, ...others } = filter
    return isOtherStorehouse(storehouseId) || Boolean(hideZeroStock) || Object.values(others).some((id) => id !== '')
  })

  return {
    filter,
    /** Something is chosen in the panel. */
    isFiltered,
    /** All goods are asked for. */
    isWhole: computed(() => !isFiltered.value && !filter.searchValue && filter.categoryId === ALL_CATEGORIES),
    ListType: computed({ get: () => ListType.value, set: (view) => show(view) }),
    skus,
    styles,
    goodsSum,
    loadSum,
    search,
    searchSoon,
    sort,
    resetForm,
    /** One code among all goods, in the view on show. */
    lookUp(searchValue = '') {
      resetForm()
      Object.assign(filter, { searchValue, hideZeroStock: hidesZeroStock() })
      search()
    },
    /** Opened again, or something was saved: the rows stay, and keep their place, until fresh ones are there. */
    renew(savedId?: Id) {
      skus.age()
      styles.age()
      show(ListType.value, savedId)
      void loadSum()
    },
    /** As on the first day. */
    forget() {
      query.value = {}
      ListType.value = GRID_VIEW
    }
  }
}
export type GoodsList = ReturnType<typeof useGoodsList>
