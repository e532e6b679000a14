import { isSameId } from '@/core/base/ids'
import { addGift as withGifts } from '@/core/trade/gifts'
import type { CartLine, SalesPromotionDTO } from '@/core/trade/types'
import type { Cart } from './cart'
import { goodsSnsOf, untilCurrent } from './cartPrices'
import type { Lookups } from './lookups'
import type { SkuPrices } from './useSkuPrice'

/**
 * Gifts as the cashier picks them. Those that aren't earned any more, or whose promotion nobody joins, leave with the
 * change of the cart that makes them so: see followPromotions.
 */
export function useGifts({ cart, prices, lookups }: { cart: Cart; prices: SkuPrices; lookups: Lookups }) {
  async function priced(gifts: CartLine[], promotionActivity: SalesPromotionDTO) {
    const { goodsPricesList } = await prices.updateAllGoodsPrice(goodsSnsOf([...cart.cartList.value, ...gifts]))
    return gifts.map((line) => {
      const joins = goodsPricesList?.some(({ goodsId, state }) => state === 1 && isSameId(goodsId, line.id))
      const clientPointState = joins ? 1 : 2
      const { goodsSn, retailPriceArea } = line
      const skuList = line.skuList.map((sku) => ({
        ...sku,
        ...prices.getSkuPrice({ ...sku, goodsSn, retailPriceArea, clientPointState, promotionActivity })
      }))
      return { ...line, clientPointState, skuList }
    })
  }

  return {
    /** Exactly these are given for the promotion from now on; an empty list takes all its gifts away. */
    async addGift(gifts: CartLine[], promotion: SalesPromotionDTO) {
      const lines = gifts.length ? await lookups.track(untilCurrent(() => priced(gifts, promotion))) : []
      cart.change((list) => withGifts(list, lines, promotion.id!))
    }
  }
}
