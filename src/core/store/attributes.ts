import { getAllBland, getAllSeasonList, getAllStyleList, getAllUnit, getMaterialListMul } from '@/api/attributes'
import { listModule } from './listModule'

/* Brands, materials, units, styles and seasons: one list each. Unless false is passed, a kept reply serves. */

const whole = <T>(reply: T) => reply
/** Companies without styles or seasons get an empty reply. */
const orNone =
  <T>(ask: (cache?: boolean) => Promise<T[] | null>) =>
  async (cache?: boolean) =>
    (await ask(cache)) || []

export const bland = listModule('blandSelectData', 'getBindList', 'setBindList', getAllBland, whole)
export const material = listModule(
  'materialSelectData',
  'getMaterialList',
  'setMaterialList',
  getMaterialListMul,
  (reply) => reply?.optionList
)
export const unit = listModule('UnitSelectData', 'getUnitList', 'setUnitList', getAllUnit, whole)
export const style = listModule('styleSelectData', 'getStyleList', 'setStyleList', orNone(getAllStyleList), whole)
export const season = listModule('seasonSelectData', 'getSeasonList', 'setSeasonList', orNone(getAllSeasonList), whole)
