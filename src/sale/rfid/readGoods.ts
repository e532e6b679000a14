import type { ReadGoods } from '@/devices/rfid/tagGoods'
import type { Id } from '@/api/replies'
import { moneyText } from '@/core/base/money'
import { addSkuToCart } from '@/core/trade/cart'
import type { CartLine } from '@/core/trade/types'
import { hasSeveralSkus } from '@/widgets/sku/skuOptions'

/** What the shop calls a colour or size; nothing for one that it doesn't use any more. */
type NameOf = (kind: 'color' | 'size', id: Id) => string

/**
 * Goods read from tags, into the cart. More of what is bought there already costs the same; the rest stands at the retail
 * price until members' prices and promotions are known. Gifts stay as many as they are.
 */
export function addReadGoods(cart: CartLine[], read: ReadGoods[], nameOf: NameOf): CartLine[] {
  return read.reduce((list, goods) => {
    const { goodsSn, name, skuBarCode = '', rfidQuantity: quantity, colorIds, sizeIds } = goods
    const [colorId, sizeId] = [Number(goods.colorId ?? 0), Number(goods.sizeId ?? 0)]
    const price = moneyText(goods.retailPriceArea)
    const sku = {
      goodsSn,
      name,
      colorId,
      sizeId,
      colorName: nameOf('color', colorId),
      sizeName: nameOf('size', sizeId),
      multipleProp: hasSeveralSkus({ colorIds, sizeIds }),
      skuBarCode,
      quantity,
      price,
      truePrice: price,
      retailPriceArea: price,
      discount: 100,
      isProvisional: true,
      clientItemPrice: 0,
      storePrice: 0,
      lstSalesPromotionDTO: [],
      promotionActivity: {}
    }
    return addSkuToCart(list, { ...goods, clientPointState: 1, isCodeLess: false }, sku, { accumulate: true })
  }, cart)
}
