import { PROMOTION_TYPE } from '@/core/base/constants'
import { Decimal, money, moneyText, sum } from '@/core/base/money'
import { isGiftLine } from './cart'
import { fixedPriceRules, fixedPriceSkuKey, getFixedPricePromotion } from './fixedPrice'
import { findLadderRule, getLadderRules, isLadderPromotion } from './ladderRules'
import { promotionKey } from './promotionPicker'
import type { CartLine, CartSku, GiftAllowance, LadderRule, PromotionGroup, SalesPromotionDTO } from './types'

/** Where a group stands against its promotion. Everything that shows, tests or books a promotion reads this. */
export interface GroupEvaluation {
  /** An empty record for SKUs that join none. */
  promotion: SalesPromotionDTO
  /** What is bought; gifts never count in any figure here. */
  bought: { line: CartLine; sku: CartSku }[]
  giftLines: CartLine[]
  /** Before discount, after the SKUs' own discounts, and the part of that whose goods count for points. */
  amount: Decimal
  trueAmount: Decimal
  pointAmount: Decimal
  pieces: number
  /** What the threshold counts, over the whole group; for gifts of the same goods, of the largest SKU alone. */
  unit: '元' | '件'
  isMet: boolean
  /** The tier reached, the one to reach next and how much is missing to it. */
  rule?: LadderRule
  nextRule?: LadderRule
  missing: Decimal
  /** 元 off, a rate in 折, or gift pieces: what the tier reached yields, repeats included. */
  benefit: Decimal
  /** How many gifts each SKU earns, where the gifts are the goods bought. */
  allowances?: GiftAllowance[]
  /** What bundles at a fixed price take off; below 0 when they cost more than their pieces. */
  fixedPriceDiscount: Decimal
  /** fixedPriceSkuKey of the SKUs that stand in complete bundles. */
  bundled: ReadonlySet<string>
}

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

/** A promotion without tiers counts as one with a single tier, the only kind that can repeat. */
function standInSalesPromotion(promotion: SalesPromotionDTO, skus: CartSku[], amount: Decimal, pieces: number) {
  const { salesPromotionConditionValue: effect, salesPromotionConditionConfig: condition } = promotion
  const byAmount = Boolean(promotion.salesPromotionCondition)
  const isLadder = isLadderPromotion(promotion)
  const rules = isLadder
    ? getLadderRules(promotion)
    : [{ condition, promotion: promotion.salesPromotionConditionDiscount }]
  const isRepeated = !isLadder && effect !== 'discount' && promotion.repeatStatus

  const standAt = (value: Decimal) => {
    const reached = findLadderRule(rules, value)
    const nextRule = rules.slice(reached ? reached.index + 1 : 0).find((rule) => money(rule.condition).gt(value))
    const repeats = reached && isRepeated && !money(condition).isZero() ? value.divToInt(money(condition)) : 1
    return {
      unit: byAmount ? ('元' as const) : ('件' as const),
      isMet: Boolean(reached),
      rule: reached?.rule,
      nextRule,
      missing: nextRule ? money(nextRule.condition).minus(value) : ZERO,
      benefit: money(reached?.rule.promotion).times(repeats)
    }
  }
  if (effect !== 'present' || !promotion.samePresentStatus) return standAt(byAmount ? amount : money(pieces))

  const values = skus.map((sku) => money(byAmount ? sku.amount : sku.quantity))
  const allowances = skus
    .map(({ goodsSn, colorId, sizeId }, index) => {
      const count = standAt(values[index]!).benefit.toNumber()
      return { goodsSn, colorId, sizeId, count }
    })
    .filter(({ count }) => count > 0)
  return { ...standAt(Decimal.max(0, ...values)), allowances, benefit: sum(allowances.map(({ count }) => count)) }
}

/** Half a bundle gives nothing; the smallest one decides whether the group takes part at all. */
function standInFixedPrice(promotion: SalesPromotionDTO, skus: CartSku[], pieces: number) {
  const smallest = fixedPriceRules(promotion)[0]?.piece ?? 0
  const { discount, bundled } = getFixedPricePromotion(promotion, skus)
  return { isMet: smallest > 0 && pieces >= smallest, fixedPriceDiscount: discount, bundled }
}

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
    ...(promotion.promotionType === PROMOTION_TYPE.SALES_PROMOTION &&
      standInSalesPromotion(promotion, skus, amount, pieces)),
    ...(promotion.promotionType === PROMOTION_TYPE.FIXED_PRICE && standInFixedPrice(promotion, skus, pieces))
  }
}

/**
 * What a money-off promotion or a fixed price takes off the group's true amount; a reduction takes no more than the
 * cap, which is `trueAmount` in totals and `amount` in requests. What else promotions give stands in the SKUs' prices.
 */
export const promotionAmount = ({ promotion, benefit, fixedPriceDiscount }: GroupEvaluation, cap: Decimal) =>
  promotion.salesPromotionConditionValue === 'reduce' ? Decimal.min(benefit, cap) : fixedPriceDiscount

/** SKUs that get nothing out of the promotion they joined. A special price has no condition to miss. */
export function skusLeftOut({ promotion, bought, isMet, bundled }: GroupEvaluation) {
  const skus = bought.map(({ sku }) => sku)
  if (promotion.promotionType === PROMOTION_TYPE.FIXED_PRICE)
    return skus.filter((sku) => !bundled.has(fixedPriceSkuKey(sku)))
  return promotion.promotionType === PROMOTION_TYPE.SALES_PROMOTION && !isMet ? skus : []
}

/** What points may pay: goods in no promotion, and those of sales promotions where the company allows it. */
function payableWithPoints(group: GroupEvaluation, pointsOnSalesPromotions: boolean) {
  const { promotion, pointAmount, trueAmount } = group
  if (!promotion.id) return pointAmount
  if (!pointsOnSalesPromotions || promotion.promotionType !== PROMOTION_TYPE.SALES_PROMOTION) return new Decimal(0)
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
