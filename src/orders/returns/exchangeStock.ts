import { getGoodsListStoredCount, type StockCountRow } from '@/api/goods'
import type { Id } from '@/api/replies'
import { confirmed, showAlert, whileBusy } from '@/core/base/messages'
import { companySetting, stockBasis } from '@/core/store/companySettings'
import { knownStock } from '@/widgets/sku/knownStock'
import type { NamedLine } from './namedLine'

/** Lines of which the warehouse hasn't got enough. */
export function shortLines(lines: readonly NamedLine[], storehouseId: Id | undefined, rows: readonly StockCountRow[]) {
  const basis = stockBasis()
  return lines.filter(({ goodsSn, colorId, sizeId, quantity }) => {
    const row = rows.find(({ serialNo }) => serialNo === [storehouseId, goodsSn, colorId, sizeId].join('-'))
    const stock = basis === 'availableNumber' ? (row?.availableNumber ?? row?.number) : row?.number
    return Number(stock ?? 0) < quantity
  })
}

/** Goods that are taken instead have to be there, unless the company sells what it hasn't got. */
export async function isInStock(lines: NamedLine[], storehouseId: Id | undefined): Promise<boolean> {
  if (!lines.length) return true
  const goodsList = lines.map(({ goodsSn, colorId, sizeId }) => ({ storehouseId, goodsSn, colorId, sizeId }))
  const rows = await whileBusy('正在提交...', () =>
    knownStock(getGoodsListStoredCount({ goodsList: JSON.stringify(goodsList) }))
  )
  if (!rows) return false
  const short = shortLines(lines, storehouseId, rows)
  const [first] = short
  if (!first) return true

  const isAvailable = stockBasis() === 'availableNumber'
  const names = (goodsSn: string) => {
    const same = short.filter((line) => line.goodsSn === goodsSn)
    return `${same[0]!.goodsName}（${same.map(({ colorName, sizeName }) => `${colorName} ${sizeName}`).join('、')}）`
  }
  if (companySetting('saleNegativeStore'))
    return confirmed({
      title: '负库存销售提醒',
      message: `进行此次销售后，${names(first.goodsSn)}等${isAvailable ? '可用商品' : '当前商品'}的库存将为负，是否确认操作？`
    })
  const all = [...new Set(short.map(({ goodsSn }) => goodsSn))].map(names).join('、')
  showAlert(`商品${all}的${isAvailable ? '可用' : '当前'}库存不足，请调整数量后出售`)
  return false
}
