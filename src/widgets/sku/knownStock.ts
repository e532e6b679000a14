import { getGoodsStoredCountInfo, type GoodsStockRecord } from '@/api/goods'
import type { Id } from '@/core/base/ids'
import { yesTo } from '@/core/base/backend/answer'
import { showFail } from '@/core/base/messages'

const FAILED = '库存查询失败，请重试'

/**
 * What the backend has counted, for every screen that asks. Nothing when nobody knows, which has been told then: that is
 * neither a stock of 0 nor a reason to sell.
 */
export async function knownStock<Row>(
  request: Promise<Row[]>,
  failure = FAILED,
  tell: (message: string) => void = showFail
): Promise<Row[] | undefined> {
  const rows: unknown = await yesTo(request, failure, tell)
  if (!rows || Array.isArray(rows)) return rows as Row[] | undefined
  tell(failure)
  return undefined
}

/** One style, SKU by SKU: in this warehouse, or in each. Goods that have never been anywhere may have no list. */
export const stockOfStyle = (
  goods: { goodsSn: string; storehouseId?: Id },
  ...telling: [failure?: string, tell?: (message: string) => void]
): Promise<GoodsStockRecord[] | undefined> =>
  knownStock(
    getGoodsStoredCountInfo(goods).then((rows) => rows ?? []),
    ...telling
  )
