import type { BarpayConfig } from '@/api/company'
import { storeModule } from './typed'

const fresh = () => ({
  /** The company takes payments by the customer's payment code. */
  isOpenBarpay: false
})
type State = ReturnType<typeof fresh>

export const lhpay = storeModule(fresh, {
  mutations: {
    onCheckOpenqBarpay: (state: State, config: BarpayConfig) => void (state.isOpenBarpay = config.isAppOpen === 1)
  },
  actions: {
    /** A refused request brings no configuration: what was known stays. */
    async checkOpenqBarpay({ commit }, config?: BarpayConfig) {
      if (config) commit('onCheckOpenqBarpay', config)
    }
  }
})
