import { allRows, type Call, type Endpoints } from '../http.ts'

const GOODS = '/admin/inner/goods/'

export const attributes: Endpoints = {
  [`${GOODS}color/colorGroupListJSON.ac`]: ({ shop }: Call) => shop.colorGroups,
  [`${GOODS}color/allColorListJSON.ac`]: ({ shop }: Call) => allRows(shop.colors),
  [`${GOODS}size/sizeAllGroupList.ac`]: ({ shop }: Call) => shop.sizeGroups,
  [`${GOODS}size/allSizeListJSON.ac`]: ({ shop }: Call) => allRows(shop.sizes),
  [`${GOODS}bland/getAllBlandJSON.ac`]: ({ shop }: Call) => shop.brands,
  [`${GOODS}material/materialListMulJSON.ac`]: ({ shop }: Call) => ({ optionList: shop.materials }),
  [`${GOODS}unit/getAllUnitJSON.ac`]: ({ shop }: Call) => shop.units,
  [`${GOODS}style/allStyleListJSON.ac`]: ({ shop }: Call) => shop.styles,
  [`${GOODS}season/allSeasonListJSON.ac`]: ({ shop }: Call) => shop.seasons
}
