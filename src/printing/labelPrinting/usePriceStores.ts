import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { getComStoreList, getStorePriceStrategyList } from '@/api/goods'
import type { Shop } from '@/api/company'
import { getUserConfig } from '@/api/session'
import { neededAnswer } from '@/core/base/backend/answer'
import { accepted } from '@/core/base/backend/reply'
import { isSameId, type Id } from '@/core/base/ids'
import { showText } from '@/core/base/messages'
import { isGiven } from '@/core/base/money'
import { appStore } from '@/core/store'
import { includeAuthority } from '@/core/store/rights'
import { rememberSetting, userSetting } from '@/core/store/userSettings'
import { storePriceFault, takesStorePrices } from '@/core/trade/labels/templateInUse'
import { fromRows } from '@/widgets/lists/usePagedList'
import { useSearchedList } from '@/widgets/lists/useSearchedList'
import type { useLabelPrinting } from '@/widgets/useLabelPrinting'

/** Prices that all shops share. */
export const COMMON = 0
const WITH_PRICES = { filterStorePriceView: 1, 'storeStatusList[0]': 1 } as const

/** The shop whose retail prices the labels carry, where shops have prices of their own. */
export function usePriceStores(labels: ReturnType<typeof useLabelPrinting>, changed: () => void) {
  const isShowPrintStore = ref(false)
  const printStoreStoreId = ref<Id>('')
  const known = shallowRef<Shop>()

  const stores = useSearchedList<Shop>(async (query) => {
    const { rows, page, totalPage, total } = fromRows(await getComStoreList({ ...WITH_PRICES, ...query }))
    return { optionList: rows, currentPage: page, totalPage, totalCount: total ?? 0 }
  }, 500)

  let isOpen = true
  onScopeDispose(() => void (isOpen = false))

  async function hasStorePrices() {
    const { object } = accepted(await getStorePriceStrategyList({ page: 1, pageSize: 18 }, { status: 1 }))
    return Number(object?.records) > 0
  }
  /** Where nobody has chosen yet, the user's own shop. */
  async function lastStoreId() {
    const chosenHere = userSetting<number>('lastPrintStoreId')
    if (chosenHere !== undefined) return chosenHere
    const saved = await getUserConfig('lastPrintStoreId').catch(() => undefined)
    const value = saved?.statusCode === 1 ? saved.object?.configValue : undefined
    return Number(isGiven(value) ? value : (appStore.state.user.userLoginInfo?.comStoreVO?.id ?? COMMON))
  }
  async function chooseLast() {
    const inUse = await labels.template()
    if (!isOpen || !inUse || !takesStorePrices(inUse)) return
    const last = await lastStoreId()
    if (!isOpen) return
    if (last === COMMON) return void (printStoreStoreId.value = COMMON)
    const { rows } = accepted(await getComStoreList({ page: 1, queryAll: true, ...WITH_PRICES }))
    known.value = rows?.find(({ id }) => isSameId(id, last))
    printStoreStoreId.value = known.value?.id ?? ''
  }
  const needed = neededAnswer('门店价格', '标签将打印公共价格。')
  async function offer() {
    if (!includeAuthority('storePriceStrategyView') || !(await hasStorePrices())) return
    await chooseLast()
    isShowPrintStore.value = true
  }

  async function handlePrintStoreChange(id?: Id) {
    if (isGiven(id)) {
      const inUse = await labels.neededTemplate()
      const fault = inUse && storePriceFault(inUse)
      if (fault) showText(fault)
      if (!inUse || fault) return void (printStoreStoreId.value = '')
      void rememberSetting({ configKey: 'lastPrintStoreId', configValue: String(id), device: 3 })
    }
    known.value = stores.list.value.find((store) => isSameId(store.id, id))
    printStoreStoreId.value = isGiven(id) ? id : ''
    changed()
  }

  return {
    isShowPrintStore,
    printStoreStoreId,
    /** The shop whose prices labels carry; without one, those that hold for everybody. */
    inForce: computed(() =>
      isShowPrintStore.value && isGiven(printStoreStoreId.value) ? printStoreStoreId.value : undefined
    ),
    select: computed(() => ({ ...stores.select.value, known: known.value })),
    /** Offers the choice where there is one, beginning with the shop that was chosen last. */
    restorePrintStore: () => needed.ask(offer, () => {}),
    /** True once it is known whose prices the labels carry, or if those that hold for everybody will do. */
    mayPrint: needed.mayGoOn,
    handlePrintStoreChange
  }
}
