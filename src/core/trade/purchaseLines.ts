import { type Amount, money, moneyText } from '@/core/base/money'
import { discounted } from './cart'

/** What a piece costs the shop: the supplier's price, its discount in percent, and what is left of the price. */
export interface PurchasePrice {
  price: string
  discount: number | string
  truePrice: string
  /** What is left of the price was typed: a discount for all lines leaves it. */
  isAgreed?: boolean
}
export interface PricedPieces extends PurchasePrice {
  quantity: number
  amount: string
  trueAmount: string
}

export const pricedAt = (price: Amount, discount: Amount): PurchasePrice => ({
  price: moneyText(price),
  discount: discount as number | string,
  truePrice: discounted(price, discount),
  isAgreed: undefined
})

/** What was typed into one of its price fields, once the field is left; the other two follow as they must. */
export function typedPrice(line: PurchasePrice, field: keyof PurchasePrice, text: string): PurchasePrice {
  if (field === 'price') return pricedAt(text, line.discount)
  if (field === 'discount') return pricedAt(line.price, text.trim() ? moneyText(text) : 100)
  // Nothing can be taken off nothing.
  if (money(line.price).isZero()) return { ...line, discount: 100, truePrice: '0.00' }
  const truePrice = moneyText(text)
  const discount = moneyText(money(truePrice).div(money(line.price)).times(100))
  return { ...line, truePrice, discount, isAgreed: true }
}

export function discountFault(text: string) {
  if (!text) return '请输入折扣'
  if (Number(text) < 0) return '折扣不能小于0'
  if (!/^(\d+\.?\d*|\.\d+)$/.test(text)) return '请输入正确的数值'
  return /\.\d{3}/.test(text) ? '折扣最多两位小数' : ''
}

/** The most pieces that a line holds. */
export const MOST_PIECES = 999_999_999
/** Why a typed quantity can't stand; `whose`: 采购, 调拨. */
export function quantityFault(text: string, whose: string) {
  if (!text) return `请输入${whose}数量`
  if (Number(text) <= 0) return '请输入大于0的数字'
  if (/\D/.test(text)) return '请输入整数'
  return Number(text) > MOST_PIECES ? `数量不能大于${MOST_PIECES}` : ''
}
