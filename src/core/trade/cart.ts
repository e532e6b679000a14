import { pick } from 'es-toolkit'
import { type Amount, isGiven, money, moneyText } from '@/core/base/money'
import type { CartLine, CartSku, SalesPromotionDTO, SkuKey } from './types'

/** Which SKU this is, whether its ids are numbers or texts. */
export const skuKey = ({ goodsSn, colorId, sizeId }: SkuKey) => `${goodsSn}:${colorId}:${sizeId}`

export const isSameSku = (one: SkuKey, other: SkuKey) => skuKey(one) === skuKey(other)

/** Tells promotions apart: ids count only within their type. */
export const promotionKey = ({ id, promotionType }: SalesPromotionDTO) => `${promotionType}-${id}`

export const isSamePromotion = (one: SalesPromotionDTO = {}, other: SalesPromotionDTO = {}) =>
  promotionKey(one) === promotionKey(other)

/** A line holds either gifts or goods that are bought. */
export const isGiftLine = (line: CartLine) => Boolean(line.skuList[0]?.isGift)

/** A unit price, or the rate of another discount, after a discount in percent. */
export const discounted = (price: Amount, discount: Amount) => moneyText(money(price).times(money(discount)).div(100))

/** What so many pieces come to, before and after discount. */
export const skuAmounts = ({
  price,
  truePrice,
  quantity
}: Record<'price' | 'truePrice', Amount> & { quantity: number }) => ({
  amount: moneyText(money(price).times(quantity)),
  trueAmount: moneyText(money(truePrice).times(quantity))
})
export const withAmounts = <T extends Parameters<typeof skuAmounts>[0]>(sku: T) => ({
  ...sku,
  ...skuAmounts(sku)
})

/** Goods without a code are never the same as others, whatever their number. */
const boughtLine = (cart: CartLine[], goodsSn: string) =>
  cart.find((line) => line.goodsSn === goodsSn && !line.isCodeLess && !isGiftLine(line))

/** The SKU as it is bought in the cart, whatever is given away of it. */
export const findBoughtSku = (cart: CartLine[], sku: SkuKey) =>
  boughtLine(cart, sku.goodsSn)?.skuList.find((one) => isSameSku(one, sku))

const LINE_FIELDS = [
  'id',
  'goodId',
  'goodsSn',
  'name',
  'imagine',
  'retailPriceArea',
  'sizeIds',
  'colorIds',
  'sizeIdNoHiddens',
  'colorIdNoHiddens',
  'clientPointState',
  'isCodeLess'
] as const
const PRICE_FIELDS = [
  'price',
  'discount',
  'truePrice',
  'setByHand',
  'clientItemPrice',
  'storePrice',
  'promotionActivity',
  'promotionOptOut',
  'lstSalesPromotionDTO',
  'isProvisional'
] as const

/**
 * A SKU into the cart. One that is there takes the new quantity, prices and promotion, or with `accumulate` only grows.
 * Goods without a code get a line each time, unless `edited` names the cart's own SKU that is meant.
 */
export function addSkuToCart(
  cart: CartLine[],
  goods: Omit<CartLine, 'skuList'>,
  sku: Omit<CartSku, 'amount' | 'trueAmount'>,
  { accumulate = false, edited }: { accumulate?: boolean; edited?: CartSku } = {}
): CartLine[] {
  const line = goods.isCodeLess
    ? cart.find(({ skuList }) => edited && skuList.includes(edited))
    : boughtLine(cart, goods.goodsSn)
  if (!line) {
    const skuList = [{ ...withAmounts(sku), packetNumber: 1 }]
    return [...cart, { ...pick(goods, LINE_FIELDS), quantity: sku.quantity, skuList }]
  }
  const before = line.skuList.find((one) => isSameSku(one, sku))
  const change = accumulate ? {} : pick(sku, PRICE_FIELDS)
  const quantity = accumulate && before ? before.quantity + sku.quantity : sku.quantity
  const skuList = before
    ? line.skuList.map((one) => (one === before ? withAmounts({ ...before, ...change, quantity }) : one))
    : [...line.skuList, withAmounts(sku)]
  const clientPointState = (!accumulate && goods.clientPointState) || line.clientPointState
  return cart.map((one) => (one === line ? { ...line, clientPointState, skuList } : one))
}

