import { computed, toValue, type MaybeRefOrGetter } from 'vue'
import type { StorehouseOption } from '@/api/company'
import { tellMissing } from '@/core/base/backend/answer'
import { type Id, isSameId } from '@/core/base/ids'
import { appStore } from '@/core/store'
import type { StorehouseList } from '@/core/store/storehouse'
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

const fieldOf = (which: Options): StorehouseList => {
  if (which.showAll) return 'allStorehouseList'
  if (which.forOrder) return 'storehouseListForOrder'
  if (which.showAllMulti) return 'allStorehouseListMulti'
  if (which.forOrderMulti) return 'storehouseListForOrderMulti'
  return which.forFilterMulti ? 'storehouseListForFilterMulti' : 'storehouseListForFilter'
}
const sourceOf = ({ resourceEnName, ...which }: Options): StorehouseOption[] => {
  const { storehouse } = appStore.state
  return resourceEnName
    ? (storehouse.resourceEnNameStorehouseListObj[resourceEnName] ?? [])
    : storehouse[fieldOf(which)]
}
/** One may have been opened or closed since, here or elsewhere. What fails leaves the list as it was. */
const renew = ({ resourceEnName, ...which }: Options) =>
  (resourceEnName
    ? appStore.dispatch('storehouse/getStorehouseListForResourceEnName', { resourceEnName, multiStore: 1 })
    : appStore.dispatch('storehouse/renewStorehouses', [fieldOf(which)])
  ).catch((failure) => sourceOf({ resourceEnName, ...which }).length || tellMissing('仓库', failure))
/** As lists over several shops have it: named with its shop, if that has a name, and told apart by both. */
export const withShop = (entry: StorehouseOption): StorehouseOption => {
  const { storeName, text, storeId, val, onlyKey } = entry
  return onlyKey ? entry : { ...entry, text: storeName ? `${storeName}-${text}` : text, onlyKey: `${storeId}-${val}` }
}

let asking: Promise<unknown> | undefined
/** The user's own warehouse, which goods are listed for. Where the login was refused the list, it is asked for again. */
export async function ownStorehouse() {
  const id = () => appStore.state.user.defaultConfig.storeHouse?.id
  if (id() === undefined)
    await (asking ??= appStore.dispatch('storehouse/getAllStorehouseList').finally(() => void (asking = undefined)))
  return id()
}

/** Somebody has chosen this warehouse; lists begin with the user's own. */
export const isOtherStorehouse = (id: Id | undefined) =>
  Boolean(id) && !isSameId(id, appStore.state.user.defaultConfig.storeHouse?.id)

/** The warehouses to choose from, ten more with each page. */
export function useStorehouseOptions(options: MaybeRefOrGetter<Options> = {}) {
  const all = computed(() => {
    const { showOnlyKey, filterDisabled, filterDisabledComStore, ...which } = toValue(options)
    let list = sourceOf(which)
    if (showOnlyKey) list = list.map(withShop)
    if (filterDisabled) list = list.filter(({ status }) => status === 1)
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
      onVisibleChange: (isOpen: boolean) => void (isOpen && renew(toValue(options))),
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
