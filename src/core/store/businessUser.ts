import { getUserSelect } from '@/api/company'
import type { ListOption } from '@/api/replies'
import { optionsFrom } from './listFrom'
import { storeModule } from './typed'

const fresh = () => ({
  /** The staff. */
  businessUserList: [] as ListOption[]
})
type State = ReturnType<typeof fresh>

export const businessUser = storeModule(fresh, {
  mutations: {
    getBusinessUser: (state: State, reply: { optionList?: ListOption[] }) =>
      void (state.businessUserList = reply.optionList ?? [])
  },
  actions: {
    async setBusinessUserList({ commit }) {
      const reply = await getUserSelect({ queryAll: true })
      const optionList = optionsFrom(reply, reply?.optionList)
      if (optionList) commit('getBusinessUser', { optionList })
    }
  }
})
