import { tellMissing } from '@/core/base/backend/answer'
import { appStore } from '@/core/store'
import type { Choice } from '../LhSelect.vue'

const { state } = appStore

interface Held {
  list: () => readonly Choice[]
  load: () => Promise<unknown>
}
/** Lists that the store holds since the login, by what the user calls them. */
export const HELD_LISTS = {
  品牌: { list: () => state.bland.blandSelectData, load: () => appStore.dispatch('bland/setBindList', false) },
  单位: { list: () => state.unit.UnitSelectData, load: () => appStore.dispatch('unit/setUnitList', false) },
  材质: {
    list: () => state.material.materialSelectData,
    load: () => appStore.dispatch('material/setMaterialList', false)
  },
  款式: { list: () => state.style.styleSelectData, load: () => appStore.dispatch('style/setStyleList', false) },
  季节: { list: () => state.season.seasonSelectData, load: () => appStore.dispatch('season/setSeasonList', false) },
  颜色: { list: () => state.color.colors, load: () => appStore.dispatch('color/setColors', { Cache: false }) },
  尺码: { list: () => state.size.sizeArr, load: () => appStore.dispatch('size/setSizes', { Cache: false }) },
  商品分类: {
    list: () => state.category.formatCategoryData,
    load: () => appStore.dispatch('category/setCategoryList')
  },
  会员分类: { list: () => state.clientItem.clientItemData, load: () => appStore.dispatch('clientItem/setClientItem') },
  门店: { list: () => state.comStore.allComstore, load: () => appStore.dispatch('comStore/getAllComstoreList') }
}
export type HeldList = keyof typeof HELD_LISTS

/** For whoever opens a list: one that was refused before would be empty without a word. */
export function askIfMissing(what: string, { list, load }: Held = HELD_LISTS[what as HeldList]) {
  if (!list().length) load().catch((failure: unknown) => tellMissing(what, failure))
}
