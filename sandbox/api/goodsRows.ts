import type { GoodsSku } from '../../src/api/goods.ts'
import { rows, type Call, type Fields } from '../http.ts'
import { stockOf } from '../shop/ledgers.ts'
import { sum } from '../shop/papers.ts'
import { ownPrice } from '../shop/prices.ts'
import { withLower } from '../shop/ranges.ts'
import type { Goods, Shop, Sku } from '../shop/types.ts'
import { warehouseKey } from '../shop/warehouses.ts'

/* Goods as the register's lists, searches and pickers get them. */

const without = (ids: unknown[], hidden: number[]) => ids.filter((id) => !hidden.includes(Number(id))).join()

export const skuOf = ({ goodsSn }: Goods, { colorId, sizeId }: GoodsSku): Sku => ({
  goodsSn,
  colorId: Number(colorId),
  sizeId: Number(sizeId)
})

/** Goods that are on sale and not hidden in the colour or size. */
export const skusOnOffer = ({ skus, hiddenColors, hiddenSizes }: Goods) =>
  skus.filter(({ colorId, sizeId }) => !hiddenColors.includes(Number(colorId)) && !hiddenSizes.includes(Number(sizeId)))

/** One style, with its stock in one warehouse. Its colour and size are those of the first SKU. */
export function goodsRow(shop: Shop, goods: Goods, storehouseId?: unknown) {
  const { id, goodsSn, name, barCode, imgUrl, categoryId, factoryPrice, retailPriceArea } = goods
  const [colors, sizes] = [String(goods.colorIds).split(','), String(goods.sizeIds).split(',')]
  const [first] = skusOnOffer(goods)
  const stocks = storehouseId
    ? goods.skus.map((sku) => stockOf(shop, warehouseKey(shop, storehouseId), skuOf(goods, sku)))
    : []
  const onHand = sum(stocks, (stock) => stock.onHand)
  return {
    id,
    goodId: id,
    goodsId: id,
    goodsSn,
    name,
    barCode,
    imagine: imgUrl,
    categoryId,
    categoryName: shop.categories.find((category) => category.id === categoryId)?.name,
    colorIds: colors.join(),
    sizeIds: sizes.join(),
    colorIdNoHiddens: without(colors, goods.hiddenColors),
    sizeIdNoHiddens: without(sizes, goods.hiddenSizes),
    colorId: first?.colorId,
    sizeId: first?.sizeId,
    factoryPrice,
    retailPriceArea,
    supplierName: shop.suppliers.find((supplier) => supplier.id === Number(goods.supplierId))?.supplierName,
    number: onHand,
    currentNumber: onHand,
    availableNumber: sum(stocks, ({ available }) => available)
  }
}

/** One of its colours and sizes. */
export function skuRow(shop: Shop, goods: Goods, sku: GoodsSku, storehouseId?: unknown) {
  const stock = storehouseId ? stockOf(shop, warehouseKey(shop, storehouseId), skuOf(goods, sku)) : undefined
  return {
    ...goodsRow(shop, goods),
    colorId: sku.colorId,
    sizeId: sku.sizeId,
    skuBarCode: sku.skuBarCode,
    number: stock?.onHand ?? 0,
    currentNumber: stock?.onHand ?? 0,
    availableNumber: stock?.available ?? 0
  }
}

/** The SKU on whose label the code stands, with the price that it has of its own. */
function labelled(shop: Shop, goods: Goods, code = '') {
  const sku = goods.skus.find(({ skuBarCode }) => skuBarCode && skuBarCode.toLowerCase() === code.trim().toLowerCase())
  const retailPrice = sku && ownPrice(shop, goods, sku)
  return {
    ...(retailPrice && { enableSkuPrice: 1, retailPrice }),
    skuBarCode: sku?.skuBarCode,
    skuColorId: sku?.colorId,
    skuSizeId: sku?.sizeId,
    skuColorName: sku?.colorName,
    skuSizeName: sku?.sizeName
  }
}

/** Where a search looks. */
const DIMENSIONS: Record<string, (goods: Goods) => (string | undefined)[]> = {
  number: ({ goodsSn }) => [goodsSn],
  code: ({ barCode, skus }) => [barCode, ...skus.map(({ skuBarCode }) => skuBarCode)],
  name: ({ name }) => [name]
}

const KINDS = ['blandId', 'styleId', 'materialId', 'seasonId', 'year', 'unit', 'supplierId'] as const

type Search = Pick<Call, 'shop' | 'query' | 'body'>

/** One page of the goods that a panel or a picker asks for. */
export function searchGoods(call: Search, within: (goods: Goods) => boolean = () => true) {
  const asked: Fields = { ...call.body, ...call.query }
  const text = (asked.searchKey ?? '').trim().toLowerCase()
  const dimensions = (asked.dimensions || 'number,code,name').split(',')
  const categories = (asked.categoryIdsStr ?? '')
    .split(',')
    .filter(Boolean)
    .flatMap((id) => withLower(call.shop, Number(id)))
  const found = call.shop.goods.filter(
    (goods) =>
      goods.isOnSale === 1 &&
      within(goods) &&
      (!categories.length || categories.includes(Number(goods.categoryId))) &&
      KINDS.every((kind) => !asked[kind] || String(goods[kind]) === asked[kind]) &&
      (!text || dimensions.some((name) => DIMENSIONS[name]?.(goods).some((word) => word?.toLowerCase().includes(text))))
  )
  const pieces: { goods: Goods; sku?: GoodsSku }[] = asked.isSku
    ? found.flatMap((goods) =>
        (asked.notQueryHiddenColorSize ? goods.skus : skusOnOffer(goods)).map((sku) => ({ goods, sku }))
      )
    : found.map((goods) => ({ goods }))
  const rowOf = ({ goods, sku }: (typeof pieces)[number]) =>
    sku
      ? skuRow(call.shop, goods, sku, asked.storehouseId)
      : { ...goodsRow(call.shop, goods, asked.storehouseId), ...labelled(call.shop, goods, asked.searchKey) }
  const paging = { query: asked, body: {} }
  // Stock is counted only for what is shown, unless the list is sorted by it.
  const page = asked.sidx ? rows(pieces.map(rowOf), paging) : rows(pieces, paging)
  return {
    currentPage: page.page,
    totalPage: page.total,
    totalCount: page.records,
    optionList: page.rows.map((row) => ('goods' in row ? rowOf(row) : row))
  }
}
