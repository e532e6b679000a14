import { rows, type Call, type Endpoints } from '../http.ts'

const GOODS = '/admin/inner/goods/'

/** All at once, as the app keeps them. */
const whole = <T extends object>(list: T[]) => rows(list, { query: { pageSize: '10000' }, body: {} })

export const attributes: Endpoints = {
  [`${GOODS}color/colorGroupListJSON.ac`]: ({ shop }: Call) => shop.colorGroups,
  [`${GOODS}color/allColorListJSON.ac`]: ({ shop }: Call) => whole(shop.colors),
  [`${GOODS}size/sizeAllGroupList.ac`]: ({ shop }: Call) => shop.sizeGroups,
  [`${GOODS}size/allSizeListJSON.ac`]: ({ shop }: Call) => whole(shop.sizes),
  [`${GOODS}bland/getAllBlandJSON.ac`]: ({ shop }: Call) => shop.brands,
  [`${GOODS}material/materialListMulJSON.ac`]: ({ shop }: Call) => ({ optionList: shop.materials }),
  [`${GOODS}unit/getAllUnitJSON.ac`]: ({ shop }: Call) => shop.units,
  [`${GOODS}style/allStyleListJSON.ac`]: ({ shop }: Call) => shop.styles,
  [`${GOODS}season/allSeasonListJSON.ac`]: ({ shop }: Call) => shop.seasons
}
