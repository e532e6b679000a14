import {
  checkColorGroupNameUnique,
  checkColorHide,
  checkColorNameUnique,
  checkSizeGroupNameUnique,
  checkSizeHide,
  checkSizeNameUnique,
  deleteColor,
  deleteColorGroup,
  deleteSize,
  deleteSizeGroup,
  insertColorGroup,
  saveSize,
  saveSizeGroup,
  updateColor,
  type AttributeGroup,
  type ColorRow,
  type SizeRow
} from '@/api/attributes'
import type { Id } from '@/api/replies'
import { showAlert, showSuccess } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { colorsInUse, sizesInUse } from '@/core/store/shades'

/* Colours and sizes are chosen and maintained alike: this table holds every difference. */

/** A colour or a size. */
export type Shade = ColorRow & SizeRow
export type KindName = 'color' | 'size'

const { state } = appStore

const color = {
  word: '颜色',
  right: 'colorEdit',
  group: 'colorGroupId',
  holdHint: '长按可以编辑/删除颜色',
  namePlaceholder: '颜色名称',
  inUse: (): Shade[] => colorsInUse(),
  stopped: (): Shade[] => state.color.stopUseColor,
  groups: (): AttributeGroup[] => state.color.colorGroup,
  load: (Cache = false) => appStore.dispatch('color/setColors', { Cache }),
  loadGroups: (cache = false) => appStore.dispatch('color/setColorGroup', cache),
  checkGroupName: checkColorGroupNameUnique,
  saveGroup: insertColorGroup,
  deleteGroup: deleteColorGroup,
  groupSaved: () => showSuccess('操作成功'),
  checkName: checkColorNameUnique,
  save: updateColor,
  remove: deleteColor,
  async askHide(goodsSn: string, colorList: Pick<Shade, 'id' | 'name'>[]) {
    const { statusCode, object } = await checkColorHide({ goodsSn, colorList })
    return { statusCode, answers: object?.properties?.map(({ colorId: id, canHide }) => ({ id, canHide })) }
  }
} as const

type Kind = { [K in keyof typeof color]: (typeof color)[K] extends string ? string : (typeof color)[K] } & {
  group: 'colorGroupId' | 'sizeGroupId'
}

const size: Kind = {
  word: '尺码',
  right: 'sizeEdit',
  group: 'sizeGroupId',
  holdHint: '长按选项可以编辑/删除尺码',
  namePlaceholder: '输入尺码名称',
  inUse: () => sizesInUse(),
  stopped: () => state.size.stopUseSize,
  groups: () => state.size.sizeGroup,
  load: (Cache = false) => appStore.dispatch('size/setSizes', { Cache }),
  loadGroups: (cache = false) => appStore.dispatch('size/setSizeGroup', cache),
  checkGroupName: checkSizeGroupNameUnique,
  saveGroup: saveSizeGroup,
  deleteGroup: deleteSizeGroup,
  groupSaved: () => showAlert('操作成功'),
  checkName: checkSizeNameUnique,
  save: saveSize,
  remove: deleteSize,
  async askHide(goodsSn, sizeList) {
    const { statusCode, object } = await checkSizeHide({ goodsSn, sizeList })
    return { statusCode, answers: object?.properties?.map(({ sizeId: id, canHide }) => ({ id, canHide })) }
  }
}

export const KINDS: Record<KindName, Kind> = { color, size }

/** Ids of the two groups that the backend doesn't know. */
export const ALL_GROUP = '0'
export const STOPPED_GROUP = '-2'

/** More than these aren't chosen at once. */
export const MOST = 27

/** A colour or size that may have been stopped for the whole company. */
export const findShade = (kind: KindName, id: Id) =>
  [...KINDS[kind].inUse(), ...KINDS[kind].stopped()].find((row) => String(row.id) === String(id))
