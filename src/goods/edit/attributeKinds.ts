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
import { appStore } from '@/core/store'

const { state, dispatch } = appStore

/** The lists that goods are described with. */
export const ATTRIBUTE_KINDS = {
  品牌: {
    record: 'blandVO',
    right: 'blandEdit',
    list: () => state.bland.blandSelectData,
    load: () => dispatch('bland/setBindList', false),
    checkName: checkBlandNameUnique,
    save: saveBland,
    remove: deleteBland
  },
  单位: {
    record: 'UnitVo',
    right: 'unitEdit',
    list: () => state.unit.UnitSelectData,
    load: () => dispatch('unit/setUnitList', false),
    checkName: checkUnitNameUnique,
    save: saveUnit,
    remove: deleteUnit
  },
  材质: {
    record: 'materialVO',
    right: 'materialEdit',
    list: () => state.material.materialSelectData,
    load: () => dispatch('material/setMaterialList', false),
    checkName: checkMaterialNameUnique,
    save: saveMaterial,
    remove: deleteMaterial
  },
  款式: {
    record: 'styleVO',
    right: 'styleEdit',
    list: () => state.style.styleSelectData,
    load: () => dispatch('style/setStyleList', false),
    checkName: checkStyleNameUnique,
    save: saveStyle,
    remove: deleteStyle
  },
  季节: {
    record: 'seasonVO',
    right: 'seasonEdit',
    list: () => state.season.seasonSelectData,
    load: () => dispatch('season/setSeasonList', false),
    checkName: checkSeasonNameUnique,
    save: saveSeason,
    remove: deleteSeason
  }
} as const
export type AttributeTitle = keyof typeof ATTRIBUTE_KINDS
