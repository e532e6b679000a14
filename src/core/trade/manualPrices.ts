import { type Amount, cents, isGiven, money, moneyText } from '@/core/base/money'
import { discounted } from './cart'
import type { CartSku, HandPrices } from './types'

/* Prices that the cashier sets for one SKU by hand. */

type Priced = Pick<CartSku, 'price' | 'discount' | 'truePrice'>

const isNumber = (value: Amount) => isGiven(value) && Number.isFinite(Number(value))

/** The price of another price type; the discount stays. */
export const withPrice = <S extends Priced>(sku: S, price: Amount): S => ({
  ...sku,
  price: moneyText(price),
  truePrice: discounted(price, sku.discount)
})

/** A discount in percent; what is no number yet counts as none. */
export const withDiscount = <S extends Priced>(sku: S, discount: string | number): S => ({
  ...sku,
  discount,
  truePrice: discounted(sku.price, isNumber(discount) ? discount : 100)
})

/** What the customer pays for a piece; the discount follows from it. Without a price, it becomes the price. */
export function withTruePrice<S extends Priced>(sku: S, wanted: Amount): S {
  const truePrice = moneyText(wanted)
  if (money(truePrice).isZero()) return { ...sku, truePrice, discount: 0 }
  if (money(sku.price).isZero()) return { ...sku, price: truePrice, truePrice, discount: 100 }
  return { ...sku, truePrice, discount: cents(money(truePrice).times(100).div(money(sku.price))).toNumber() }
}

/** A piece at its new price, as far as the cashier hasn't set it. */
export function withHandPrices<S extends Priced>(sku: S, { price, discount, truePrice }: HandPrices = {}): S {
  const priced = price === undefined ? sku : withPrice(sku, price)
  if (truePrice !== undefined) return withTruePrice(priced, truePrice)
  return discount === undefined ? priced : withDiscount(priced, discount)
}

/** What the customer pays is set, whatever the piece costs. */
export const isPriceSet = ({ price, discount, truePrice }: HandPrices = {}) =>
  truePrice !== undefined || (price !== undefined && discount !== undefined)

/** The cashier sets one of the three: it stays, whatever the piece costs later, and so does what was set before. */
export function setByHand<S extends Priced & Pick<CartSku, 'setByHand'>>(sku: S, now: HandPrices): S {
  const { price, discount, truePrice } = sku.setByHand ?? {}
  // Another price type leaves what a typed price took off.
  const rate = truePrice === undefined ? discount : sku.discount
  return {
    ...withHandPrices(sku, now),
    setByHand: now.price === undefined ? { price, ...now } : { discount: rate, ...now }
  }
}

/** Why a typed price can't be taken. */
export function truePriceRefusal(text: string) {
  if (!text.trim()) return '请输入折后价'
  if (Number(text) < 0) return '折后价不能小于0'
  return isNumber(text) ? undefined : '请输入有效数字'
}
