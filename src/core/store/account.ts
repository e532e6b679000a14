import { getAllAccount, type SettlementAccount } from '@/api/company'
import { answered } from './answered'
import { storeModule } from './typed'

/** The settlement accounts that this shop may use in the till, in its order. */
export const retailAccounts = async (cache: boolean) => {
  const query = { retailDisplayState: 1, retailSort: true, filterComStore: 1, queryImages: true } as const
  const reply = await answered(getAllAccount(query, cache))
  return Array.isArray(reply?.rows) ? reply.rows : undefined
}

/* Settlement accounts for all screens but the register, which has its own list in the module user. */

const fresh = () => ({ accountList: [] as SettlementAccount[] })
type State = ReturnType<typeof fresh>

export const account = storeModule(fresh, {
  mutations: {
    getAllAccount: (state: State, list: SettlementAccount[]) => void (state.accountList = list)
  },
  actions: {
    async setAccountList({ commit }, cache = false) {
      const accounts = await retailAccounts(cache)
      if (accounts) commit('getAllAccount', accounts)
    }
  }
})
