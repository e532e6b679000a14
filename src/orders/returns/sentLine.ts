import type { Id } from '@/api/replies'
import { ITEM_TYPE } from '@/core/base/constants'
import { skuKey } from '@/core/trade/cart'
import type { SkuKey } from '@/core/trade/types'

/** A line of a return as it was sent: of a sale its id tells it, else SKU and direction. */
export interface SentLine {
  key: Id
  quantity: number
  trueAmount: string
}
export const sentLine = (key: Id, { quantity, trueAmount }: Omit<SentLine, 'key'>): SentLine => ({
  key,
  quantity,
  trueAmount
})

/** Goods that come back. With their sale or without, they are paid out once. */
export const comingBack = (lines: readonly (SkuKey & { type: number })[]) =>
  lines.flatMap((line) => (line.type === ITEM_TYPE.REFUND ? skuKey(line) : []))
