import type { GoodsSku, LabelGoodsQuery } from '../../src/api/goods.ts'
import { ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { withLower } from '../shop/ranges.ts'
import type { Goods } from '../shop/types.ts'
import { goodsRow, skuRow } from './goodsRows.ts'

/* Goods as labels are printed for them, whole or one row for each SKU. */

type Asked = Partial<Record<keyof LabelGoodsQuery, string | string[]>>
const SEARCHED = ['name', 'barCode', 'goodsSn', 'skuBarCode'] as const

export const labelGoods: Endpoints = {
  '/admin/inner/goods/getGoodsListForPrintBarcode.ac': answers('getGoodsListForPrintBarcode', (call: Call<unknown>) => {
    const { shop } = call
    const asked = call.query as Asked
    const isSku = asked.listModel === '2'
    const categories = asked.categoryIdsStr ? withLower(shop, Number(asked.categoryIdsStr)) : undefined
    const numbers = asked.lstGoodsSn && [asked.lstGoodsSn].flat()
    const found = shop.goods.filter(
      ({ id, goodsSn, isOnSale, blandId, categoryId }) =>
        isOnSale === 1 &&
        (!asked.id || id === Number(asked.id)) &&
        (!numbers || numbers.includes(goodsSn)) &&
        (!asked.blandId || Number(blandId) === Number(asked.blandId)) &&
        (!categories || categories.includes(Number(categoryId)))
    )
    // One text may stand under several names: any of them will do.
    const isWanted = (goods: Goods, skus: GoodsSku[]) => {
      const words = { ...goods, skuBarCode: skus.map(({ skuBarCode }) => skuBarCode).join('\n') }
      const texts = SEARCHED.filter((field) => asked[field])
      return (
        (!texts.length ||
          texts.some((field) => words[field]?.toLowerCase().includes(String(asked[field]).toLowerCase()))) &&
        (!Number(asked.existsBarcode) || Boolean((isSku && skus[0]!.skuBarCode) || goods.barCode))
      )
    }
    const pieces: { goods: Goods; sku?: GoodsSku }[] = isSku
      ? found.flatMap((goods) => goods.skus.filter((sku) => isWanted(goods, [sku])).map((sku) => ({ goods, sku })))
      : found.filter((goods) => isWanted(goods, goods.skus)).map((goods) => ({ goods }))
    const rowOf = ({ goods, sku }: (typeof pieces)[number]) => {
      const { id, goodsSn, name, barCode, imagine, currentNumber } = sku
        ? skuRow(shop, goods, sku, asked.storehouseId)
        : goodsRow(shop, goods, asked.storehouseId)
      const { colorId, sizeId, colorName, sizeName, skuBarCode } = sku ?? {}
      const piece = { colorId, sizeId, colorName, sizeName, skuBarCode }
      return { id, goodsId: id, goodsSn, name, barCode, imagine, currentNumber, updateTime: goods.createTime, ...piece }
    }
    // Stock is counted only for what is shown, unless goods without any are left out.
    const inStock = Number(asked.zeroNumber) ? pieces.filter((piece) => rowOf(piece).currentNumber > 0) : pieces
    const page = rows(inStock, call)
    return ok({ ...page, rows: page.rows.map(rowOf) })
  }),
  '/admin/inner/goods/storePriceStrategy/storePriceStrategyList.ac': answers(
    'getStorePriceStrategyList',
    ({ shop }: Call<unknown>) => ok({ records: shop.prices.filter(({ storeId }) => storeId).length })
  )
}
