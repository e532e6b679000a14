import { computed, reactive, ref, watch } from 'vue'
import type { PageQuery, RowsPage } from '@/api/replies'
import {
  getSoldGoodsGroupByGoodsList,
  getSoldGoodsList,
  getSoldGoodsSum,
  type ReportQuery,
  type SoldGoodsRow,
  type SoldSkuRow
} from '@/api/reports'
import type { Id } from '@/core/base/ids'
import { perUser } from '@/core/base/kept/storage'
import { isGiven } from '@/core/base/money'
import { appStore } from '@/core/store'
import { ALL_CATEGORIES, chosenCategory } from '@/core/store/category'
import { currentUserId } from '@/core/store/userSettings'
import type { SortChange } from '@/widgets/table/columns'
import { reportQuery, type ReportPage } from './reportPage'
import { rowsAndTotals, useReport } from './useReport'

/** The two views: all that was sold in one colour and size, and the styles. */
export const SOLD_BY_SKU = 1
export const SOLD_BY_STYLE = 2

export const noFilter = () => ({
  /** 0: customers who are no members. */
  clientId: '' as Id,
  salerId: '' as Id,
  blandId: '' as Id,
  categoryId: ALL_CATEGORIES as Id,
  storehouseId: '' as Id,
  accountId: '' as Id,
  payment: '',
  /** Name, article number or barcode. */
  searchKey: ''
})
const orNull = (id?: Id | null) => (isGiven(id) ? id : null)

/** What narrows down each view. Styles can't be asked for by what belongs to a sale. */
function queryOf(view: number, filter: ReturnType<typeof noFilter>) {
  const { clientId, salerId, accountId, storehouseId, payment: payType, blandId, categoryId, ...others } = filter
  const ofSale = {
    clientId: orNull(clientId),
    salerId: orNull(salerId),
    accountId: orNull(accountId),
    storehouseId,
    payType
  }
  return {
    ...others,
    blandId: orNull(blandId),
    categoryId: chosenCategory(appStore.state.category.categoryData, categoryId) || null,
    ...(view === SOLD_BY_SKU && ofSale)
  }
}

/** A line of either view. */
export type SoldRow = SoldGoodsRow & Partial<SoldSkuRow>

const NEWEST_FIRST: PageQuery = { sidx: 'businessTime', sord: 'desc' }
const orderOf = ({ prop, order }: SortChange) => (order ? { sidx: prop, sord: order } : NEWEST_FIRST)

const displayType = perUser<number>('displayType')

/** What was sold. Days, source, filters and order are the same for both views; the hidden one follows when it is shown. */
export function useSoldGoods(page: ReportPage) {
  const selectValue = ref(displayType.get(currentUserId()) === SOLD_BY_STYLE ? SOLD_BY_STYLE : SOLD_BY_SKU)
  /** The fields of the panel; 查询 puts them in force. */
  const filterForm = reactive(noFilter())
  const searchForm = ref(noFilter())
  const sort = ref<SortChange>({ prop: '', order: '' })
  /** Each 查询 asks anew, also for the view that is hidden, also with the same filters. */
  const search = ref(0)
  function apply() {
    searchForm.value = { ...filterForm, searchKey: filterForm.searchKey.trim() }
    search.value++
  }

  const filterOf = (view: number) => ({
    ...reportQuery(page.searchValue, page.sourceTerminal),
    ...queryOf(view, searchForm.value)
  })
  const report = (view: number, askRows: (query: PageQuery, filter: ReportQuery) => Promise<RowsPage<SoldRow>>) =>
    useReport(
      () => ({ asked: filterOf(view), order: orderOf(sort.value), search: search.value }),
      rowsAndTotals(
        (paging, { asked, order }) => askRows({ ...paging, ...order }, { ...asked, isStoreNumber: 1 }),
        ({ asked }) => getSoldGoodsSum(asked)
      ),
      () => view === selectValue.value
    )
  const skus = report(SOLD_BY_SKU, getSoldGoodsList)
  const goods = report(SOLD_BY_STYLE, getSoldGoodsGroupByGoodsList)
  const shown = () => (selectValue.value === SOLD_BY_STYLE ? goods : skus)

  function changeModel(view: number) {
    selectValue.value = view
    displayType.set(currentUserId(), view)
    shown().list.catchUp()
  }
  // What narrows both views down is wanted in both.
  watch(
    [
      () => page.searchValue,
      () => page.sourceTerminal,
      () => searchForm.value.blandId,
      () => searchForm.value.categoryId
    ],
    () => {
      skus.list.catchUp()
      goods.list.catchUp()
    }
  )

  return {
    selectValue: computed({ get: () => selectValue.value, set: changeModel }),
    filterForm,
    skus,
    goods,
    filterHandler: apply,
    resetFilterForm() {
      Object.assign(filterForm, noFilter())
      apply()
      skus.list.catchUp()
      goods.list.catchUp()
    },
    sort,
    handleSortChange: (change: SortChange) => void (sort.value = change),
    /** The sales of these goods alone, whatever was looked for before. */
    searchBarcode(barcode: string) {
      Object.assign(filterForm, noFilter(), { searchKey: barcode })
      apply()
      changeModel(SOLD_BY_STYLE)
    }
  }
}
