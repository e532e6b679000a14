import { getAllClientItems, type ClientItem } from '@/api/members'
import { answered } from './answered'
import { storeModule } from './typed'

const fresh = () => ({
  /** Member categories. */
  clientItemData: [] as ClientItem[]
})
type State = ReturnType<typeof fresh>

export const clientItem = storeModule(fresh, {
  mutations: {
    getClientItem: (state: State, list: ClientItem[]) => void (state.clientItemData = list)
  },
  actions: {
    async setClientItem({ commit }) {
      const list = await answered(getAllClientItems())
      if (Array.isArray(list)) commit('getClientItem', list)
    }
  }
})
