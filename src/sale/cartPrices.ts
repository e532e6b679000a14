import { shallowRef } from 'vue'
import type { Id } from '@/api/replies'
import { CODELESS_GOODS } from '@/core/base/constants'
import { latest } from '@/core/base/latest'
import { setErrorAliLog } from '@/core/base/log'
import { showSpinnerAfter } from '@/core/base/messages'
import { rematchSku } from '@/core/trade/candidates'
import { addSkuToCart, findBoughtSku, removeCartSku, skuKey, updateCartSkuPrices } from '@/core/trade/cart'
import { fixedPriceSkuKey } from '@/core/trade/fixedPrice'
import { pickPromotionKeepingChosen } from '@/core/trade/promotionPicker'
import type { CartLine, CartSku, SkuKey } from '@/core/trade/types'
import type { Cart } from './cart'
import type { Lookups } from './lookups'
import type { Promotions } from './promotions'
import { OutdatedPrices, type SkuPrices } from './useSkuPrice'

/** One SKU as a tap, a scan or the keypad brings it. */
export type PickedSku = Omit<CartLine, 'skuList'> &
  Partial<Pick<CartSku, 'colorName' | 'sizeName' | 'skuBarCode' | 'barCode'>> &
  Pick<CartSku, 'colorId' | 'sizeId'>

/** Baskets are read in several goes. */
const GATHERING = 1200

const wholeNumber = (id: Id) => (typeof id === 'string' && /^\d+$/.test(id) ? Number(id) : id)

export const goodsSnsOf = (lines: Pick<CartLine, 'goodsSn' | 'isCodeLess'>[]) => [
  ...new Set(lines.map(({ goodsSn, isCodeLess }) => (isCodeLess ? CODELESS_GOODS.GOODS_SN : goodsSn)))
]

/** What promotions are asked about: neither gifts nor goods without a code. */
export const skusToMatch = (lines: CartLine[]): SkuKey[] =>
  lines
    .filter(({ isCodeLess }) => !isCodeLess)
    .flatMap(({ skuList }) => skuList.filter(({ isGift }) => !isGift))
    .map(({ goodsSn, colorId, sizeId }) => ({ goodsSn, colorId, sizeId }))

/** Asks again when customer or warehouse changed while it was asked; other failures are the caller's. */
export async function untilCurrent<T>(ask: () => Promise<T>): Promise<T> {
  for (;;) {
    try {
      return await ask()
    } catch (error) {
      if (!(error instanceof OutdatedPrices)) throw error
    }
  }
}

