import { deal, sum } from './papers.ts'
import { SALES_PROMOTION, SPECIAL_PRICE } from './promotions.ts'
import type { Reduction, SaleLine, Shop } from './types.ts'

interface Goods {
  lines: Pick<SaleLine, 'gift' | 'promotion' | 'trueAmount'>[]
  reductions: Reduction[]
}

/** Special prices, rates and gifts stand in the lines already. */
const isMoneyOff = (shop: Shop, { type, id }: Reduction) =>
  type === SALES_PROMOTION
    ? shop.promotions.find((promotion) => promotion.id === id)?.salesPromotionConditionValue === 'reduce'
    : type !== SPECIAL_PRICE

/** What promotions take off each line: the sales promotions, and all of them. Nothing costs less than nothing. */
export function promotionShares(shop: Shop, { lines, reductions }: Goods) {
  const shares = lines.map(() => ({ sales: 0, all: 0 }))
  for (const reduction of reductions) {
    const { type, id, amount } = reduction
    if (!id || !isMoneyOff(shop, reduction)) continue
    const worth = lines.map(({ gift, promotion, trueAmount }) =>
      !gift && promotion?.type === type && promotion.id === id ? trueAmount : 0
    )
    for (const [place, share] of deal(Math.min(amount, sum(worth, Number)), worth).entries()) {
      shares[place]!.all += share
      if (type === SALES_PROMOTION) shares[place]!.sales += share
    }
  }
  return shares
}
