import { getUserSelectFilterComStore, type StaffOption, type StaffQuery } from '@/api/company'
import { optionsFrom } from './listFrom'
import { storeModule } from './typed'

export type Saler = StaffOption
interface Reply {
  optionList?: Saler[]
}

const fresh = () => ({
  /** The company's salespeople. */
  salerList: [] as Saler[],
  /** Salespeople in service, for sales. */
  saleSalerList: [] as Saler[],
  /** Salespeople whom the user may choose under an access right, by the name of the right. */
  resourceEnNameSalerListObj: {} as Record<string, Saler[]>
})
type State = ReturnType<typeof fresh>

async function salers(query: StaffQuery) {
  const reply = await getUserSelectFilterComStore({ queryAll: true, ...query })
  return optionsFrom(reply, reply?.optionList)
}

export const saler = storeModule(fresh, {
  mutations: {
    getSalerList: (state: State, { optionList }: Reply) => void (state.salerList = optionList ?? []),
    getSaleSalerList: (state: State, { optionList }: Reply) => void (state.saleSalerList = optionList ?? []),
    getSalerResourceEnNameList(state: State, { resourceEnName, optionList }: Reply & { resourceEnName: string }) {
      state.resourceEnNameSalerListObj[resourceEnName] = optionList ?? []
    }
  },
  actions: {
    async setSalerList({ commit }, query: StaffQuery = {}) {
      const optionList = await salers({ isSearchParam: 1, ...query })
      const { resourceEnName } = query
      if (!optionList) return
      if (resourceEnName) commit('getSalerResourceEnNameList', { optionList, resourceEnName })
      else commit('getSalerList', { optionList })
    },
    async setSaleSalerList({ commit }, query: StaffQuery = {}) {
      const optionList = await salers({ isSearchParam: 0, status: 1, ...query })
      if (optionList) commit('getSaleSalerList', { optionList })
    }
  }
})
