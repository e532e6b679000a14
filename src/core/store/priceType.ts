import { queryPriceTypeList, type PriceTypeQuery } from '@/api/goods'
import type { Extra } from '@/api/rows'
import { buildPriceTypeQuery, normalizePriceTypeList, type PriceType } from '@/core/trade/priceTypes'
import { storeModule } from './typed'

/* The company's own price types: those used in sales, and those that the price query shows. */

const fresh = () => ({
  allPriceTypeList: [] as PriceType[],
  enabledPriceTypeList: [] as PriceType[],
  disabledPriceTypeList: [] as PriceType[],
  priceSearchCustomPriceTypeList: [] as PriceType[]
})
type State = ReturnType<typeof fresh>

/** Prices of a type that may be gone are worse than none: a failed load empties the list. */
const load = (query: PriceTypeQuery, silence?: Extra) =>
  queryPriceTypeList(query, silence).then(normalizePriceTypeList, (): PriceType[] => [])

export const priceType = storeModule(fresh, {
  mutations: {
    setAllPriceTypeList(state: State, list: PriceType[]) {
      state.allPriceTypeList = list
      state.enabledPriceTypeList = list.filter(({ status }) => status === 1)
      state.disabledPriceTypeList = list.filter(({ status }) => status !== 1)
    },
    setPriceSearchCustomPriceTypeList: (state: State, list?: PriceType[]) =>
      void (state.priceSearchCustomPriceTypeList = list ?? [])
  },
  actions: {
    setPriceTypeList: async ({ commit }, silence?: Extra) =>
      commit('setAllPriceTypeList', await load({ applySaleStatus: 1 }, silence)),
    setPriceSearchCustomPriceTypeList: async ({ commit }) =>
      commit('setPriceSearchCustomPriceTypeList', await load(buildPriceTypeQuery()))
  }
})