/** What the goods of the cart cost, and which promotions they join: for a new SKU, and for all when the context changes. */
export function useCartPrices({
  cart,
  prices,
  promotions,
  lookups
}: {
  cart: Cart
  prices: SkuPrices
  promotions: Promotions
  lookups: Lookups
}) {
  /** The SKU that was touched last: the cart list marks it. */
  const activeSkuItem = shallowRef<(SkuKey & Pick<CartSku, 'isGift' | 'promotionId'>) | null>(null)
  /** New SKUs whose prices are still being asked for; who adds to one meanwhile shares what becomes of it. */
  const arriving = new Map<string, Promise<void>>()
  const newest = latest()
  /** The whole cart has yet to be asked anew, and every piece, not only those in promotions, to get its new price. */
  let isStale = false
  let owesPrices = false
  let due: ReturnType<typeof setTimeout> | undefined

  const statesOf = (rows?: { goodsId?: Id; state?: number }[] | null) => {
    const joined = new Set(rows?.filter(({ state }) => state === 1).map(({ goodsId }) => String(goodsId)))
    return (goodsId?: Id) => (joined.has(String(goodsId)) ? 1 : 2)
  }

  async function lookUp(goods: PickedSku) {
    const { sku, clientPointState } = await untilCurrent(async () => {
      const [reply, candidates] = await Promise.all([
        prices.updateSingleGoodsPrice(goods.goodsSn),
        promotions.candidatesOf([goods])
      ])
      const state = statesOf(reply?.goodsPricesList)(goods.goodId ?? goods.id)
      const lstSalesPromotionDTO = candidates.get(skuKey(goods)) ?? []
      const plain = prices.getSkuPrice({ ...goods, clientPointState: state }, { silent: true })
      const chosen = promotions.currentSelectPromotionActivity.value
      const promotionActivity = pickPromotionKeepingChosen(lstSalesPromotionDTO, chosen, plain)
      const priced = prices.getSkuPrice({ ...goods, clientPointState: state, promotionActivity })
      return { sku: { ...priced, lstSalesPromotionDTO, promotionActivity }, clientPointState: state }
    })
    return { ...goods, ...sku, clientPointState }
  }

  /** The SKU and all that was added to it meanwhile: nobody knows what it costs. */
  const takeOut = (goods: SkuKey) =>
    cart.change((list) => {
      const sku = findBoughtSku(list, goods)
      return sku ? removeCartSku(list, sku) : list
    })

  async function price(goods: PickedSku, isMeant: () => boolean) {
    const hideNotice = showSpinnerAfter(1000, '正在获取商品信息...')
    try {
      const priced = await lookUp(goods)
      if (isMeant()) cart.change((list) => updateCartSkuPrices(list, priced))
    } catch (error) {
      if (isMeant()) takeOut(goods)
      throw error
    } finally {
      hideNotice()
    }
  }

  /**
   * The whole cart asked anew, in one go: after the customer, the warehouse or the goods read by RFID have changed.
   * Without `reprice`, only SKUs that join a promotion get new prices.
   */
  async function refreshCart({ reprice = true } = {}) {
    clearTimeout(due)
    const isNewest = newest()
    owesPrices ||= reprice
    isStale = true
    void promotions.getSalesPromotionList().catch(() => {})
    const lines = cart.cartList.value
    const asked = skusToMatch(lines)
    const askedKeys = new Set(asked.map(skuKey))
    const askedGoods = new Set(lines.map(({ goodsSn }) => goodsSn))
    try {
      const [reply, candidates] = await Promise.all([
        lines.length ? prices.updateAllGoodsPrice(goodsSnsOf(lines)) : prices.resetGoodsPriceList(),
        promotions.candidatesOf(asked)
      ])
      if (!isNewest()) return
      const stateOf = statesOf(reply?.goodsPricesList)
      cart.change((list) =>
        list.map((before) => {
          // What came into the cart since has a look-up of its own.
          if (!askedGoods.has(before.goodsSn)) return before
          const line = { ...before, clientPointState: stateOf(before.id) }
          const skuList = line.skuList.map((sku) => {
            if (line.isCodeLess || sku.isGift) return owesPrices ? prices.repriced(line, sku) : sku
            if (!askedKeys.has(skuKey(sku))) return sku
            // What is free here joins no special price, whatever it costs elsewhere.
            const opening = owesPrices ? { ...sku, ...prices.openingPrices(line, sku) } : sku
            const { change, needsPrice } = rematchSku(opening, candidates.get(skuKey(sku)))
            const joined = { ...sku, ...change }
            return owesPrices || needsPrice ? prices.repriced(line, joined) : joined
          })
          return { ...line, skuList }
        })
      )
      owesPrices = isStale = false
    } catch (error) {
      // Who has changed customer or warehouse asks anew.
      if (!(error instanceof OutdatedPrices) && isNewest()) throw error
    }
  }

  /** New prices for some SKUs of the cart, with what else changes about them. When nobody can tell, all stays as it was. */
  async function priceAgain(isMeant: (sku: CartSku) => boolean, change: Partial<CartSku> = {}) {
    const work = async () => {
      const reply = await prices.updateAllGoodsPrice(goodsSnsOf(cart.cartList.value))
      const stateOf = statesOf(reply.goodsPricesList)
      cart.change((list) =>
        list.map((before) => {
          if (!before.skuList.some(isMeant)) return before
          const line = { ...before, clientPointState: stateOf(before.id) }
          const skuList = line.skuList.map((sku) => (isMeant(sku) ? prices.repriced(line, { ...sku, ...change }) : sku))
          return { ...line, skuList }
        })
      )
    }
    return lookups.track(untilCurrent(work))
  }

  return {
    activeSkuItem,

    /**
     * One piece more. It stands in the cart at once, at the price that is known; a SKU that is new there is looked up,
     * and taken out again when that fails.
     */
    async addSingleSkuToCart(picked: PickedSku): Promise<void> {
      const { colorId, sizeId } = picked
      const goods = { ...picked, colorId: wholeNumber(colorId), sizeId: wholeNumber(sizeId) }
      const key = skuKey(goods)
      const isKnown = goods.isCodeLess || Boolean(findBoughtSku(cart.cartList.value, goods))
      const provisional = prices.getSkuPrice(goods, { silent: true })
      const sku = { ...goods, ...provisional, quantity: 1, lstSalesPromotionDTO: [], promotionActivity: {} }
      activeSkuItem.value = { goodsSn: goods.goodsSn, colorId: goods.colorId, sizeId: goods.sizeId }
      cart.change((list) => addSkuToCart(list, goods, sku, { accumulate: true }))
      if (isKnown) return arriving.get(key)

      // Taken out and added again meanwhile, or set by hand, it isn't the piece that was asked for any more.
      const isMeant = () => arriving.get(key) === arrival
      const arrival: Promise<void> = price(goods, isMeant).finally(() => isMeant() && arriving.delete(key))
      arriving.set(key, arrival)
      return lookups.track(arrival)
    },

    /** Prices and quantity as the cashier has set them; a look-up still running has no say any more. */
    setSku(goods: Omit<CartLine, 'skuList'>, sku: Omit<CartSku, 'amount' | 'trueAmount'>, edited?: CartSku) {
      arriving.delete(skuKey(sku))
      cart.change((list) => addSkuToCart(list, goods, sku, { edited }))
      activeSkuItem.value = sku
    },

    refreshCart: (options?: { reprice?: boolean }) => lookups.track(refreshCart(options)),
    /** Many goods have come without their prices, and more may follow. A sale that is settled first doesn't wait for it. */
    refreshSoon() {
      isStale = owesPrices = true
      clearTimeout(due)
      due = setTimeout(() => {
        const report = (error: unknown) =>
          setErrorAliLog('rfid-sale', { action: 'refresh-price', ok: false, errMsg: String(error).slice(0, 200) })
        void lookups.track(refreshCart().catch(report))
      }, GATHERING)
    },

    /** Some goods have no price of their own yet. */
    areDue: () => isStale || arriving.size > 0,

    /** For SKUs that have been given another promotion, or none. */
    updatePromotionListPrice(skus: SkuKey[]) {
      const keys = new Set(skus.map(skuKey))
      return priceAgain((sku) => !sku.isGift && keys.has(skuKey(sku)))
    },

    /** These SKUs of the cart leave their promotion. */
    leavePromotions(left: ReadonlySet<CartSku>) {
      const keys = new Set([...left].map(fixedPriceSkuKey))
      const isLeft = (sku: CartSku) => !sku.isGift && keys.has(fixedPriceSkuKey(sku))
      return priceAgain(isLeft, { promotionActivity: {}, promotionOptOut: true })
    },

    /** Waits until every piece has its price. What had failed is tried once more; a sale isn't held up by it for ever. */
    async settled() {
      await lookups.settled()
      if (isStale) await refreshCart().catch(() => {})
      await lookups.settled()
    }
  }
}
export type CartPrices = ReturnType<typeof useCartPrices>
