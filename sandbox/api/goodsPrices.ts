import type { GoodsSku, MultiPriceQuery } from '../../src/api/goods.ts'
import { allRows, needs, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { sum } from '../shop/papers.ts'
import { ownPrice, priceFor } from '../shop/prices.ts'
import { withLower } from '../shop/ranges.ts'
import { stockOf } from '../shop/ledgers.ts'
import type { Goods, Shop } from '../shop/types.ts'
import { warehouseKey } from '../shop/warehouses.ts'
import { page, wantedGoods } from './goodsList.ts'
import { skuOf } from './goodsRows.ts'

/* Goods with all their prices side by side. */

const GOODS = '/admin/inner/goods/'

type Asked = Partial<Record<keyof MultiPriceQuery, string>>

function wanted(shop: Shop, { name, categoryIdsStr, unit, ...asked }: Asked) {
  const categoryId = categoryIdsStr && withLower(shop, Number(categoryIdsStr)).join()
  return wantedGoods(shop, { ...asked, goodsName: name, categoryId }).filter((goods) => !unit || goods.unit === unit)
}
const isOf =
  ({ colorIds, sizeIds }: Asked) =>
  (sku: GoodsSku) =>
    (!colorIds || Number(colorIds) === Number(sku.colorId)) && (!sizeIds || Number(sizeIds) === Number(sku.sizeId))

const onHand = (shop: Shop, goods: Goods, skus: GoodsSku[]) => {
  const warehouses = [...new Set(shop.warehouses.filter(({ status }) => status).map(({ id }) => id))]
  return sum(warehouses, (id) => sum(skus, (sku) => stockOf(shop, warehouseKey(shop, id), skuOf(goods, sku)).onHand))
}

function priceRow(shop: Shop, goods: Goods, { storeId, clientItem }: Asked) {
  const { id, goodsSn, name, imgUrl, retailPriceArea, tradePrice, factoryPrice } = goods
  const prices = shop.prices.filter((row) => row.goodsSn === goodsSn)
  const storePrice = Number(storeId) ? priceFor(prices, { storeId: Number(storeId) }) : null
  const clientItemPrice = Number(clientItem) ? priceFor(prices, { memberCategoryId: Number(clientItem) }) : null
  return {
    id,
    goodsId: id,
    goodsSn,
    name,
    imagine: imgUrl,
    retailPriceArea,
    retailPriceFactory: Math.ceil(Number(retailPriceArea) * 1.1),
    tradePrice,
    factoryPrice,
    ...(storePrice !== null && { storePrice }),
    ...(clientItemPrice !== null && { clientItemPrice }),
    customPriceList: shop.priceTypes.flatMap((type) => {
      const price = priceFor(prices, { priceTypeId: type.id })
      return price === null ? [] : { clientItemId: type.id, price }
    })
  }
}

export const goodsPrices: Endpoints = {
  [`${GOODS}multiPriceGoodsList.ac`]: needs(
    'multiPriceReport',
    answers('getMultiPriceGoodsList', ({ shop, body }: Call<Asked>) =>
      ok(
        page(
          wanted(shop, body).filter(({ skus }) => skus.some(isOf(body))),
          body,
          (goods) => ({ ...priceRow(shop, goods, body), number: onHand(shop, goods, goods.skus) })
        )
      )
    )
  ),
  [`${GOODS}multiPriceSkuList.ac`]: needs(
    'multiPriceReport',
    answers('getMultiPriceSkuList', ({ shop, body }: Call<Asked>) =>
      ok(
        page(
          wanted(shop, body).flatMap((goods) => goods.skus.filter(isOf(body)).map((sku) => ({ goods, sku }))),
          body,
          ({ goods, sku }) => ({
            ...priceRow(shop, goods, body),
            retailPriceArea: ownPrice(shop, goods, sku) ?? goods.retailPriceArea,
            colorId: sku.colorId,
            colorName: sku.colorName,
            sizeId: sku.sizeId,
            sizeName: sku.sizeName,
            number: onHand(shop, goods, [sku])
          })
        )
      )
    )
  ),
  '/admin/comstore/comStoreListJSON.ac': answers('getComStoreList', (call: Call) => {
    const { queryAll, searchKey = '' } = call.query
    const found = call.shop.stores.filter(({ storeName }) => storeName.includes(searchKey))
    return queryAll ? allRows(found) : rows(found, call)
  })
}
