import { getGoodsStoreAndReturnCountForReject } from '@/api/documents'
import { getGoodsListStoredCount, type StockCountRow } from '@/api/goods'
import type { Id } from '@/api/replies'
import { yesTo } from '@/core/base/backend/answer'
import { ITEM_TYPE } from '@/core/base/constants'
import { confirmed, showAlert, showText, whileBusy } from '@/core/base/messages'
import { shortOf } from '@/core/trade/shortage'
import { stockName } from '@/core/trade/stock'
import { companySetting, stockBasis } from '@/core/store/companySettings'
import { knownStock } from '@/widgets/sku/knownStock'
import type { NamedLine } from './namedLine'

const nameOf = ({ goodsName = '', colorName = '', sizeName = '' }: NamedLine) => `${goodsName}(${colorName}${sizeName})`
const skuOf = ({ goodsSn, colorId, sizeId }: NamedLine) => ({ goodsSn, colorId, sizeId })
const serialNo = ({ goodsSn, colorId, sizeId }: NamedLine) => [goodsSn, colorId, sizeId].join('-')

async function mayBeTaken(lines: NamedLine[], storehouseId: Id, rows: readonly StockCountRow[]) {
  const [short] = shortOf(lines, rows, storehouseId, stockBasis())
  if (!short) return true
  const title = '库存提示'
  const stock = `商品${stockName(stockBasis())}`
  if (companySetting('saleNegativeStore')) {
    const message = `进行此次操作后，${nameOf(short)}等${stock}将为负，是否确认操作？`
    return confirmed({ title, message })
  }
  showAlert(`有${stock}不足，不可出售`, undefined, title)
  return false
}

/**
 * Without their sale, goods may come back that were never bought, or more of them: the cashier is asked. What is taken
 * instead has to be there.
 */
export async function mayComeBack(lines: readonly NamedLine[], storehouseId: Id, clientId: Id): Promise<boolean> {
  const back = lines.filter(({ type }) => type === ITEM_TYPE.REFUND)
  const taken = lines.filter(({ type }) => type === ITEM_TYPE.SALE)
  if (!back.length) {
    showText('退货商品不允许为空，请添加退货商品！')
    return false
  }
  const inStorehouse = (line: NamedLine) => ({ storehouseId, ...skuOf(line) })
  const goodsList = JSON.stringify(taken.map(inStorehouse))
  if (!companySetting('overReturnTipAvailable')) {
    if (!taken.length) return true
    const rows = await whileBusy('正在提交...', () => knownStock(getGoodsListStoredCount({ goodsList })))
    return rows !== undefined && (!rows.length || mayBeTaken(taken, storehouseId, rows))
  }

  const goodsReturnList = JSON.stringify(back.map(inStorehouse))
  const found = await whileBusy('正在提交...', () =>
    yesTo(getGoodsStoreAndReturnCountForReject({ goodsList, clientId, goodsReturnList }), '退货数量校验失败，请重试')
  )
  if (!found) return false
  const { goodsSaleReturnList, goodStoredList } = found
  const bought = new Map(goodsSaleReturnList?.map((row) => [row.serialNo, Number(row.returnNum)]))
  const tooMany = back.filter((line) => !((bought.get(serialNo(line)) ?? 0) >= line.quantity))
  if (tooMany.length) {
    const message = `以下商品${tooMany.map(nameOf).join('、')}发生超退，是否确认操作？`
    if (!(await confirmed({ title: '超退提示', message }))) return false
  }
  return mayBeTaken(taken, storehouseId, goodStoredList ?? [])
}
