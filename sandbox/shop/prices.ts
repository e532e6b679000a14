import type { GoodsSku } from '../../src/api/goods.ts'
import { findMember, skuKey } from './ledgers.ts'
import { findGoods } from './ranges.ts'
import type { Goods, Price, Shop } from './types.ts'

type Case = Omit<Price, 'goodsSn' | 'price'>
const KEYS = ['colorId', 'sizeId', 'storeId', 'priceTypeId', 'memberCategoryId'] as const

/** The price that was set for just this case. */
export const priceFor = (prices: Price[], wanted: Case) =>
  prices.find((row) => KEYS.every((key) => (row[key] ?? 0) === (wanted[key] ?? 0)))?.price ?? null

/** What it costs, where it has a price of its own. */
export const ownPrice = (shop: Shop, { goodsSn }: Goods, { colorId, sizeId }: Pick<GoodsSku, 'colorId' | 'sizeId'>) =>
  priceFor(
    shop.prices.filter((row) => row.goodsSn === goodsSn),
    { colorId: Number(colorId), sizeId: Number(sizeId) }
  )

/** Whether members' discounts and points count for these goods. */
export const pointsCount = (shop: Shop, goodsSn: string) => {
  const goods = findGoods(shop, goodsSn)
  return Boolean(goods) && !shop.categoriesWithoutPoints.includes(Number(goods?.categoryId))
}

/** What goods cost this member (0: none) in this shop. SKUs have rows once one of them has a price of its own. */
export function clientPrices(shop: Shop, goodsSns: string[], memberId: number, storeId: number) {
  const member = findMember(shop, memberId)
  const found = goodsSns.flatMap((goodsSn) => findGoods(shop, goodsSn) ?? [])

  const rowsOf = ({ goodsSn, skus }: Goods) => {
    const prices = shop.prices.filter((row) => row.goodsSn === goodsSn)
    const customPrices = (sku: Pick<Case, 'colorId' | 'sizeId'>) =>
      shop.priceTypes.flatMap(({ id: priceTypeId }) => {
        const price = priceFor(prices, { ...sku, priceTypeId })
        return price === null ? [] : { clientItemId: priceTypeId, price, ...sku }
      })
    const forMember = (sku: Case = {}) =>
      member?.clientItem ? priceFor(prices, { ...sku, memberCategoryId: Number(member.clientItem) }) : null
    const forStore = (sku: Case = {}) => (storeId ? priceFor(prices, { ...sku, storeId }) : null)
    const common = { goodsSn, clientId: memberId }
    const goodsRow = {
      ...common,
      state: pointsCount(shop, goodsSn) ? 1 : 0,
      clientItemPrice: forMember(),
      storePrice: forStore(),
      customPriceList: customPrices({})
    }
    const ofSkus = new Set(
      prices
        .filter(({ colorId }) => colorId)
        .map((row) => skuKey(row as Required<Pick<Price, 'colorId' | 'sizeId'>> & Price))
    )
    if (!ofSkus.size || shop.settings.differentSkuPrice !== '1') return { goodsRow, skuRows: [] }
    const skuRows = skus.map((row) => {
      const sku = { colorId: Number(row.colorId), sizeId: Number(row.sizeId) }
      return {
        ...common,
        ...sku,
        enableSkuPrice: ofSkus.has(skuKey({ goodsSn, ...sku })) ? 1 : 0,
        skuRetailPrice: priceFor(prices, sku),
        clientItemPrice: goodsRow.clientItemPrice,
        skuClientItemPrice: forMember(sku),
        storePrice: forStore(sku),
        skuCustomPriceList: customPrices(sku)
      }
    })
    return { goodsRow, skuRows }
  }

  const rows = found.map(rowsOf)
  const bought = (goodsSn: string) =>
    shop.documents.filter(
      (document) =>
        document.kind === 'sale' &&
        document.state === 2 &&
        document.memberId === memberId &&
        document.lines.some((line) => line.goodsSn === goodsSn)
    ).length
  return {
    goodsPricesList: rows.map(({ goodsRow }) => goodsRow),
    goodsSkuPriceList: rows.flatMap(({ skuRows }) => skuRows),
    goodsTotalCountList: member ? found.map(({ goodsSn }) => ({ goodsSn, orderGoodsCount: bought(goodsSn) })) : []
  }
}
