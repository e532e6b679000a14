import type { StorehouseOption } from '@/api/company'
import type { GoodsRow } from '@/api/goods'
import { searchGoodsForSku } from '@/api/stock'
import { yesTo } from '@/core/base/backend/answer'
import { showFail, showSpinnerAfter, successTicker } from '@/core/base/messages'
import { moneyText } from '@/core/base/money'
import { learnColorsAndSizesOf } from '@/core/store/learnColorsAndSizes'
import { colorNameOf, sizeNameOf } from '@/core/store/shades'
import { type EditorLine, withKey } from './useEditor'

/** A colour and size as a document's line shows it. */
export function toEditorLine(row: GoodsRow): EditorLine {
  const { colorId = 0, sizeId = 0 } = row
  return withKey({
    ...row,
    colorId,
    sizeId,
    goodsName: row.name ?? '',
    categoryName: row.categoryName || '未分类',
    currentNumber: row.currentNumber ?? 0,
    factoryPrice: moneyText(row.factoryPrice),
    retailPriceArea: moneyText(row.retailPriceArea),
    colorName: colorNameOf(colorId),
    sizeName: sizeNameOf(sizeId)
  })
}

/**
 * The one colour and size that a scanned code stands for, with its stock in this warehouse. Nothing when there is none,
 * or more than one: the user has been told.
 */
export async function lookUpSku(
  code: string,
  { val: storehouseId = '', storeId }: Partial<StorehouseOption> = {}
): Promise<EditorLine | undefined> {
  const query = { page: 1, searchKey: code, isSupplier: 1 as const, storehouseId }
  const form = storeId == null || storeId === '' ? {} : { visibleStoreIdList: [storeId] }
  const closeSpinner = showSpinnerAfter(200, '扫码成功，正在搜索...')
  const reply = await yesTo(searchGoodsForSku(query, form), '商品查询失败，请重试').finally(closeSpinner)
  if (!reply) return undefined
  const found = reply.object?.optionList
  const [row, ...others] = found ?? []
  if (!row || others.length) {
    // Without a list the backend may say why.
    showFail(row ? '请扫描单品条码' : (!found && reply.content) || `未找到与${code} 相关的商品`)
    return undefined
  }
  await learnColorsAndSizesOf([row])
  return toEditorLine(row)
}

const tell = successTicker(3000)
/** Each message takes the place of the one before: pieces come faster than they can be read. */
export const tellCounted = ({ goodsName, goodsSn, colorName, sizeName }: EditorLine, what = '数量') =>
  tell(`${goodsName}（${goodsSn}，${colorName}，${sizeName}）${what}已增加`)
