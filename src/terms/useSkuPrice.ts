import { isEqual, pick } from 'es-toolkit'
import { shallowRef, watch } from 'vue'
import { getClientWithPrices, type ClientGoodsPrices } from '@/api/register'
import type { ReplyWith } from '@/api/replies'
import { isSuccess, refused } from '@/core/base/backend/reply'
import { CODELESS_GOODS } from '@/core/base/constants'
import { isSameId } from '@/core/base/ids'
import { clientPointStateIn, findGoodsPriceRow, findSkuPriceRow, type PriceRow } from '@/core/trade/priceRows'
import { buildPriceTypeOptions, type PriceType } from '@/core/trade/priceTypes'
import { getSkuPrice as priceOf, repricedSku } from '@/core/trade/prices'
import type { CartLine, CartSku, SkuKey, SkuPriceResult } from '@/core/trade/types'
import { logAutoPriceSelect } from './priceChangeLog'
import type { PriceContext } from './priceContext'

type PricedSku = Parameters<typeof priceOf>[0]
type PickedPrice = Parameters<typeof logAutoPriceSelect>[1]

/** What came back was asked for a customer or warehouse that isn't chosen any more. */
export class OutdatedPrices extends Error {}

/** An answer for the customer and warehouse of now. Nobody waits for one that doesn't count any more: it may never come. */
export async function whileCurrent<T>(context: () => PriceContext, request: Promise<T>): Promise<T> {
  const asked = context()
  const isCurrent = () => isEqual(asked, context())
  let stop = () => {}
  const outdated = new Promise<never>((_, reject) => (stop = watch(isCurrent, () => reject(new OutdatedPrices()))))
  const reply = await Promise.race([request, outdated]).finally(stop)
  if (!isCurrent()) throw new OutdatedPrices()
  return reply
}

/**
 * Prices for one screen: what the backend says about goods is held, and SKUs are priced from it without further
 * requests. Rows of one goods are renewed without touching those of others.
 */
export function useSkuPrice(context: () => PriceContext) {
  const goodsPriceList = shallowRef<PriceRow[]>([])
  const goodsSkuPriceList = shallowRef<PriceRow[]>([])

  let heldFor: PriceContext | undefined

  /** New rows of some goods beside those of the others, unless these were asked for another customer or warehouse. */
  function keep(
    isAsked: (row: PriceRow) => boolean,
    // The backend leaves out lists without rows, or sends null for them.
    { goodsPricesList, goodsSkuPriceList: skuRows }: Partial<ClientGoodsPrices>
  ) {
    const isCurrent = isEqual(heldFor, context())
    const merged = <R extends PriceRow>(before: R[], rows?: R[] | null) => [
      ...(isCurrent ? before.filter((row) => !isAsked(row)) : []),
      ...(rows?.filter(isAsked) ?? [])
    ]
    goodsPriceList.value = merged(goodsPriceList.value, goodsPricesList)
    goodsSkuPriceList.value = merged(goodsSkuPriceList.value, skuRows)
    heldFor = context()
  }

  async function ask(goodsSnArr: string[]): Promise<ReplyWith<ClientGoodsPrices>> {
    const asked = context()
    const request = getClientWithPrices({
      storeId: asked.storehouse?.storeId ?? 0,
      id: asked.member.id ?? '',
      goodsSnArr
    })
    const reply = await whileCurrent(context, request)
    // Without a word about prices, the retail price would count.
    if (!isSuccess(reply)) throw refused(reply)
    return reply
  }

  const sources = () => ({
    ...context(),
    goodsPriceList: goodsPriceList.value,
    goodsSkuPriceList: goodsSkuPriceList.value
  })
  const logged = <P extends PickedPrice>(sku: PricedSku, prices: P) => {
    logAutoPriceSelect(sku, prices)
    return prices
  }

  return {
    goodsPriceList,
    goodsSkuPriceList,
    resetGoodsPriceList: () => void (goodsPriceList.value = goodsSkuPriceList.value = []),
    /** Goods without a code have no price but their own. */
    async updateSingleGoodsPrice(goodsSn: string) {
      if (goodsSn === CODELESS_GOODS.GOODS_SN) return undefined
      const reply = await ask([goodsSn])
      keep((row) => isSameId(row.goodsSn, goodsSn), reply)
      return reply
    },
    async updateAllGoodsPrice(goodsSns: string[]) {
      const reply = await ask(goodsSns)
      const asked = new Set(goodsSns.map(String))
      keep((row) => asked.has(String(row.goodsSn)), reply)
      return reply
    },
    /** Whether the member's discounts and points count for these goods, as their lines have it. */
    clientPointStateOf: (goodsSn: string) => clientPointStateIn(goodsPriceList.value, goodsSn),
    getSkuPrice(sku: PricedSku, { silent = false } = {}): SkuPriceResult {
      const prices = priceOf(sku, sources())
      return silent ? prices : logged(sku, prices)
    },
    /** What a SKU of the cart would be sold at outside of all promotions. */
    openingPrices(line: CartLine, sku: CartSku) {
      const { goodsSn, clientPointState, retailPriceArea } = line
      const plain = { ...sku, goodsSn, clientPointState, retailPriceArea, promotionActivity: {} }
      return pick(priceOf(plain, sources()), ['storePrice', 'clientItemPrice'])
    },
    /** A SKU of the cart at today's prices for the promotion it joins. */
    repriced: (line: CartLine, sku: CartSku) => logged(sku, repricedSku(line, sku, sources())),
    /** The prices of other price types, for the cashier to choose from. */
    getCustomPricePopoverList: ({ goodsSn, colorId, sizeId }: SkuKey, priceTypeList: readonly PriceType[] = []) =>
      buildPriceTypeOptions({
        priceTypeList,
        goodsPriceObject: findGoodsPriceRow(goodsPriceList.value, goodsSn),
        skuPriceObject: findSkuPriceRow(goodsSkuPriceList.value, goodsSn, colorId, sizeId),
        clientPriceTypeId: context().member.priceTypeId
      })
  }
}
export type SkuPrices = ReturnType<typeof useSkuPrice>
