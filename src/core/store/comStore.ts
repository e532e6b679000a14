import { getByViewOtherComStore, type Shop } from '@/api/company'
import { answered } from './answered'
import { storeModule } from './typed'

const fresh = () => ({
  /** The shops whose data this user may see. */
  allComstore: [] as Shop[]
})
type State = ReturnType<typeof fresh>

export const comStore = storeModule(fresh, {
  mutations: {
    SET_ALL_COMSTORE_LIST: (state: State, list?: Shop[]) => void (state.allComstore = list ?? [])
  },
  actions: {
    async getAllComstoreList({ commit }) {
      const reply = await answered(getByViewOtherComStore())
      if (Array.isArray(reply?.object)) commit('SET_ALL_COMSTORE_LIST', reply.object)
    }
  }
})
