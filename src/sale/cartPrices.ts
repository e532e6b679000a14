import { delay } from 'es-toolkit'
import { shallowRef, watch } from 'vue'
import type { Id } from '@/api/replies'
import { CODELESS_GOODS } from '@/core/base/constants'
import { tellMissing } from '@/core/base/backend/answer'
import { latest } from '@/core/base/latest'
import { setErrorAliLog } from '@/core/base/log'
import { showSpinnerAfter } from '@/core/base/messages'
import { rematchSku } from '@/core/trade/candidates'
import { addSkuToCart, findBoughtSku, isGiftLine, isSameSku, skuKey, takeFromCart } from '@/core/trade/cart'
import { fixedPriceSkuKey } from '@/core/trade/fixedPrice'
import { isPriceSet } from '@/core/trade/manualPrices'
import { type JoinRule, pickPromotionKeepingChosen } from '@/core/trade/promotionPicker'
import type { CartLine, CartSku, SalesPromotionDTO, SkuKey } from '@/core/trade/types'
import type { Cart } from './cart'
import { type Lookups, useLookups } from '@/terms/lookups'
import type { Promotions } from './promotions'
import { OutdatedPrices, type SkuPrices } from '@/terms/useSkuPrice'

/** One SKU as a tap, a scan or the keypad brings it. */
export type ChosenSku = Omit<CartLine, 'skuList'> &
  Partial<Pick<CartSku, 'colorName' | 'sizeName' | 'skuBarCode' | 'barCode'>> &
  Pick<CartSku, 'colorId' | 'sizeId'>

/** All; for another customer or warehouse those in promotions; or those alone that have none yet. */
export type PricesDue = false | 'all' | 'inPromotions' | 'new'

/** Baskets are read in several goes. */
const GATHERING = 1200

/** So long another customer or warehouse waits for prices, in ms. */
const PATIENCE = 5000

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

/** The look-up of a SKU that was new in the cart. */
interface Arrival {
  sku: SkuKey
  /** So many pieces were scanned or tapped since: they go when nobody can tell the price. */
  added: number
  /** The cashier has set something about them: they stay. */
  isSet: boolean
  end: Promise<void>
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
  const arriving = new Map<string, Arrival>()
  /** How pieces that have no price yet choose their promotion: as it was meant when they came. */
  const joining = new Map<string, { sku: SkuKey; join: JoinRule }>()
  const newest = latest()
  /** Customer or warehouse has changed since the pieces were priced. */
  let isStale = false
  /** Then all of them get a new price, and not only those in promotions. */
  let owesPrices = false
  let due: ReturnType<typeof setTimeout> | undefined

  // What is scanned when the cashier has taken it out is another piece, with a look-up of its own.
  watch(
    cart.cartList,
    (list) => {
      for (const [key, { sku }] of arriving) if (!findBoughtSku(list, sku)) arriving.delete(key)
      for (const [key, { sku }] of joining) if (!findBoughtSku(list, sku)?.isProvisional) joining.delete(key)
    },
    { flush: 'sync' }
  )

  /** Among all that is being asked for the sale, its prices. */
  const ofPrices = useLookups()
  const track = <T>(work: Promise<T>) => lookups.track(ofPrices.track(work))

  const hasProvisional = () => cart.cartList.value.some(({ skuList }) => skuList.some((sku) => sku.isProvisional))

  type Change = (list: CartLine[]) => CartLine[]
  /** How new prices of the whole cart reach it. */
  let reach: (change: Change) => void = cart.change
  /** What the backend has told, on the pieces as they are now: the cashier may have changed them meanwhile. */
  function take(
    isMeant: (line: CartLine) => boolean,
    change: (line: CartLine, sku: CartSku) => CartSku,
    apply = cart.change
  ) {
    apply((list) =>
      list.map((before) => {
        if (!isMeant(before)) return before
        const line = { ...before, clientPointState: prices.clientPointStateOf(before.goodsSn) }
        return { ...line, skuList: line.skuList.map((sku) => change(line, sku)) }
      })
    )
  }

  /** A piece with the promotions that it may join now, and at a new price where it needs one. */
  function renewed(
    line: CartLine,
    sku: CartSku,
    candidates: Map<string, SalesPromotionDTO[]>,
    reprice = owesPrices || Boolean(sku.isProvisional)
  ): CartSku {
    // What is free here joins no special price, whatever it costs elsewhere.
    const opening = reprice ? { ...sku, ...prices.openingPrices(line, sku) } : sku
    const key = skuKey(sku)
    const { change, needsPrice } = rematchSku(opening, candidates.get(key), joining.get(key)?.join)
    const joined = { ...sku, ...change }
    return reprice || needsPrice ? { ...prices.repriced(line, joined), isProvisional: false } : joined
  }

