import type { Id } from '@/core/base/ids'
import { isSameId } from '@/core/base/ids'
import { appStore } from '@/core/store'

/** Goods as far as their colours and sizes go; ids are separated by commas, the second pair leaves out hidden ones. */
export interface ColorsAndSizes {
  colorIds?: string | null
  sizeIds?: string | null
  colorIdNoHiddens?: string | null
  sizeIdNoHiddens?: string | null
}
export interface SkuOption {
  id: Id
  name: string
}

const colorIdsOf = (goods: ColorsAndSizes) => String(goods.colorIdNoHiddens ?? goods.colorIds ?? '')
const sizeIdsOf = (goods: ColorsAndSizes) => String(goods.sizeIdNoHiddens ?? goods.sizeIds ?? '')

/** In the shop's own order; "0" stands for goods that don't differ. */
function optionsFor(ids: string, known: readonly SkuOption[], nameOfNone: string): SkuOption[] {
  if (ids === '0') return [{ id: 0, name: nameOfNone }]
  const listed = ids.split(',').filter(Boolean)
  return known.filter(({ id }) => listed.some((one) => isSameId(one, id))).map(({ id, name }) => ({ id, name }))
}

/** The colours in which these goods can be sold. */
export const usableColors = (goods: ColorsAndSizes) =>
  optionsFor(colorIdsOf(goods), appStore.state.color.colors, '均色')
export const usableSizes = (goods: ColorsAndSizes) => optionsFor(sizeIdsOf(goods), appStore.state.size.sizeArr, '均码')

/** The colours and sizes in which these goods may lie in a warehouse, those included that aren't sold any more. */
export function stockedOptions(goods: ColorsAndSizes, withHidden: boolean) {
  const { colorIds, sizeIds } = goods
  const { color, size } = appStore.state
  return {
    colors: optionsFor((withHidden && colorIds) || colorIdsOf(goods), color.allColorList, '均色'),
    sizes: optionsFor((withHidden && sizeIds) || sizeIdsOf(goods), size.allSizeList, '均码')
  }
}

export const hasSeveralSkus = (goods: ColorsAndSizes) =>
  [colorIdsOf(goods), sizeIdsOf(goods)].some((ids) => ids.includes(','))
