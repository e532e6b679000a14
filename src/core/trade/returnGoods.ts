import { ITEM_TYPE } from '@/core/base/constants'
import { type Amount, cents, Decimal, isGiven, money, moneyText, sum } from '@/core/base/money'
import { discounted, skuKey, withAmounts } from './cart'
import type { ReturnSummary } from './returnPayments'
import type { Id, SkuKey } from './types'

/* The goods of a return: what comes back from a sale, and lines with prices of their own. */

interface SoldLine extends SkuKey {
  price: Amount
  truePrice?: Amount
  discount?: number
  /** Pieces sold. */
  quantity: number
  /** How many of the sold pieces came back before. */
  refundQuantity?: number
  /** What taking back all that is left gives back. */
  goodsRefundAmount?: Amount
}

/** A line of the sale. Its quantity is now what comes back. */
export type ReturnedLine<Line extends SoldLine = SoldLine> = Line & {
  type: typeof ITEM_TYPE.REFUND
  originNum: number
  maxRefundNumber: number
  amount: string
  trueAmount: string
}

/** Each piece gives back what was paid for it, and all that is left exactly what is left of the money. */
export function withReturnQuantity<Line extends SoldLine>(
  line: ReturnedLine<Line>,
  quantity: number
): ReturnedLine<Line> {
  const { price, truePrice, goodsRefundAmount, maxRefundNumber } = line
  const byPiece = money(truePrice).times(quantity)
  const left = money(goodsRefundAmount)
  const trueAmount = quantity && quantity >= maxRefundNumber ? left : Decimal.min(byPiece, left)
  return { ...line, quantity, amount: moneyText(money(price).times(quantity)), trueAmount: moneyText(trueAmount) }
}

/** Everything that can still come back is proposed. */
export function toReturnedLine<Line extends SoldLine>(line: Line): ReturnedLine<Line> {
  const maxRefundNumber = Math.max(0, line.quantity - (line.refundQuantity ?? 0))
  const own = { type: ITEM_TYPE.REFUND, originNum: line.quantity, maxRefundNumber, amount: '', trueAmount: '' }
  return withReturnQuantity<Line>({ ...line, ...own }, maxRefundNumber)
}

/** A line with a price of its own: goods that are taken instead, or that come back without their sale. */
export interface FreeLine extends SkuKey {
  /** 1 the customer takes it, 2 it comes back. */
  type: 1 | 2
  quantity: number
  /** Prices and the discount in percent, or what is being typed into their fields. */
  price: Amount
  discount: Amount
  truePrice: Amount
  amount: string
  trueAmount: string
  packetNumber: 1
  /** 1: this member has bought them before. */
  isReplenish?: 0 | 1
  /** The line's own price is still to come, unless somebody types one. */
  isProvisional?: boolean
}
export type PriceField = 'price' | 'discount' | 'truePrice'

const isNumber = (value: Amount) => isGiven(value) && String(value).trim() !== '' && Number.isFinite(Number(value))

/** As a field is typed into: what follows from it changes along, the field itself stays as it is. */
export function typePrice<Line extends FreeLine>(line: Line, field: PriceField, typed: Amount): Line {
  const next = { ...line, [field]: typed, isProvisional: false }
  const { price, discount, truePrice } = next
  if (field !== 'truePrice')
    return withAmounts(
      isNumber(price) && isNumber(discount) ? { ...next, truePrice: discounted(price, discount) } : next
    )
  if (!isNumber(truePrice)) return next
  if (money(price).isZero()) return withAmounts({ ...next, discount: 100, truePrice: '0.00' })
  return withAmounts({ ...next, discount: moneyText(money(truePrice).times(100).div(money(price))) })
}

/** The field is left: what stands in it is a number now. */
export function leavePrice<Line extends FreeLine>(line: Line, field: PriceField): Line {
  const isEmptyDiscount = field === 'discount' && !isNumber(line.discount)
  return typePrice(line, field, isEmptyDiscount ? 100 : moneyText(line[field]))
}

export const withQuantity = <Line extends FreeLine>(line: Line, quantity: number) => withAmounts({ ...line, quantity })

interface Picked extends SkuKey {
  quantity?: number
  price?: Amount
  truePrice?: Amount
  discount?: Amount
  retailPriceArea?: Amount
}
/**
 * What the goods picker hands over: those that were there keep their prices, and new ones go this way. Where the picker
 * couldn't ask for a price, the retail price stands in for it.
 */
export function fromPicker<P extends Picked, Line extends FreeLine>(
  picked: readonly P[],
  lines: readonly Line[],
  type: FreeLine['type']
): (P & FreeLine)[] {
  const linesBefore = new Map(lines.map((line) => [skuKey(line), line]))
  return picked.map((line) => {
    const before = linesBefore.get(skuKey(line))
    const retail = { price: line.retailPriceArea, truePrice: line.retailPriceArea, discount: 100 }
    const { price, truePrice, discount } = before ?? (isGiven(line.price) ? line : retail)
    return withAmounts({
      ...line,
      type: before?.type ?? type,
      packetNumber: 1 as const,
      isReplenish: before?.isReplenish,
      isProvisional: before ? before.isProvisional : !isGiven(line.price),
      quantity: line.quantity ?? before?.quantity ?? 1,
      price: moneyText(price),
      truePrice: moneyText(truePrice),
      discount: discount ?? 100,
      amount: '',
      trueAmount: ''
    })
  })
}

interface Counted {
  quantity: number
  amount: Amount
  trueAmount: Amount
}
/** Pieces, what they cost by their prices, and what is paid for them. */
export const totalsOf = (lines: readonly Counted[]) => ({
  quantity: sum(lines.map(({ quantity }) => quantity)).toNumber(),
  amount: moneyText(sum(lines.map(({ amount }) => amount))),
  trueAmount: moneyText(sum(lines.map(({ trueAmount }) => trueAmount)))
})
export type ReturnTotals = ReturnType<typeof totalsOf>

/** What comes back less what is taken. */
export const settledTotals = (back: ReturnTotals, taken: ReturnTotals): ReturnSummary & { amount: string } => ({
  quantity: Math.abs(back.quantity + taken.quantity),
  amount: moneyText(money(back.amount).minus(money(taken.amount))),
  trueAmount: moneyText(money(back.trueAmount).minus(money(taken.trueAmount))),
  refundStatus: cents(back.trueAmount).gt(cents(taken.trueAmount))
})

/** By how often the member has bought these goods. One that comes back counts only from its second purchase on. */
export const withPurchases = <Line extends FreeLine>(
  lines: Line[],
  counts: { goodsSn: string; orderGoodsCount: Id }[]
) =>
  lines.map((line) => {
    const count = Number(counts.find(({ goodsSn }) => goodsSn === line.goodsSn)?.orderGoodsCount ?? 0)
    return count ? { ...line, isReplenish: (count > (line.type === ITEM_TYPE.REFUND ? 1 : 0) ? 1 : 0) as 0 | 1 } : line
  })
