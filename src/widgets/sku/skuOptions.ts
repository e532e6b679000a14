import type { GoodsRow } from '@/api/goods'
import type { Id } from '@/core/base/ids'
import { isSameId } from '@/core/base/ids'
import { allColors, allSizes, colorsInUse, sizesInUse, UNIFORM } from '@/core/store/shades'
import type { SkuSelection } from './useSkuStock'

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
function optionsFor(ids: string, known: readonly SkuOption[], { id, name }: SkuOption): SkuOption[] {
  if (ids === '0') return [{ id, name }]
  const listed = ids.split(',').filter(Boolean)
  return known.filter(({ id }) => listed.some((one) => isSameId(one, id))).map(({ id, name }) => ({ id, name }))
}

/** The colours in which these goods can be sold. */
export const usableColors = (goods: ColorsAndSizes) => optionsFor(colorIdsOf(goods), colorsInUse(), UNIFORM.color)
export const usableSizes = (goods: ColorsAndSizes) => optionsFor(sizeIdsOf(goods), sizesInUse(), UNIFORM.size)

/** The colours and sizes in which these goods may lie in a warehouse, those included that aren't sold any more. */
export function stockedOptions(goods: ColorsAndSizes, withHidden: boolean) {
  const { colorIds, sizeIds } = goods
  return {
    colors: optionsFor((withHidden && colorIds) || colorIdsOf(goods), allColors(), UNIFORM.color),
    sizes: optionsFor((withHidden && sizeIds) || sizeIdsOf(goods), allSizes(), UNIFORM.size)
  }
}

/**
 * The piece whose own code these goods were searched by. A colour or size of it that can't be chosen stays open: any other
 * would be another piece than the one in the hand.
 */
export function searchedSku(
  { skuBarCode, skuColorId, skuSizeId }: Pick<GoodsRow, 'skuBarCode' | 'skuColorId' | 'skuSizeId'>,
  searched: string,
  { colors, sizes }: { colors: SkuOption[]; sizes: SkuOption[] }
): SkuSelection | undefined {
  if (!searched || String(skuBarCode).toLowerCase() !== searched.toLowerCase()) return undefined
  return {
    colorId: colors.find(({ id }) => isSameId(id, skuColorId))?.id,
    sizeId: sizes.find(({ id }) => isSameId(id, skuSizeId))?.id
  }
}

export const hasSeveralSkus = (goods: ColorsAndSizes) =>
  [colorIdsOf(goods), sizeIdsOf(goods)].some((ids) => ids.includes(','))

/** The size and colour of goods that come in one only. */
export const varietyOf = (goods: ColorsAndSizes) =>
  hasSeveralSkus(goods) ? '多规格' : `${usableSizes(goods)[0]?.name ?? ''}/${usableColors(goods)[0]?.name ?? ''}`
