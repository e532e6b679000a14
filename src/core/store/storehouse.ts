import { getAllStorehouse, type StorehouseOption, type StorehouseQuery } from '@/api/company'
import type { Id } from '@/api/replies'
import { companyFile } from './companyFile'
import { optionsFrom } from './listFrom'
import { storeModule } from './typed'

/* Warehouses: all, those that documents may use and those offered in filters; each also over all shops (Multi). */

const fresh = () => ({
  allStorehouseList: [] as StorehouseOption[],
  storehouseListForOrder: [] as StorehouseOption[],
  storehouseListForFilter: [] as StorehouseOption[],
  allStorehouseListMulti: [] as StorehouseOption[],
  storehouseListForOrderMulti: [] as StorehouseOption[],
  storehouseListForFilterMulti: [] as StorehouseOption[],
  /** Warehouses that the user may use under an access right, by the name of the right. */
  resourceEnNameStorehouseListObj: {} as Record<string, StorehouseOption[]>,
  /** The goods list offers every warehouse instead of those for filters. */
  isOpenAllStorehouse: false
})
type State = ReturnType<typeof fresh>
type ListField = { [K in keyof State]: State[K] extends StorehouseOption[] ? K : never }[keyof State]

const setter = (field: ListField) => (state: State, list?: StorehouseOption[]) => void (state[field] = list ?? [])

const listOf = async (query: StorehouseQuery) => {
  const list = await getAllStorehouse(query)
  return optionsFrom(list, list)
}

const LISTS = [
  ['allStorehouseList', 'SET_ALL_STOREHOUSE_LIST', {}],
  ['storehouseListForOrder', 'SET_STOREHOUSE_LIST_FOR_ORDER', { filterComStore: 1 }],
  ['storehouseListForFilter', 'SET_STOREHOUSE_LIST_FOR_FILTER', { filterComStore: 2 }],
  ['allStorehouseListMulti', 'SET_ALL_STOREHOUSE_LIST_MULTI', { multiStore: 1 }],
  ['storehouseListForOrderMulti', 'SET_STOREHOUSE_LIST_FOR_ORDER_MULTI', { filterComStore: 1, multiStore: 1 }],
  ['storehouseListForFilterMulti', 'SET_STOREHOUSE_LIST_FOR_FILTER_MULTI', { filterComStore: 2, multiStore: 1 }]
] as const
export type StorehouseList = (typeof LISTS)[number][0]

export const storehouse = storeModule(fresh, {
  mutations: {
    SET_ALL_STOREHOUSE_LIST: setter('allStorehouseList'),
    SET_STOREHOUSE_LIST_FOR_ORDER: setter('storehouseListForOrder'),
    SET_STOREHOUSE_LIST_FOR_FILTER: setter('storehouseListForFilter'),
    SET_ALL_STOREHOUSE_LIST_MULTI: setter('allStorehouseListMulti'),
    SET_STOREHOUSE_LIST_FOR_ORDER_MULTI: setter('storehouseListForOrderMulti'),
    SET_STOREHOUSE_LIST_FOR_FILTER_MULTI: setter('storehouseListForFilterMulti'),
    SET_RESOURCEENNAME_STOREHOUSE_LIST(
      state: State,
      { resourceEnName, list }: { resourceEnName: string; list: StorehouseOption[] }
    ) {
      state.resourceEnNameStorehouseListObj[resourceEnName] = list
    },
    CLEAR_RESOURCEENNAME_STOREHOUSE_LIST: (state: State) => void (state.resourceEnNameStorehouseListObj = {}),
    SET_IS_OPEN_ALL_STOREHOUSE: (state: State, open?: boolean) => void (state.isOpenAllStorehouse = open ?? false)
  },
  actions: {
    /** All six together, after the slowest; the first warehouse in use that documents may take becomes the default. */
    async getAllStorehouseList({ commit }) {
      commit('CLEAR_RESOURCEENNAME_STOREHOUSE_LIST')
      const lists = await Promise.all(LISTS.map(([, , query]) => listOf(query)))
      LISTS.forEach(([, mutation], index) => lists[index] && commit(mutation, lists[index]))
      const [, forOrder] = lists
      if (forOrder?.length) {
        const inUse = forOrder.find(({ status }) => status === 1)
        commit('user/SET_DEFAULT_STOREHOUSE', inUse, { root: true })
      }
    },
    /** Some of them as they are now: a warehouse may have been opened or closed since, here or elsewhere. */
    async renewStorehouses({ commit }, fields: StorehouseList[]) {
      const wanted = LISTS.filter(([field]) => fields.includes(field))
      const lists = await Promise.all(wanted.map(([, , query]) => listOf(query)))
      wanted.forEach(([, mutation], index) => lists[index] && commit(mutation, lists[index]))
    },
    async getStorehouseListForResourceEnName({ commit }, query: StorehouseQuery = {}) {
      const list = await listOf(query)
      const { resourceEnName } = query
      if (!list) return
      if (resourceEnName) commit('SET_RESOURCEENNAME_STOREHOUSE_LIST', { resourceEnName, list })
      else commit('SET_ALL_STOREHOUSE_LIST', list)
    },
    async getIsOpenAllStorehouse(
      { commit, rootState },
      companyId: Id = rootState.user.userLoginInfo?.userVO?.cid ?? 0
    ) {
      const found = await companyFile('/dms/prod/2134c15231f65a61d9ec938024ca0b8b.json', companyId)
      if (found) commit('SET_IS_OPEN_ALL_STOREHOUSE', found.isListed)
      return Boolean(found)
    }
  }
})
