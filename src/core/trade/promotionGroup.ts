import { PROMOTION_TYPE } from '@/core/base/constants'
import { Decimal, money, moneyText, sum } from '@/core/base/money'
import { isGiftLine, promotionKey } from './cart'
import { promotionTraits } from './promotionKinds'
import type { CartLine, CartSku, GroupEvaluation, PromotionGroup } from './types'

/** A line with some of its SKUs. */
const partOf = (line: CartLine, skuList: CartSku[]) =>
  skuList.length === line.skuList.length ? line : { ...line, skuList }

/** The cart by promotion: a group for each one joined, then what could join one but doesn't, then the rest. */
export function groupCart(cartList: CartLine[]): PromotionGroup[] {
  const joined = new Map<string, PromotionGroup>()
  const undecided: PromotionGroup = []
  const plain: PromotionGroup = []
  for (const line of cartList) {
    if (isGiftLine(line)) continue
    const rest: CartSku[] = []
    for (const sku of line.skuList) {
      if (sku.promotionActivity?.id) {
        const key = promotionKey(sku.promotionActivity)
        if (!joined.has(key)) joined.set(key, [])
        joined.get(key)!.push(partOf(line, [sku]))
      } else if (sku.lstSalesPromotionDTO?.length) undecided.push(partOf(line, [sku]))
      else rest.push(sku)
    }
    if (rest.length) plain.push(partOf(line, rest))
  }
  for (const line of cartList) {
    if (!isGiftLine(line)) continue
    const id = line.skuList[0]!.promotionId ?? undefined
    joined.get(promotionKey({ id, promotionType: PROMOTION_TYPE.SALES_PROMOTION }))?.push(line)
  }
  return [...joined.values(), undecided, plain].filter(({ length }) => length > 0)
}

const ZERO = new Decimal(0)
const UNMET = { unit: '件', isMet: false, missing: ZERO, benefit: ZERO, fixedPriceDiscount: ZERO } as const

/** Amounts of the cart have two decimals: as whole cents they add up exactly, and many times faster than decimals. */
const sumCents = (amounts: string[]) =>
  money(amounts.reduce((total, amount) => total + (Math.round(Number(amount) * 100) || 0), 0)).div(100)

export function evaluateGroup(group: PromotionGroup): GroupEvaluation {
  const bought = group.flatMap((line) => (isGiftLine(line) ? [] : line.skuList.map((sku) => ({ line, sku }))))
  const skus = bought.map(({ sku }) => sku)
  const promotion = skus[0]?.promotionActivity ?? {}
  const pieces = skus.reduce((count, { quantity }) => count + quantity, 0)
  const amount = sumCents(skus.map((sku) => sku.amount))
  return {
    promotion,
    bought,
    giftLines: group.filter(isGiftLine),
    amount,
    trueAmount: sumCents(skus.map((sku) => sku.trueAmount)),
    pointAmount: sumCents(bought.flatMap(({ line, sku }) => (line.clientPointState === 1 ? sku.trueAmount : []))),
    pieces,
    ...UNMET,
    bundled: new Set(),
    ...promotionTraits(promotion)?.stand(promotion, { skus, amount, pieces })
  }
}

/**
 * What a money-off promotion or a fixed price takes off the group's true amount; a reduction takes no more than the
 * cap, which is `trueAmount` in totals and `amount` in requests. What else promotions give stands in the SKUs' prices.
 */
export const promotionAmount = (group: GroupEvaluation, cap: Decimal) =>
  promotionTraits(group.promotion)?.takesOff?.(group, cap) ?? ZERO

/** SKUs that get nothing out of the promotion they joined. */
export const skusLeftOut = (group: GroupEvaluation) => promotionTraits(group.promotion)?.leavesOut(group) ?? []

/** What points may pay: goods in no promotion, and those of sales promotions where the company allows it. */
function payableWithPoints(group: GroupEvaluation, pointsOnSalesPromotions: boolean) {
  const { promotion, pointAmount, trueAmount } = group
  if (!promotion.id) return pointAmount
  if (!pointsOnSalesPromotions || !promotionTraits(promotion)?.isSalesPromotion) return ZERO
  return Decimal.max(0, pointAmount.minus(promotionAmount(group, trueAmount)))
}

/** The register's `cartListAmount` and the sale form's `orderTotals`. */
export function cartTotals(evaluations: GroupEvaluation[], pointsOnSalesPromotions = false) {
  const reductions = sum(evaluations.map((group) => promotionAmount(group, group.trueAmount)))
  return {
    totalAmount: moneyText(sum(evaluations.map(({ amount }) => amount))),
    totalTrueAmount: moneyText(sum(evaluations.map(({ trueAmount }) => trueAmount)).minus(reductions)),
    clientPointTotalTrueAmount: moneyText(
      sum(evaluations.map((group) => payableWithPoints(group, pointsOnSalesPromotions)))
    ),
    promotionAmount: reductions
  }
}
