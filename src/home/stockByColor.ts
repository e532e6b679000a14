import { isSameId, type Id } from '@/core/base/ids'
import { isGiven } from '@/core/base/money'
import { appStore } from '@/core/store'
import { stockFigure, type ScannedStock } from './scanStock'

interface SizeCell {
  sizeId?: Id
  sizeName: string
  number: number
  sizeDisabled: boolean
}
export interface ColorStock {
  colorId?: Id
  colorName: string
  colorDisabled: boolean
  colorTotal: number
  sizeList: SizeCell[]
}

interface Shade {
  id?: Id
  status?: unknown
}
const isDisabled = (id: Id | undefined, stopped: readonly Shade[], all: readonly Shade[]) => {
  const isIt = (shade: Shade) => isSameId(shade.id, id)
  return isGiven(id) && (stopped.some(isIt) || all.find(isIt)?.status === 0)
}

/** A line for each colour, with its sizes in the shop's order. */
export function stockByColor(rows: ScannedStock[]): ColorStock[] {
  const { color, size } = appStore.state
  const colors = new Map<string, ColorStock>()
  for (const row of rows) {
    const { colorId, sizeId } = row
    const number = stockFigure(row, '')
    const key = String(colorId ?? '')
    const line = colors.get(key) ?? {
      colorId,
      colorName: row.colorName || '默认',
      colorDisabled: isDisabled(colorId, color.stopUseColor, color.allColorList),
      colorTotal: 0,
      sizeList: []
    }
    colors.set(key, line)
    line.colorTotal += number
    const cell = line.sizeList.find((one) => String(one.sizeId ?? '') === String(sizeId ?? ''))
    if (cell) cell.number += number
    else {
      const sizeDisabled = isDisabled(sizeId, size.stopUseSize, size.allSizeList)
      line.sizeList.push({ sizeId, sizeName: row.sizeName || '默认', number, sizeDisabled })
    }
  }
  const place = ({ sizeId }: SizeCell) => {
    const found = size.sizeArr.findIndex(({ id }) => isSameId(id, sizeId))
    return found < 0 ? Infinity : found
  }
  for (const { sizeList } of colors.values())
    sizeList.sort((one, other) => (place(one) === place(other) ? 0 : place(one) - place(other)))
  return [...colors.values()]
}
