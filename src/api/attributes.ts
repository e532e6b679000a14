import type { Id, NameCheck, ServerReply } from './replies'
import { as, cachedPost, post, write } from './rows'

/* What goods are described with: colours, sizes, brands and the like. The backend spells brand "bland". */

export interface AttributeRow {
  id: Id
  name: string
  showOrder?: number
  isShow?: number
}

interface ColorOrSizeRow {
  id: Id
  name: string
  code?: string
  /** 1 while it is in use, 0 or missing once it is stopped. */
  status?: number | null
  /** 1: new goods start with it. */
  isDefault?: number
  showOrder?: number
}
export interface ColorRow extends ColorOrSizeRow {
  colorGroupId?: Id
}
export interface SizeRow extends ColorOrSizeRow {
  sizeGroupId?: Id
}
export interface AttributeGroup {
  id: Id
  name: string
}

const GOODS = '/admin/inner/goods/'

/** Colours and sizes are saved by one form. */
type Shade = ColorRow & SizeRow
/** Switches may go as texts. */
type Saved<T> = { [Field in keyof T]?: Field extends 'status' | 'isDefault' ? T[Field] | '0' | '1' : T[Field] }

/** What all of them have in common. A record is saved without an id when it is new. */
const editing = <T extends { id: Id }>(kind: string, save = 'SaveOrUpdate') => ({
  checkName: post<NameCheck, { newName: string; id?: Id }>(`${GOODS}${kind}NameIsUnique.ac`, as.queryBody),
  save: write<ServerReply, Saved<T>>(`${GOODS}${kind}${save}.ac`, as.body),
  remove: write<ServerReply, { id: Id }>(`${GOODS}${kind}Delete.ac`, as.query)
})

export const getColorGroupList = cachedPost<AttributeGroup[]>(`${GOODS}color/colorGroupListJSON.ac`)
export const {
  checkName: checkColorGroupNameUnique,
  save: insertColorGroup,
  remove: deleteColorGroup
} = editing<AttributeGroup>('color/colorGroup', 'Insert')

export const getAllColorList = cachedPost<{ rows: ColorRow[] }>(`${GOODS}color/allColorListJSON.ac`, as.query)
export const {
  checkName: checkColorNameUnique,
  save: updateColor,
  remove: deleteColor
} = editing<Shade>('color/color', 'Update')

export const getSizeAllGroupList = cachedPost<AttributeGroup[]>(`${GOODS}size/sizeAllGroupList.ac`)
export const {
  checkName: checkSizeGroupNameUnique,
  save: saveSizeGroup,
  remove: deleteSizeGroup
} = editing<AttributeGroup>('size/sizeGroup')

export const getAllSizeList = cachedPost<{ rows: SizeRow[] }>(`${GOODS}size/allSizeListJSON.ac`, as.query)
export const { checkName: checkSizeNameUnique, save: saveSize, remove: deleteSize } = editing<Shade>('size/size')

export const getAllBland = cachedPost<AttributeRow[]>(`${GOODS}bland/getAllBlandJSON.ac`)
export const {
  checkName: checkBlandNameUnique,
  save: saveBland,
  remove: deleteBland
} = editing<AttributeRow>('bland/bland')

export const getMaterialListMul = cachedPost<{ optionList: AttributeRow[] }>(`${GOODS}material/materialListMulJSON.ac`)
export const {
  checkName: checkMaterialNameUnique,
  save: saveMaterial,
  remove: deleteMaterial
} = editing<AttributeRow>('material/material')

export const getAllUnit = cachedPost<AttributeRow[]>(`${GOODS}unit/getAllUnitJSON.ac`)
export const { checkName: checkUnitNameUnique, save: saveUnit, remove: deleteUnit } = editing<AttributeRow>('unit/unit')

export const getAllStyleList = cachedPost<AttributeRow[] | null>(`${GOODS}style/allStyleListJSON.ac`, as.none, {
  data: {}
})
export const {
  checkName: checkStyleNameUnique,
  save: saveStyle,
  remove: deleteStyle
} = editing<AttributeRow>('style/style')

export const getAllSeasonList = cachedPost<AttributeRow[] | null>(`${GOODS}season/allSeasonListJSON.ac`, as.none, {
  data: {}
})
export const {
  checkName: checkSeasonNameUnique,
  save: saveSeason,
  remove: deleteSeason
} = editing<AttributeRow>('season/season')
/** Which colours of these goods may be hidden: all but those with canHide false. */
export const checkColorHide = post<
  ServerReply<{ properties?: { colorId: Id; canHide: boolean }[] }>,
  { goodsSn: string; colorList: Pick<ColorRow, 'id' | 'name'>[] }
>(`${GOODS}checkColorHide.ac`, as.body)
export const checkSizeHide = post<
  ServerReply<{ properties?: { sizeId: Id; canHide: boolean }[] }>,
  { goodsSn: string; sizeList: Pick<SizeRow, 'id' | 'name'>[] }
>(`${GOODS}checkSizeHide.ac`, as.body)
