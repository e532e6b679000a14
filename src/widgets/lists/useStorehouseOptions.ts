import { computed, toValue, type MaybeRefOrGetter } from 'vue'
import type { StorehouseOption } from '@/api/company'
import { type Id, isSameId } from '@/core/base/ids'
import { appStore } from '@/core/store'
import { useLocalPages } from './localPages'
import { filterStorehousesByComStore } from './storehouseSelection'

interface Options {
  /** Which warehouses; without any of these, those offered in list filters. */
  resourceEnName?: string
  showAll?: boolean
  forOrder?: boolean
  showAllMulti?: boolean
  forOrderMulti?: boolean
  forFilterMulti?: boolean
  /** Names them with their shop, for lists over several shops. */
  showOnlyKey?: boolean
  filterDisabled?: boolean
  filterDisabledComStore?: boolean
}

const sourceOf = ({ resourceEnName, ...which }: Options): StorehouseOption[] => {
  const held = appStore.state.storehouse
  if (resourceEnName) return held.resourceEnNameStorehouseListObj[resourceEnName] ?? []
  if (which.showAll) return held.allStorehouseList
  if (which.forOrder) return held.storehouseListForOrder
  if (which.showAllMulti) return held.allStorehouseListMulti
  if (which.forOrderMulti) return held.storehouseListForOrderMulti
  if (which.forFilterMulti) return held.storehouseListForFilterMulti
  return held.storehouseListForFilter
}
/** As lists over several shops have it: named with its shop, and told apart by both. */
export const withShop = (entry: StorehouseOption): StorehouseOption =>
  entry.onlyKey
    ? entry
    : { ...entry, text: `${entry.storeName}-${entry.text}`, onlyKey: `${entry.storeId}-${entry.val}` }

/** Somebody has chosen this warehouse; lists begin with the user's own. */
export const isOtherStorehouse = (id: Id | undefined) =>
  Boolean(id) && !isSameId(id, appStore.state.user.defaultConfig.storeHouse?.id)

/** The warehouses to choose from, ten more with each page. */
export function useStorehouseOptions(options: MaybeRefOrGetter<Options> = {}) {
  const all = computed(() => {
    const { showOnlyKey, filterDisabled, filterDisabledComStore, ...which } = toValue(options)
    let list = sourceOf(which)
    if (showOnlyKey) list = list.map(withShop)
    if (filterDisabled) list = list.filter(({ status }) => String(status) === '1')
    return filterDisabledComStore ? filterStorehousesByComStore(list, appStore.state.comStore.allComstore) : list
  })
  const pages = useLocalPages(
    () => all.value,
    ({ text }, key) => String(text).includes(key)
  )
  /** For lh-select. Over several shops an id may stand for two warehouses: there its value is onlyKey. */
  const select = computed(() => {
    const list = pages.shown.value
    return {
      ...pages.select.value,
      list: toValue(options).showOnlyKey ? list.map((entry) => ({ ...entry, val: entry.onlyKey! })) : list
    }
  })
  let asked = 0
  return {
    select,
    /** Every warehouse. */
    all,
    storehousePage: pages.page,
    storehouseSearchKey: pages.searchKey,
    storehouseList: pages.shown,
    nomoreStorehouse: pages.finished,
    getStoreHouseList: () => void (pages.page.value = ++asked),
    onFilterStoreHouseList: (key: string) => void (pages.searchKey.value = key),
    resetStorehouseList() {
      asked = 0
      pages.reset()
    }
  }
}
