import {
  getGoodsListStoredCountNew,
  getGoodsSkuInfoForGift,
  querySalePromotionGoodsForSale,
  querySalesPromotion,
  searchGoodsForApp,
  type SalesPromotionDetail
} from '@/api/register'
import type { GoodsRow } from '@/api/goods'
import type { Id, Listed } from '@/api/replies'
import { accepted } from '@/core/base/backend/reply'
import { isSameId } from '@/core/base/ids'
import { isSameSku } from '@/core/trade/cart'
import { stockBy } from '@/core/trade/stock'
import type { CartLine, GroupEvaluation, SkuKey } from '@/core/trade/types'
import { stockBasis } from '@/core/store/companySettings'
import { colorNameOf, sizeNameOf } from '@/core/store/shades'
import { knownStock } from '@/widgets/sku/knownStock'
import { type Page } from '@/widgets/lists/usePagedList'

/** A SKU that may be given away. */
export interface GiftGoodsRow extends SkuKey {
  /** The goods that it is of, as its line in the cart will have them. */
  goods: Omit<CartLine, 'skuList'>
  colorName: string
  sizeName: string
  /** The stock. */
  number: number
  /** Of the goods bought, each earns only so many of itself. */
  max?: number
  /** What a search finds it by. */
  codes: (string | undefined)[]
}

interface Shopping {
  group: GroupEvaluation
  storehouseId: Id
  clientId?: Id
}

const PAGE_SIZE = 18

async function withStock(rows: GiftGoodsRow[], storehouseId: Id) {
  if (!rows.length) return rows
  const goodsList = JSON.stringify(rows.map(({ goodsSn, colorId, sizeId }) => ({ goodsSn, colorId, sizeId })))
  const stock = await knownStock(getGoodsListStoredCountNew({ storehouseId, goodsList }))
  // The list offers another try.
  if (!stock) throw new Error('no stock')
  return rows.map((row) => {
    const count = stock.find(({ goodsSn = '', colorId = 0, sizeId = 0 }) =>
      isSameSku(row, { goodsSn, colorId, sizeId })
    )
    return { ...row, number: stockBy(count, stockBasis()) }
  })
}

/** The very goods that the customer buys, as many of each as it has earned. */
async function sameGoods({ group, storehouseId }: Shopping) {
  const rows = (group.allowances ?? []).flatMap((allowance): GiftGoodsRow[] => {
    const own = group.bought.find(({ sku }) => isSameSku(sku, allowance))
    if (!own) return []
    const { skuList: _, ...goods } = own.line
    const { colorName = '', sizeName = '' } = own.sku
    const { count: max, ...key } = allowance
    return [{ ...key, goods, colorName, sizeName, number: 0, max, codes: [goods.name, key.goodsSn] }]
  })
  const counted = await withStock(rows, storehouseId)
  const { statusCode, object } = await getGoodsSkuInfoForGift({
    skuList: rows.map(({ goods, colorId, sizeId, colorName, sizeName }) => {
      return { goodId: goods.goodId ?? goods.id, colorId, sizeId, colorName, sizeName } as never
    })
  })
  if (statusCode !== 1) return counted
  return counted.map((row) => {
    const sku = object?.find(
      ({ goodId, colorId, sizeId }) =>
        isSameId(goodId, row.goods.goodId ?? row.goods.id) &&
        isSameId(colorId, row.colorId) &&
        isSameId(sizeId, row.sizeId)
    )
    return { ...row, codes: [...row.codes, sku?.barCode, sku?.skuBarCode, sku?.skuSn] }
  })
}

/** What a promotion gives away, page by page; asked anew for each opening. */
export function giftSource(shopping: Shopping) {
  const { group, storehouseId, clientId } = shopping
  const { promotion } = group
  let same: GiftGoodsRow[] | undefined
  let detail: SalesPromotionDetail | undefined

  async function search(page: number, text: string) {
    if (promotion.giftSalesPromotionRange === 1) {
      const texts = text && { goodsSn: text, name: text, barCode: text, skuSn: text, skuBarCode: text }
      const { giftGoodsType } = detail!
      return querySalePromotionGoodsForSale(
        { page, pageSize: PAGE_SIZE },
        { salesPromotionId: promotion.id!, isGift: 1, giftGoodsType, ...texts }
      )
    }
    const own = detail!.lstGoodsCategoryDTO
    const categories = (own?.length ? own : promotion.lstGoodsCategoryDTO) ?? []
    const inCategories = promotion.giftSalesPromotionRange === 3
    const given = inCategories ? categories.filter(({ isGift }) => isGift).map(({ categoryId }) => categoryId) : []
    return searchGoodsForApp(
      { page, pageSize: PAGE_SIZE, clientId, storehouseId },
      { searchKey: text, dimensions: 'number,name,code', isSku: 1, categoryIdsStr: given.join() }
    )
  }

  const rowOf = (found: GoodsRow): GiftGoodsRow => {
    const { goodsSn, colorId = 0, sizeId = 0 } = found
    // The goods of the promotion say more than a row of the search.
    const goods = detail?.lstGoodsDTO?.find((one) => one.isGift && isSameId(one.goodsSn, goodsSn)) ?? found
    return {
      goodsSn,
      colorId,
      sizeId,
      goods: { ...goods, goodId: goods.goodId ?? goods.id },
      colorName: found.colorName || colorNameOf(colorId),
      sizeName: found.sizeName || sizeNameOf(sizeId),
      number: 0,
      codes: []
    }
  }

  return async (page: number, text: string): Promise<Page<GiftGoodsRow>> => {
    if (group.allowances) {
      same ??= await sameGoods(shopping)
      const wanted = text.toLowerCase()
      const rows = same.filter(({ codes }) => codes.some((code) => code?.toLowerCase().includes(wanted)))
      return { rows, page: 1, totalPage: 1 }
    }
    detail ??=
      accepted(await querySalesPromotion({ isClientPoint: 0, ruleId: '', salesPromotionId: promotion.id! })).object ??
      {}
    const found: {
      rows?: Listed<GoodsRow>
      optionList?: Listed<GoodsRow>
      page?: number
      currentPage?: number
      total?: number
      totalPage?: number
    } = accepted(await search(page, text)).object ?? {}
    return {
      rows: await withStock((found.rows ?? found.optionList ?? []).map(rowOf), storehouseId),
      page: Number(found.page ?? found.currentPage) || 1,
      totalPage: Number(found.total ?? found.totalPage) || 1
    }
  }
}
