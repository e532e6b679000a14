import type { GoodsSku } from '../../src/api/goods.ts'
import type { GiftSearch } from '../../src/api/register.ts'
import type { Id, SkuKey } from '../../src/core/trade/types.ts'
import { ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { stockRecord } from '../shop/ledgers.ts'
import { clientPrices } from '../shop/prices.ts'
import { givesAway, promotionList, promotionRecord, promotionsOfSku } from '../shop/promotions.ts'
import { covers, findGoods } from '../shop/ranges.ts'
import type { Shop } from '../shop/types.ts'
import { warehouseKey } from '../shop/warehouses.ts'
import { goodsRow, searchGoods, skuOf, skuRow, skusOnOffer } from './goodsRows.ts'

const GOODS = '/admin/inner/goods/'
const PROMOTION = '/admin/inner/salesPromotion/'

const findPromotion = (shop: Shop, id: unknown) =>
  shop.promotions.find((promotion) => promotion.id === Number(id)) ?? refuse('活动不存在')

/** Whose code this is: a SKU's own, or that of a whole style. */
function goodsByCode(shop: Shop, code: string) {
  for (const goods of shop.goods) {
    const sku = goods.skus.find(({ skuBarCode }) => skuBarCode === code)
    if (sku) return { goods, sku, isUnique: true }
    if (code === goods.barCode || code.toLowerCase() === goods.goodsSn.toLowerCase())
      return { goods, sku: skusOnOffer(goods)[0], isUnique: false }
  }
}

/** Nothing where it has never been. */
export function stockCount(shop: Shop, storehouseId: unknown, { goodsSn, colorId, sizeId }: SkuKey) {
  const sku = { goodsSn, colorId: Number(colorId), sizeId: Number(sizeId) }
  const stock = stockRecord(shop, warehouseKey(shop, storehouseId), sku)
  if (!stock) return []
  const serialNo = [storehouseId, goodsSn, colorId, sizeId].join('-')
  return { ...sku, serialNo, number: stock.onHand, availableNumber: stock.available }
}

interface PromotionQuery {
  clientId?: unknown
  comStoreId?: unknown
}
const customerOf = ({ clientId, comStoreId }: PromotionQuery) => ({
  memberId: Number(clientId || 0),
  storeId: Number(comStoreId || 0)
})

/** Goods, prices, stock and promotions, as the register asks for them. */
export const register: Endpoints = {
  [`${GOODS}v2/searchGoodsForApp.ac`]: answers('searchGoodsForApp', (call: Call) => ok(searchGoods(call))),
  [`${GOODS}goodsScanSelectForOrder.ac`]: answers('getGoodsScanSelectForOrder', ({ shop, query }: Call) => {
    const found = goodsByCode(shop, query.searchKey ?? '')
    if (!found) return { optionList: [] }
    const { goods, sku, isUnique } = found
    const own = isUnique && { skuBarCode: sku?.skuBarCode, skuColorId: sku?.colorId, skuSizeId: sku?.sizeId }
    const row = { ...goodsRow(shop, goods), colorId: sku?.colorId, sizeId: sku?.sizeId }
    return { optionList: [{ ...row, ...own, isUnique }] }
  }),
  [`${GOODS}v2/searchGoodsBySkuBarCodes.ac`]: answers(
    'searchGoodsBySkuBarCodes',
    ({ shop, body }: Call<{ skuBarCodes: string[] }>) => ({
      optionList: body.skuBarCodes.flatMap((code) => {
        const found = goodsByCode(shop, code)
        return found?.isUnique ? skuRow(shop, found.goods, found.sku!) : []
      })
    })
  ),
  [`${GOODS}goodsMedias.ac`]: answers('getGoodsMedias', ({ shop, query }: Call) => ({
    ...ok(),
    goodsAlbumList: shop.goods.find(({ id }) => id === Number(query.goodsId))?.pictures ?? []
  })),

  '/admin/inner/client/getClientWithPrices.ac': answers(
    'getClientWithPrices',
    ({ shop, body }: Call<{ id?: string; storeId?: string; goodsSnArr?: string[] }>) => ({
      ...ok(),
      ...clientPrices(shop, body.goodsSnArr ?? [], Number(body.id || 0), Number(body.storeId || 0))
    })
  ),

  '/admin/inner/storehouse/getGoodsStoredCountInfo.ac': answers('getGoodsStoredCountInfo', ({ shop, query }: Call) => {
    const goods = findGoods(shop, query.goodsSn ?? '')
    if (!goods) return []
    const asked = shop.warehouses.filter(
      ({ id, status }, place, all) =>
        (query.storehouseId ? id === Number(query.storehouseId) : Number(status) === 1) &&
        all.findIndex((other) => other.id === id) === place
    )
    return asked.flatMap(({ id, name }) =>
      goods.skus.flatMap((sku) => {
        const stock = stockRecord(shop, warehouseKey(shop, id), skuOf(goods, sku))
        if (!stock) return []
        const { onHand, available } = stock
        const { colorId, colorName, sizeId, sizeName } = sku
        const where = { storehouseId: id, storehouseName: name }
        return { ...where, colorId, colorName, sizeId, sizeName, number: onHand, availableNumber: available }
      })
    )
  }),
  '/admin/inner/storehouse/getGoodsListStoredCountNew.ac': answers(
    'getGoodsListStoredCountNew',
    ({ shop, body }: Call) =>
      (JSON.parse(body.goodsList ?? '[]') as SkuKey[]).flatMap((sku) => stockCount(shop, body.storehouseId, sku))
  ),
  '/admin/inner/storehouse/getGoodsListStoredCount.ac': answers('getGoodsListStoredCount', ({ shop, body }: Call) =>
    (JSON.parse(body.goodsList ?? '[]') as (SkuKey & { storehouseId: Id })[]).flatMap((sku) =>
      stockCount(shop, sku.storehouseId, sku)
    )
  ),

  '/admin/inner/promotionRecord/queryList.ac': answers(
    'queryPromotionRecordList',
    ({ shop, body }: Call<PromotionQuery>) => ok(promotionList(shop, customerOf(body)))
  ),
  '/admin/inner/promotionRecord/queryPromotionRecordBySku.ac': answers(
    'queryPromotionRecordBySku',
    ({ shop, body }: Call<PromotionQuery & { lstPromotionGoods: SkuKey[] }>) =>
      ok(
        body.lstPromotionGoods.map(({ goodsSn, colorId, sizeId }) =>
          promotionsOfSku(shop, { goodsSn, colorId: Number(colorId), sizeId: Number(sizeId) }, customerOf(body))
        )
      )
  ),
  '/admin/inner/promotionGoods/queryList.ac': answers('queryPromotionGoodsList', (call: Call) => {
    const promotion = findPromotion(call.shop, call.body.promotionId)
    return ok(searchGoods(call, ({ goodsSn }) => covers(call.shop, promotion, goodsSn)))
  }),
  [`${PROMOTION}query.ac`]: answers('querySalesPromotion', ({ shop, body }: Call) => {
    const promotion = findPromotion(shop, body.salesPromotionId)
    const listed = (goodsSns: string[] = [], isGift: number) =>
      goodsSns.flatMap((goodsSn) => {
        const goods = findGoods(shop, goodsSn)
        return goods ? { ...goodsRow(shop, goods), isGift } : []
      })
    const lstGoodsDTO = [...listed(promotion.goods, 0), ...listed(promotion.gifts, 1)]
    return ok({ ...promotionRecord(promotion), giftGoodsType: 1, lstGoodsDTO })
  }),
  [`${PROMOTION}querySalePromotionGoodsForSale.ac`]: answers(
    'querySalePromotionGoodsForSale',
    ({ shop, query, body }: Call<GiftSearch>) => {
      const promotion = findPromotion(shop, body.salesPromotionId)
      const search = { shop, query: { ...query, searchKey: body.name, isSku: '1' }, body: {} }
      return ok(searchGoods(search, ({ goodsSn }) => givesAway(shop, promotion, goodsSn)))
    }
  ),
  [`${GOODS}getGoodsSkuInfoForGift.ac`]: answers(
    'getGoodsSkuInfoForGift',
    ({ shop, body }: Call<{ skuList: GoodsSku[] }>) =>
      ok(
        body.skuList.flatMap((wanted) => {
          const goods = shop.goods.find(({ id }) => id === Number(wanted.goodId))
          const sku = goods?.skus.find(
            ({ colorId, sizeId }) =>
              Number(colorId) === Number(wanted.colorId) && Number(sizeId) === Number(wanted.sizeId)
          )
          return goods && sku ? { ...sku, barCode: goods.barCode } : []
        })
      )
  )
}
