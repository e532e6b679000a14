import { CODELESS_GOODS, PROMOTION_TYPE } from '@/core/base/constants'
import { money } from '@/core/base/money'
import { discounted, skuAmounts } from './cart'
import { promotionTraits } from './promotionKinds'
import type { Traits } from './saleRequestKinds'
import type { CartLine, CartSku } from './types'

/** A SKU whose true price can't come from its price and discount, and what it should be. */
export interface PriceCorrection {
  sku: CartSku
  truePrice: string
  trueAmount: string
  reason: 'discount_truePrice_mismatch' | 'price_truePrice_mismatch'
}

/**
 * True prices are rounded to the cent and discounts to a hundredth of a percent: a difference that this explains is
 * none. A special price of 199.99 on 200.00 has a discount of 100.00, and 0.10 at 95 % still costs 0.10.
 */
function correctPrice(sku: CartSku): PriceCorrection | undefined {
  const [price, truePrice, discount] = [money(sku.price), money(sku.truePrice), money(sku.discount)]
  const explained = price.times(0.00005).plus(0.005)
  if (price.times(discount).div(100).minus(truePrice).abs().lte(explained)) return undefined

  const isFull = discount.eq(100)
  if (!isFull && (price.lt(0.1) || !price.eq(truePrice))) return undefined
  const corrected = { ...sku, truePrice: discounted(sku.price, sku.discount) }
  return {
    sku,
    truePrice: corrected.truePrice,
    trueAmount: skuAmounts(corrected).trueAmount,
    reason: isFull ? 'price_truePrice_mismatch' : 'discount_truePrice_mismatch'
  }
}

const skusOf = (cartList: CartLine[]) => cartList.flatMap((line) => line.skuList.map((sku) => ({ line, sku })))

/** Prices that have to be put right, and looked at again, before the goods are sold. */
export const priceCorrections = (cartList: CartLine[]) =>
  skusOf(cartList).flatMap(({ sku }) => (sku.isGift ? [] : (correctPrice(sku) ?? [])))

/** The cart with prices that follow from their discounts again. */
export function correctPrices(cart: CartLine[], corrections: PriceCorrection[]): CartLine[] {
  const corrected = new Map(corrections.map(({ sku, truePrice, trueAmount }) => [sku, { truePrice, trueAmount }]))
  return cart.map((line) =>
    line.skuList.some((sku) => corrected.has(sku))
      ? { ...line, skuList: line.skuList.map((sku) => ({ ...sku, ...corrected.get(sku) })) }
      : line
  )
}

/** One line for each SKU. `pointsApply`: points may be taken for money on goods of a sales promotion. */
export const goodsLines = (says: Traits, cartList: CartLine[], pointsApply: boolean) =>
  skusOf(cartList).map(({ line, sku }, index) => {
    const { colorId, sizeId, quantity, price, amount, isGift } = sku
    const joined = sku.promotionActivity?.id ? sku.promotionActivity : undefined
    const giftOf = joined?.id ?? (sku.promotionId || null)
    return {
      goodsSn: line.isCodeLess ? CODELESS_GOODS.GOODS_SN : sku.goodsSn,
      colorId,
      sizeId,
      discount: isGift ? 0 : sku.discount,
      quantity,
      price,
      truePrice: isGift ? 0 : sku.truePrice,
      amount,
      trueAmount: isGift ? 0 : sku.trueAmount,
      remark: isGift ? says.giftRemark : '',
      isReplenish: 0,
      packetNumber: 1,
      showOrder: says.linesAreNumbered ? index : 0,
      ...(isGift
        ? { promotionType: giftOf && PROMOTION_TYPE.SALES_PROMOTION, promotionId: giftOf, isGift: 1 }
        : { promotionType: joined?.promotionType ?? null, promotionId: joined?.id ?? null, isGift: 0 }),
      ...(!isGift &&
        promotionTraits(joined)?.isSalesPromotion && {
          pointCashOffsetApply: pointsApply,
          salesPromotionAmount: sku.salesPromotionAmount ?? 0
        })
    }
  })
