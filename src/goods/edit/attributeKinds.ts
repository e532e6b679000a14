import {
  checkBlandNameUnique,
  checkMaterialNameUnique,
  checkSeasonNameUnique,
  checkStyleNameUnique,
  checkUnitNameUnique,
  deleteBland,
  deleteMaterial,
  deleteSeason,
  deleteStyle,
  deleteUnit,
  saveBland,
  saveMaterial,
  saveSeason,
  saveStyle,
  saveUnit
} from '@/api/attributes'
import { HELD_LISTS } from '@/widgets/lists/heldLists'

/** The lists that goods are described with. */
export const ATTRIBUTE_KINDS = {
  品牌: {
    record: 'blandVO',
    right: 'blandEdit',
    ...HELD_LISTS.品牌,
    checkName: checkBlandNameUnique,
    save: saveBland,
    remove: deleteBland
  },
  单位: {
    record: 'UnitVo',
    right: 'unitEdit',
    ...HELD_LISTS.单位,
    checkName: checkUnitNameUnique,
    save: saveUnit,
    remove: deleteUnit
  },
  材质: {
    record: 'materialVO',
    right: 'materialEdit',
    ...HELD_LISTS.材质,
    checkName: checkMaterialNameUnique,
    save: saveMaterial,
    remove: deleteMaterial
  },
  款式: {
    record: 'styleVO',
    right: 'styleEdit',
    ...HELD_LISTS.款式,
    checkName: checkStyleNameUnique,
    save: saveStyle,
    remove: deleteStyle
  },
  季节: {
    record: 'seasonVO',
    right: 'seasonEdit',
    ...HELD_LISTS.季节,
    checkName: checkSeasonNameUnique,
    save: saveSeason,
    remove: deleteSeason
  }
} as const
export type AttributeTitle = keyof typeof ATTRIBUTE_KINDS
