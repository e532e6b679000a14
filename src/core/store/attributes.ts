import { getAllBland, getAllSeasonList, getAllStyleList, getAllUnit, getMaterialListMul } from '@/api/attributes'
import { listModule } from './listModule'

/* Brands, materials, units, styles and seasons: one list each. Unless false is passed, a kept reply serves. */

export const bland = listModule('blandSelectData', 'getBindList', 'setBindList', getAllBland)
export const material = listModule('materialSelectData', 'getMaterialList', 'setMaterialList', (cache) =>
  getMaterialListMul(cache).then((reply) => reply?.optionList)
)
export const unit = listModule('UnitSelectData', 'getUnitList', 'setUnitList', getAllUnit)
// Companies without styles or seasons get an empty reply.
export const style = listModule('styleSelectData', 'getStyleList', 'setStyleList', (cache) =>
  getAllStyleList(cache).then((reply) => reply || [])
)
export const season = listModule('seasonSelectData', 'getSeasonList', 'setSeasonList', (cache) =>
  getAllSeasonList(cache).then((reply) => reply || [])
)
