import { storeModule } from './typed'

/* Goods that are sold without a code: one record stands for all, and each that was added in this run is kept. */

const defaultCodeLess = {
  name: '无码商品',
  goodsSn: '9999999999999',
  colorIds: '0',
  colorId: 0,
  colorName: '均色',
  factoryPrice: 0,
  retailPriceArea: 0,
  sizeIds: '0',
  sizeId: 0,
  sizeName: '均码',
  isCodeLess: true
}
export type CodelessGoods = typeof defaultCodeLess

const fresh = () => ({ defaultCodeLess: { ...defaultCodeLess }, codeLessGoods: [] as CodelessGoods[] })
type State = ReturnType<typeof fresh>

export const codeless = storeModule(fresh, {
  mutations: {
    addCodeLessGoods: (state: State, goods: CodelessGoods) => void state.codeLessGoods.push(goods)
  },
  actions: {
    setCodeLessGoods: async ({ commit }, goods: CodelessGoods) => commit('addCodeLessGoods', goods)
  }
})