  async function price(goods: SkuKey, isMeant: () => boolean) {
    const [, candidates] = await untilCurrent(() =>
      Promise.all([prices.updateSingleGoodsPrice(goods.goodsSn), promotions.candidatesOf([goods])])
    )
    if (!isMeant()) return
    take(
      (line) => line.goodsSn === goods.goodsSn && !isGiftLine(line),
      (line, sku) => {
        if (!isSameSku(sku, goods)) return sku
        const { retailPriceArea } = prices.getSkuPrice(
          { ...sku, retailPriceArea: line.retailPriceArea },
          { silent: true }
        )
        return renewed(line, { ...sku, retailPriceArea }, candidates, true)
      }
    )
  }

  function arrive({ goodsSn, colorId, sizeId }: SkuKey, join: JoinRule) {
    const goods = { goodsSn, colorId, sizeId }
    const key = skuKey(goods)
    joining.set(key, { sku: goods, join })
    const isMeant = () => arriving.get(key) === arrival
    async function lookUp() {
      const hideNotice = showSpinnerAfter(1000, '正在获取商品信息...')
      try {
        await price(goods, isMeant)
      } catch (error) {
        if (!isMeant()) return
        if (!arrival.isSet) cart.change((list) => takeFromCart(list, goods, arrival.added))
        // What the cashier has set or tags have brought stays, and needs its price all the same.
        const left = findBoughtSku(cart.cartList.value, goods)
        if (left) {
          cart.change((list) => addSkuToCart(list, goods, { ...left, isProvisional: true }))
          refreshSoon({ reprice: false })
        }
        if (!arrival.isSet) throw error
      } finally {
        hideNotice()
        if (isMeant()) arriving.delete(key)
      }
    }
    const arrival: Arrival = { sku: goods, added: 1, isSet: false, end: Promise.resolve() }
    arriving.set(key, arrival)
    return (arrival.end = track(lookUp()))
  }

  /**
   * The whole cart asked anew, in one go. Unless all owe new prices, only SKUs that have none of their own yet get them,
   * and for another customer or warehouse those that join a promotion.
   */
  async function renewCart() {
    clearTimeout(due)
    const isNewest = newest()
    void promotions.getSalesPromotionList().catch(() => {})
    const lines = cart.cartList.value
    const asked = skusToMatch(lines)
    const askedKeys = new Set(asked.map(skuKey))
    const askedGoods = new Set(lines.map(({ goodsSn }) => goodsSn))
    try {
      const [, candidates] = await Promise.all([
        lines.length ? prices.updateAllGoodsPrice(goodsSnsOf(lines)) : prices.resetGoodsPriceList(),
        promotions.candidatesOf(asked)
      ])
      if (!isNewest()) return
      take(
        ({ goodsSn }) => askedGoods.has(goodsSn),
        (line, sku) => {
          if (line.isCodeLess || sku.isGift) return owesPrices ? prices.repriced(line, sku) : sku
          // What came into the cart since has a look-up of its own.
          if (!askedKeys.has(skuKey(sku)) || arriving.has(skuKey(sku))) return sku
          if (!isStale && !sku.isProvisional) return sku
          return renewed(line, sku, candidates)
        },
        reach
      )
      owesPrices = isStale = false
    } catch (error) {
      // Who has changed customer or warehouse asks anew.
      if (!(error instanceof OutdatedPrices) && isNewest()) throw error
    }
  }

  /** Many goods have come without their prices, and more may follow. A sale that is settled first doesn't wait for it. */
  function refreshSoon({ reprice = true, isOutdated = reprice }: { reprice?: boolean; isOutdated?: boolean } = {}) {
    isStale ||= isOutdated
    owesPrices ||= reprice
    clearTimeout(due)
    due = setTimeout(() => {
      const report = (error: unknown) =>
        setErrorAliLog('rfid-sale', { action: 'refresh-price', ok: false, errMsg: String(error).slice(0, 200) })
      void track(renewCart().catch(report))
    }, GATHERING)
  }

  /** New prices for some SKUs of the cart, with what else changes about them. When nobody can tell, all stays as it was. */
  async function priceAgain(isMeant: (sku: CartSku) => boolean, change: Partial<CartSku> = {}) {
    const work = async () => {
      await prices.updateAllGoodsPrice(goodsSnsOf(cart.cartList.value))
      take(
        ({ skuList }) => skuList.some(isMeant),
        (line, sku) => (isMeant(sku) ? { ...prices.repriced(line, { ...sku, ...change }), isProvisional: false } : sku)
      )
    }
    return track(untilCurrent(work))
  }

