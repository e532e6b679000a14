import { uniq } from 'es-toolkit'
import { getClientWithPrices } from '@/api/register'
import type { Id } from '@/api/replies'

/** How often a customer has bought these goods; nothing when it can't be asked. */
export async function repeatPurchases(clientId: Id | undefined, goods: readonly { goodsSn: string }[]) {
  const goodsSnArr = uniq(goods.map(({ goodsSn }) => goodsSn))
  if (!goodsSnArr.length) return []
  const reply = await getClientWithPrices({ id: clientId || 0, goodsSnArr }).catch(() => undefined)
  return reply?.goodsTotalCountList ?? []
}
