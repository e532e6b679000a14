import type { Id } from '@/api/replies'
import { companyFile } from './companyFile'
import { storeModule } from './typed'

/* Switches for chosen companies, from a remote file. */

const fresh = () => ({
  list: '',
  listDev: '',
  /** A sale below zero stock goes through without a question. */
  isHideSaleNegativeStore: false,
  /** Goods that miss their promotion at settlement get their own price without a question. */
  isHideRefreshSalePromotion: false
})
type State = ReturnType<typeof fresh>

export const customConfig = storeModule(fresh, {
  mutations: {
    getCustomConfig: (state: State, switches: Partial<State>) => void Object.assign(state, switches)
  },
  actions: {
    async setCustomConfig({ commit }, companyId: Id) {
      if (!companyId) commit('RESET_STATE')
      const found = await companyFile<State>('/dms/prod/be852b1f16415d2bb028c9af9e3bd9b3.json', companyId)
      if (found?.isListed) commit('getCustomConfig', found.file)
      else if (found) commit('RESET_STATE')
      return Boolean(found)
    }
  }
})
