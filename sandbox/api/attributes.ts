import { type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'

const GOODS = '/admin/inner/goods/'

export const attributes: Endpoints = {
  [`${GOODS}color/colorGroupListJSON.ac`]: answers('getColorGroupList', ({ shop }: Call) => shop.colorGroups),
  [`${GOODS}color/allColorListJSON.ac`]: answers('getAllColorList', ({ shop }: Call) => ({ rows: shop.colors })),
  [`${GOODS}size/sizeAllGroupList.ac`]: answers('getSizeAllGroupList', ({ shop }: Call) => shop.sizeGroups),
  [`${GOODS}size/allSizeListJSON.ac`]: answers('getAllSizeList', ({ shop }: Call) => ({ rows: shop.sizes })),
  [`${GOODS}bland/getAllBlandJSON.ac`]: answers('getAllBland', ({ shop }: Call) => shop.brands),
  [`${GOODS}material/materialListMulJSON.ac`]: answers('getMaterialListMul', ({ shop }: Call) => ({
    optionList: shop.materials
  })),
  [`${GOODS}unit/getAllUnitJSON.ac`]: answers('getAllUnit', ({ shop }: Call) => shop.units),
  [`${GOODS}style/allStyleListJSON.ac`]: answers('getAllStyleList', ({ shop }: Call) => shop.styles),
  [`${GOODS}season/allSeasonListJSON.ac`]: answers('getAllSeasonList', ({ shop }: Call) => shop.seasons)
}
