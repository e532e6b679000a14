import { expect, test } from 'vitest'
import { stockMatrix } from './stockMatrix'

const NAMES = { 1: '白色', 2: '黑色', 8: '停用色' }
const record = (storehouseId: number, colorId: keyof typeof NAMES, sizeId: number, number: number | null) => ({
  storehouseId,
  storehouseName: `仓库${storehouseId}`,
  colorId,
  colorName: NAMES[colorId],
  sizeId,
  number
})
const goods = { colorIds: [2, 1], sizeIds: [10, 11], storehouseIds: [1, 2] }

test('stock stands by warehouse, colour and size, and merged, in the order of the colours', () => {
  const { goodsTableList, mergeData, totalStock } = stockMatrix(
    [
      record(1, 1, 10, 3),
      record(1, 1, 10, 99), // the same once more
      record(1, 2, 10, 0),
      record(1, 2, 11, null),
      record(2, 1, 10, 4),
      record(2, 1, 11, -1),
      record(3, 1, 10, 50), // a warehouse out of use
      record(1, 8, 10, 50), // a colour out of use
      record(1, 1, 77, 50)
    ],
    goods
  )
  expect(mergeData).toEqual([
    { colorId: 2, colorName: '黑色', sum: 0, stockMap: { 10: 0, 11: null } },
    { colorId: 1, colorName: '白色', sum: 6, stockMap: { 10: 7, 11: -1 } }
  ])
  expect(goodsTableList.map(({ storehouseName }) => storehouseName)).toEqual(['仓库1', '仓库2'])
  expect(goodsTableList[0]!.tableDataChildren.map((row) => row.stockMap)).toEqual([{ 10: 0, 11: null }, { 10: 3 }])
  expect(totalStock).toBe(6)
})

test('goods that have never been anywhere have no rows', () => {
  expect(stockMatrix([], goods)).toEqual({ goodsTableList: [], mergeData: [], totalStock: 0 })
})
