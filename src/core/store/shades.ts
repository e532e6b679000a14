import type { ColorRow, SizeRow } from '@/api/attributes'
import { CODELESS_GOODS } from '@/core/base/constants'
import { isSameId, type Id } from '@/core/base/ids'
import { appStore } from '@/core/store'

/* The company's colours and sizes, with 均色 and 均码: goods that don't differ have these, listed or not. */

export const UNIFORM = {
  color: { id: 0, name: CODELESS_GOODS.COLOR_NAME, status: 1 },
  size: { id: 0, name: CODELESS_GOODS.SIZE_NAME, status: 1 }
} as const

const known = () => appStore.state
const withUniform = <Row extends ColorRow | SizeRow>(rows: Row[], all: Row[], uniform: Row) =>
  all.some(({ id }) => isSameId(id, 0)) ? rows : [...rows, uniform]

export const allColors = () => withUniform(known().color.allColorList, known().color.allColorList, UNIFORM.color)
export const allSizes = () => withUniform(known().size.allSizeList, known().size.allSizeList, UNIFORM.size)
export const colorsInUse = () => withUniform(known().color.colors, known().color.allColorList, UNIFORM.color)
export const sizesInUse = () => withUniform(known().size.sizeArr, known().size.allSizeList, UNIFORM.size)

const nameIn = (names: Record<string, string> | null, id: Id, uniform: { name: string }) =>
  names?.[id] ?? (isSameId(id, 0) ? uniform.name : '')
/** Empty for one that this device doesn't know. */
export const colorNameOf = (id: Id) => nameIn(known().color.allColorMap, id, UNIFORM.color)
export const sizeNameOf = (id: Id) => nameIn(known().size.allSizeMap, id, UNIFORM.size)
