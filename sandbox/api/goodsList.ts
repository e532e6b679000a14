import type { GoodsListQuery, GoodsSku, StockMovementQuery } from '../../src/api/goods.ts'
import { ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { stockOf, stockRecord } from '../shop/ledgers.ts'
import { sum } from '../shop/papers.ts'
import { ownPrice } from '../shop/prices.ts'
import { findGoods } from '../shop/ranges.ts'
import type { Goods, Shop } from '../shop/types.ts'
import { warehouseKey } from '../shop/warehouses.ts'
import { skuOf } from './goodsRows.ts'

/* The goods list: styles and SKUs with their stock in one warehouse. */

const GOODS = '/admin/inner/goods/'
const STOREHOUSE = '/admin/inner/storehouse/'

type Asked = Partial<Record<keyof GoodsListQuery, string>>

/** Nothing where it has never been. */
function onHandOf(shop: Shop, goods: Goods, skus: GoodsSku[], storehouseId: unknown) {
  const warehouse = warehouseKey(shop, storehouseId)
  const known = skus.flatMap((sku) => stockRecord(shop, warehouse, skuOf(goods, sku)) ?? [])
  return known.length ? sum(known, ({ onHand }) => onHand) : null
}

const KINDS = ['blandId', 'styleId', 'materialId', 'seasonId'] as const

export function wantedGoods(shop: Shop, asked: Asked) {
  const text = asked.goodsName?.trim().toLowerCase()
  const categories = asked.categoryId ? asked.categoryId.split(',').map(Number) : undefined
  return shop.goods.filter(
    (goods) =>
      goods.isOnSale === 1 &&
      (!categories || categories.includes(Number(goods.categoryId))) &&
      KINDS.every((kind) => !asked[kind] || Number(goods[kind]) === Number(asked[kind])) &&
      (!text ||
        [goods.name, goods.goodsSn, goods.barCode, ...goods.skus.map(({ skuBarCode }) => skuBarCode)].some((word) =>
          word?.toLowerCase().includes(text)
        ))
  )
}

function wantedSkus({ shop, query }: { shop: Shop; query: Asked }) {
  const all = wantedGoods(shop, query).flatMap((goods) => goods.skus.map((sku) => ({ goods, sku })))
  if (!query.existsNumber) return all
  return all.filter(({ goods, sku }) => onHandOf(shop, goods, [sku], query.storehouseId))
}

/** One page; its rows are made only once it is known which they are, unless the list is sorted by what is in them. */
export function page<T extends object, Row extends object>(list: T[], asked: Asked, rowOf: (entry: T) => Row) {
  const paging = { query: asked, body: {} }
  if (asked.sidx) return rows(list.map(rowOf), paging)
  const found = rows(list, paging)
  return { ...found, rows: found.rows.map(rowOf) }
}

export const goodsList: Endpoints = {
  [`${GOODS}getGoodsWithStoredList.ac`]: answers('getGoodsWithStoredList', ({ shop, body }: Call<Asked>) => {
    const stockOfStyle = (goods: Goods) => onHandOf(shop, goods, goods.skus, body.storehouseId)
    const found = wantedGoods(shop, body)
    return page(body.existsNumber ? found.filter(stockOfStyle) : found, body, (goods) => {
      const { id, goodsSn, name, barCode, imgUrl, categoryId, factoryPrice, retailPriceArea } = goods
      return {
        id,
        goodsId: id,
        goodsSn,
        name,
        barCode,
        imagine: imgUrl,
        categoryId,
        colorIds: goods.colorIds,
        sizeIds: goods.sizeIds,
        factoryPrice,
        retailPriceArea,
        number: stockOfStyle(goods),
        warnNumberLow: Number(goods.warnNumberLow ?? 0),
        warnNumberTop: Number(goods.warnNumberTop ?? 0)
      }
    })
  }),
  [`${STOREHOUSE}getGoodsSkuRetailListJSON.ac`]: answers('getGoodsSkuRetailList', (call: Call<unknown>) => {
    const { shop, query } = call
    return page(wantedSkus(call), query, ({ goods, sku }) => {
      const retailPrice = ownPrice(shop, goods, sku)
      return {
        goodsId: goods.id,
        goodsSn: goods.goodsSn,
        goodsName: goods.name,
        barCode: sku.skuBarCode || goods.barCode,
        colorName: sku.colorName,
        sizeName: sku.sizeName,
        imagine: goods.imgUrl,
        factoryPrice: goods.factoryPrice,
        retailPriceArea: goods.retailPriceArea,
        retailPrice,
        enableSkuPrice: retailPrice === null ? 0 : 1,
        number: onHandOf(shop, goods, [sku], query.storehouseId),
        warnNumberLow: Number(goods.warnNumberLow ?? 0),
        warnNumberTop: Number(goods.warnNumberTop ?? 0)
      }
    })
  }),
  [`${STOREHOUSE}getGoodsSkuRetailListSum.ac`]: answers('getGoodsSkuRetailListSum', (call: Call<unknown>) => {
    const found = wantedSkus(call)
    const { storehouseId } = call.query
    return ok({
      skuCount: found.length,
      totalNumber: sum(found, ({ goods, sku }) => onHandOf(call.shop, goods, [sku], storehouseId) ?? 0)
    })
  }),

  [`${GOODS}getGoodsSkuJsonById.ac`]: answers('getGoodsSkuJsonById', ({ shop, query }: Call) => {
    const goods = shop.goods.find(({ id }) => id === Number(query.id))
    if (!goods) return { statusCode: 12001, content: '商品不存在' }
    const { skus, pictures: _pictures, hiddenColors, hiddenSizes, createTime: _time, year: _year, ...goodsVO } = goods
    const listed = (all: { id: number; name: string }[], ids: unknown, hidden: number[]) =>
      String(ids)
        .split(',')
        .map((id) => ({
          id: Number(id),
          name: all.find((row) => row.id === Number(id))?.name ?? '',
          isHidden: Number(hidden.includes(Number(id)))
        }))
    const record = (list: 'brands' | 'materials' | 'styles' | 'seasons', id: unknown) =>
      shop[list].find((row) => row.id === Number(id)) ?? null
    return {
      ...ok(),
      goodsVO,
      blandVO: record('brands', goods.blandId),
      materialVO: record('materials', goods.materialId),
      styleVO: record('styles', goods.styleId),
      seasonVO: record('seasons', goods.seasonId),
      goodsSkuList: skus,
      goodsColorList: listed(shop.colors, goods.colorIds, hiddenColors).map(({ id, name, isHidden }) => ({
        colorId: id,
        colorName: name,
        isHidden
      })),
      goodsSizeList: listed(shop.sizes, goods.sizeIds, hiddenSizes).map(({ id, name, isHidden }) => ({
        sizeId: id,
        sizeName: name,
        isHidden
      }))
    }
  }),

  [`${STOREHOUSE}record/goodsStoredRecordListJSONNew.ac`]: answers(
    'getGoodsStoredRecordListNew',
    (call: Call<StockMovementQuery>) => {
      const { shop, body } = call
      const { goodsSn, storehouseIds = [], updateTimeBegin = 0, updateTimeEnd = Infinity } = body
      const goods = findGoods(shop, goodsSn)
      const left = new Map<string, number>()
      // The list doesn't name colour and size: what is left is counted for the style, back from what there is now.
      const found = shop.movements
        .filter((movement) => movement.goodsSn === goodsSn && movement.onHand)
        .reverse()
        .sort((one, other) => other.time - one.time)
        .map((movement) => {
          const { warehouse, onHand } = movement
          const after =
            left.get(warehouse) ?? sum(goods?.skus ?? [], (sku) => stockOf(shop, warehouse, skuOf(goods!, sku)).onHand)
          left.set(warehouse, after - onHand)
          return { ...movement, left: after }
        })
        .filter(
          ({ warehouse, time }) =>
            storehouseIds.some((id) => warehouse.endsWith(`-${id}`)) && time >= updateTimeBegin && time <= updateTimeEnd
        )
      return page(found, call.query, ({ time, sn, warehouse, onHand, left }) => ({
        updateTime: time,
        businessSn: sn,
        businessItem: movementKind(shop, sn, onHand),
        storehouseName: shop.warehouses.find(({ id }) => warehouse.endsWith(`-${id}`))?.name ?? '',
        number: onHand,
        numberStored: left
      }))
    }
  ),
  '/report/goods/info/getGoodsBusinessInfo.ac': answers(
    'getGoodsBusinessInfo',
    ({ shop, body }: Call<{ goodsSn: string }>) => ({
      resultCode: 1,
      resultObject: {
        supplierName: shop.suppliers.find(({ id }) => id === Number(findGoods(shop, body.goodsSn)?.supplierId))
          ?.supplierName
      }
    })
  )
}

const KIND_CODES = {
  sale: '41',
  return: '32',
  purchase: '21',
  purchaseReturn: '22',
  stocktake: '51',
  transfer: '61',
  recharge: '34'
}
function movementKind(shop: Shop, sn: string, onHand: number) {
  const kind = shop.documents.find((document) => document.sn === sn)?.kind
  if (!kind) return '1'
  if (kind === 'transfer') return onHand < 0 ? '63' : '65'
  return KIND_CODES[kind]
}
