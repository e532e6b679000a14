import type { GoodsStockRecord } from '@/api/goods'
import { isSameId, type Id } from '@/core/base/ids'
import { sum } from '@/core/base/money'

/** The stock of one colour by size: null where it isn't known, nothing where the size has never been. */
export interface ColorStockRow {
  colorId: Id
  colorName: string
  sum: number
  stockMap: Record<Id, number | null>
}
export interface StorehouseStockGroup {
  storehouseId: Id
  storehouseName: string
  tableDataChildren: ColorStockRow[]
}

const total = (numbers: (number | null | undefined)[]) => sum(numbers).toNumber()

/** A row for each colour that has records, in the order of the colours. */
const byColor = (records: readonly GoodsStockRecord[], colorIds: readonly Id[]): ColorStockRow[] =>
  colorIds.flatMap((id) => {
    const ofColor = records.filter(({ colorId }) => isSameId(colorId, id))
    if (!ofColor.length) return []
    const stockMap: ColorStockRow['stockMap'] = {}
    for (const { sizeId, number } of ofColor)
      stockMap[sizeId] = sizeId in stockMap ? total([stockMap[sizeId], number]) : number
    return {
      colorId: id,
      colorName: ofColor[0]!.colorName ?? '',
      sum: total(ofColor.map(({ number }) => number)),
      stockMap
    }
  })

/** One style's stock for each warehouse, and in all of them together. Of two records for the same, the first counts. */
export function stockMatrix(
  records: readonly GoodsStockRecord[],
  { colorIds, sizeIds, storehouseIds }: Record<'colorIds' | 'sizeIds' | 'storehouseIds', readonly Id[]>
) {
  const keyOf = ({ sizeId, colorId, storehouseId }: GoodsStockRecord) => `${sizeId}_${colorId}_${storehouseId}`
  const holds = (ids: readonly Id[]) => {
    const known = new Set(ids.map(String))
    return (id: Id) => known.has(String(id))
  }
  const [isColor, isSize, isStorehouse] = [holds(colorIds), holds(sizeIds), holds(storehouseIds)]
  const seen = new Map<string, GoodsStockRecord>()
  for (const record of records)
    if (isColor(record.colorId) && isSize(record.sizeId) && isStorehouse(record.storehouseId))
      if (!seen.has(keyOf(record))) seen.set(keyOf(record), record)
  const counted = [...seen.values()]

  const mergeData = byColor(counted, colorIds)
  const goodsTableList = [...new Set(counted.map(({ storehouseId }) => storehouseId))].map(
    (storehouseId): StorehouseStockGroup => {
      const here = counted.filter((record) => isSameId(record.storehouseId, storehouseId))
      return {
        storehouseId,
        storehouseName: here[0]!.storehouseName ?? '',
        tableDataChildren: byColor(here, colorIds)
      }
    }
  )
  return { goodsTableList, mergeData, totalStock: total(mergeData.map((row) => row.sum)) }
}
