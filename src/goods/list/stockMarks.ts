import type { GoodsRow } from '@/api/goods'
import { includeAuthority } from '@/core/store/rights'

/** What is wrong with a stock outside its limits; a limit of 0 is none, and sold out is no alarm. */
export function stockMarks({ number, warnNumberLow: low, warnNumberTop: top }: Partial<GoodsRow>): string[] {
  if (!number || !includeAuthority('goodsStoredView')) return []
  return [...(low && number < low ? [`低库存<${low}`] : []), ...(top && number > top ? [`高库存>${top}`] : [])]
}
