import { addGift as withGifts } from '@/core/trade/gifts'
import type { CartLine, CartSku, SalesPromotionDTO, SkuPriceResult } from '@/core/trade/types'
import type { Settled } from './bundles/settled'
import { goodsSnsOf, untilCurrent } from './cartPrices'

/** Goods that are given away; what they are worth is looked up. */
export interface GiftLine extends Omit<CartLine, 'skuList'> {
  skuList: Omit<CartSku, keyof SkuPriceResult>[]
}

/**
 * Gifts as the cashier picks them. Those that aren't earned any more, or whose promotion nobody joins, leave with the
 * change of the cart that makes them so: see followPromotions.
 */
export function useGifts({ cart, prices, lookups, identity }: Settled) {
  async function priced(gifts: GiftLine[], promotionActivity: SalesPromotionDTO) {
    await prices.updateAllGoodsPrice(goodsSnsOf([...cart.cartList.value, ...gifts]))
    return gifts.map((line) => {
      const { goodsSn, retailPriceArea } = line
      const clientPointState = prices.clientPointStateOf(goodsSn)
      const skuList = line.skuList.map((sku) => ({
        ...sku,
        ...prices.getSkuPrice({ ...sku, goodsSn, retailPriceArea, clientPointState, promotionActivity })
      }))
      return { ...line, clientPointState, skuList }
    })
  }

  return {
    /** Exactly these are given for the promotion from now on; an empty list takes all its gifts away. */
    async addGift(gifts: GiftLine[], promotion: SalesPromotionDTO) {
      const isStill = identity.stillThis()
      const lines = gifts.length ? await lookups.track(untilCurrent(() => priced(gifts, promotion))) : []
      if (isStill()) cart.change((list) => withGifts(list, lines, promotion.id!))
    }
  }
}
