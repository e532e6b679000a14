import { getGoodsListStoredCount } from '@/api/goods'
import type { Id } from '@/api/replies'
import { confirmed, showAlert, whileBusy } from '@/core/base/messages'
import { shortOf } from '@/core/trade/shortage'
import { stockKind, stockName } from '@/core/trade/stock'
import { companySetting, stockBasis } from '@/core/store/companySettings'
import { knownStock } from '@/widgets/sku/knownStock'
import type { NamedLine } from './namedLine'

/** Goods that are taken instead have to be there, unless the company sells what it hasn't got. */
export async function isInStock(lines: NamedLine[], storehouseId: Id | undefined): Promise<boolean> {
  if (!lines.length) return true
  const goodsList = lines.map(({ goodsSn, colorId, sizeId }) => ({ storehouseId, goodsSn, colorId, sizeId }))
  const rows = await whileBusy('正在提交...', () =>
    knownStock(getGoodsListStoredCount({ goodsList: JSON.stringify(goodsList) }))
  )
  if (!rows) return false
  const short = shortOf(lines, rows, storehouseId, stockBasis())
  const [first] = short
  if (!first) return true

  // The plain stock goes by this name here.
  const basis = stockBasis() || 'currentNumber'
  const names = (goodsSn: string) => {
    const same = short.filter((line) => line.goodsSn === goodsSn)
    return `${same[0]!.goodsName}（${same.map(({ colorName, sizeName }) => `${colorName} ${sizeName}`).join('、')}）`
  }
  if (companySetting('saleNegativeStore'))
    return confirmed({
      title: '负库存销售提醒',
      message: `进行此次销售后，${names(first.goodsSn)}等${stockKind(basis)}商品的库存将为负，是否确认操作？`
    })
  const all = [...new Set(short.map(({ goodsSn }) => goodsSn))].map(names).join('、')
  showAlert(`商品${all}的${stockName(basis)}不足，请调整数量后出售`)
  return false
}