/** The cart with fewer pieces of a SKU that is bought there; without the SKU when none is left. */
export function takeFromCart(cart: CartLine[], sku: SkuKey, count: number): CartLine[] {
  const before = findBoughtSku(cart, sku)
  if (!before) return cart
  if (before.quantity <= count) return removeCartSku(cart, before)
  return addSkuToCart(cart, boughtLine(cart, sku.goodsSn)!, { ...before, quantity: -count }, { accumulate: true })
}

/** Prices and promotions that are known for a SKU, put on the piece in the cart; its quantity stays. */
export function updateCartSkuPrices(
  cart: CartLine[],
  priced: Omit<CartSku, 'quantity' | 'amount' | 'trueAmount'> & Pick<CartLine, 'clientPointState'>
): CartLine[] {
  const line = boughtLine(cart, priced.goodsSn)
  const change = pick(priced, [...PRICE_FIELDS, 'retailPriceArea'])
  const skuList = line?.skuList.map((sku) => (isSameSku(sku, priced) ? withAmounts({ ...sku, ...change }) : sku))
  return cart.map((one) =>
    one === line && skuList ? { ...line, clientPointState: priced.clientPointState, skuList } : one
  )
}

/** The cart without one SKU: its own record, or else the first of the same goods, bought or given, in the same promotion. */
export function removeCartSku(cart: CartLine[], sku: CartSku): CartLine[] {
  const skus = cart.flatMap(({ skuList }) => skuList)
  const gone = skus.includes(sku)
    ? sku
    : skus.find(
        (one) =>
          isSameSku(one, sku) &&
          Boolean(one.isGift) === Boolean(sku.isGift) &&
          isSamePromotion(one.promotionActivity, sku.promotionActivity)
      )
  return cart.flatMap((line) => {
    const skuList = line.skuList.filter((one) => one !== gone)
    if (skuList.length === line.skuList.length) return line
    return skuList.length ? { ...line, skuList } : []
  })
}

/** The cart as it was at 结算, with a discount over the whole order on top of each SKU's own. */
export function discountOrder(original: CartLine[], orderDiscount: Amount): CartLine[] {
  // A price that was typed is seldom just what its discount, which is rounded, makes of the piece.
  const isNone = !isGiven(orderDiscount) || Number.isNaN(Number(orderDiscount)) || money(orderDiscount).eq(100)
  if (isNone) return original
  return original.map((line) => ({
    ...line,
    skuList: line.skuList.map((sku) => {
      if (sku.isGift) return sku
      const discount = discounted(sku.discount, orderDiscount)
      const priced = { ...sku, discount, truePrice: discounted(sku.price, discount) }
      return { ...priced, ...skuAmounts(priced) }
    })
  }))
}

export const countCartSkus = (cart: CartLine[]) => cart.reduce((count, { skuList }) => count + skuList.length, 0)

/** What is left of a cart once these goods have been sold out of it. */
export function withoutSold(cart: CartLine[], sold: CartLine[]): CartLine[] {
  const keyOf = (sku: CartSku) => `${skuKey(sku)}:${sku.isGift ? (sku.promotionId ?? '') : '-'}`
  const gone = new Map<string, number>()
  for (const sku of sold.flatMap(({ skuList }) => skuList))
    gone.set(keyOf(sku), (gone.get(keyOf(sku)) ?? 0) + Number(sku.quantity))
  return cart.flatMap((line) => {
    const skuList = line.skuList.flatMap((sku) => {
      const quantity = sku.quantity - (gone.get(keyOf(sku)) ?? 0)
      return quantity > 0 ? withAmounts({ ...sku, quantity }) : []
    })
    return skuList.length ? { ...line, skuList } : []
  })
}