  return {
    activeSkuItem,

    /**
     * One piece more. It stands in the cart at once, at the price that is known; a SKU that is new there is looked up,
     * and taken out again when that fails.
     */
    async addSingleSkuToCart(picked: ChosenSku): Promise<void> {
      const { colorId, sizeId } = picked
      const goods = { ...picked, colorId: wholeNumber(colorId), sizeId: wholeNumber(sizeId) }
      const isKnown = goods.isCodeLess || Boolean(findBoughtSku(cart.cartList.value, goods))
      const provisional = prices.getSkuPrice(goods, { silent: true })
      const isProvisional = !goods.isCodeLess
      const sku = {
        ...goods,
        ...provisional,
        quantity: 1,
        lstSalesPromotionDTO: [],
        promotionActivity: {},
        isProvisional
      }
      activeSkuItem.value = { goodsSn: goods.goodsSn, colorId: goods.colorId, sizeId: goods.sizeId }
      if (cart.isEmpty.value) promotions.begin()
      cart.change((list) => addSkuToCart(list, goods, sku, { accumulate: true }))
      const chosen = promotions.currentSelectPromotionActivity.value
      if (!isKnown) return arrive(goods, (offered, known) => pickPromotionKeepingChosen(offered, chosen, known))
      // Who adds to pieces whose price is still being asked for shares what becomes of them.
      const arrival = arriving.get(skuKey(goods))
      if (arrival) arrival.added++
      return arrival?.end
    },

    /**
     * Quantity, prices and promotion as the cashier has them in the popup; what a look-up still brings goes around that.
     * Whoever was quicker than the popup's prices begins one by `join`: what the popup would have joined.
     */
    setSku(
      goods: Omit<CartLine, 'skuList'>,
      sku: Omit<CartSku, 'amount' | 'trueAmount'>,
      edited?: CartSku,
      join?: JoinRule
    ) {
      cart.change((list) => addSkuToCart(list, goods, sku, { edited }))
      const key = skuKey(sku)
      if (join && !arriving.has(key)) void arrive(sku, join)
      const arrival = arriving.get(key)
      if (arrival) arrival.isSet = true
      activeSkuItem.value = sku
    },

    /** The cashier wants all goods at today's prices. */
    forgetHandPrices: () =>
      cart.change((list) =>
        list.map((line) => ({ ...line, skuList: line.skuList.map((sku) => ({ ...sku, setByHand: undefined })) }))
      ),

    /** Customer or warehouse has changed. Without `reprice`, what joins no promotion costs what it did. */
    refreshCart({ reprice = true } = {}) {
      isStale = true
      owesPrices ||= reprice
      return track(renewCart().catch((failure) => tellMissing('商品价格', failure)))
    },
    refreshSoon,
    /** The sale form has a second cart, without 整单折扣: it gets the new prices first. */
    reachThrough: (way: typeof reach) => void (reach = way),

    /**
     * Goods that are in the cart cost what they do for who buys now: whoever changes that waits for it. What comes later
     * is asked for anew.
     */
    arrived: () => Promise.race([ofPrices.answered(), delay(PATIENCE)]),

    /** How a piece of the cart that has no price yet will choose its promotion. */
    joinRuleOf: (sku: SkuKey) => joining.get(skuKey(sku))?.join,

    /** Which goods have yet to get their price. */
    due(): PricesDue {
      if (isStale) return owesPrices ? 'all' : 'inPromotions'
      return hasProvisional() && 'new'
    },
    /** After a reload. Older versions didn't say which: all of them. */
    resume(due?: PricesDue | true) {
      const isOutdated = due !== 'new'
      if (due) refreshSoon({ reprice: isOutdated && due !== 'inPromotions', isOutdated })
    },

    /** For SKUs that have been given another promotion, or none. */
    updatePromotionListPrice(skus: SkuKey[]) {
      const keys = new Set(skus.map(skuKey))
      return priceAgain((sku) => !sku.isGift && keys.has(skuKey(sku)))
    },

    /** SKUs of the cart leave their promotion. */
    leavePromotions(left: ReadonlySet<CartSku>) {
      const keys = new Set([...left].map(fixedPriceSkuKey))
      const isLeft = (sku: CartSku) => !sku.isGift && keys.has(fixedPriceSkuKey(sku))
      return priceAgain(isLeft, { promotionActivity: {}, promotionOptOut: true })
    },

    /** Waits until every piece has its price. What had failed is tried once more. */
    async allPriced() {
      await lookups.allAnswered()
      // What was to be asked soon is known by now: it must not change a sale that is being paid.
      clearTimeout(due)
      if (isStale || hasProvisional()) await renewCart().catch(() => {})
      await lookups.allAnswered()
    },
    /** Whose price couldn't be had. What is set by hand needs none. */
    withoutPrice: () =>
      cart.cartList.value
        .filter((line) => !line.isCodeLess && !isGiftLine(line))
        .flatMap(({ name, skuList }) => skuList.map((sku) => ({ ...sku, name: name ?? sku.name ?? sku.goodsSn })))
        .filter(({ isProvisional, setByHand }) => (isStale || isProvisional) && !isPriceSet(setByHand))
  }
}
export type CartPrices = ReturnType<typeof useCartPrices>
