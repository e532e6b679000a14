import { omit } from 'es-toolkit'
import type { SalesPromotionDTO } from '../../src/api/register.ts'
import { covers, rangeCode } from './ranges.ts'
import type { Promotion, Shop, Sku } from './types.ts'

/* One table answers both questions: what runs in this shop, and what this SKU may join. */

export const SALES_PROMOTION = 400
const FIXED_PRICE = 700
export const SPECIAL_PRICE = 900

/** 1 while it runs; what is over isn't told at all. */
const timeStatus = ({ startTime = 0, endTime = Infinity }: Promotion) => {
  const now = Date.now()
  return now < startTime ? 0 : now <= endTime ? 1 : 2
}

export const givesAway = (shop: Shop, { gifts, giftCategories }: Promotion, goodsSn: string) =>
  Boolean(gifts ?? giftCategories) && covers(shop, { goods: gifts, categories: giftCategories }, goodsSn)

/** A promotion as the app reads it. Of special prices, the activity has names of its own. */
export function promotionRecord(promotion: Promotion): SalesPromotionDTO & { id: number } {
  const { goods, categories, gifts, giftCategories } = promotion
  const record = omit(promotion, ['goods', 'categories', 'gifts', 'giftCategories', 'storeId', 'membersOnly'])
  const told = { ...record, timeStatus: timeStatus(promotion) }
  if (promotion.promotionType === SPECIAL_PRICE)
    return { ...told, validBegin: promotion.startTime, validEnd: promotion.endTime }
  if (promotion.promotionType === FIXED_PRICE)
    return { ...told, promotionRange: rangeCode({ goods, categories }), lstGoodsCategoryId: categories }
  const categoryRows = [
    ...(categories ?? []).map((categoryId) => ({ categoryId, isGift: 0 })),
    ...(giftCategories ?? []).map((categoryId) => ({ categoryId, isGift: 1 }))
  ]
  return {
    ...told,
    salesPromotionRange: rangeCode({ goods, categories }),
    giftSalesPromotionRange: rangeCode({ goods: gifts, categories: giftCategories }),
    lstGoodsCategoryDTO: categoryRows
  }
}

interface Customer {
  storeId: number
  /** 0: no member. */
  memberId: number
}

const offered = (shop: Shop, type: number, { storeId, memberId }: Customer) =>
  shop.promotions.filter(
    (promotion) =>
      promotion.promotionType === type &&
      timeStatus(promotion) < 2 &&
      (!promotion.storeId || promotion.storeId === storeId) &&
      (!promotion.membersOnly || memberId > 0)
  )

export function promotionList(shop: Shop, customer: Customer) {
  const of = (type: number) => offered(shop, type, customer).map(promotionRecord)
  return {
    salesPromotionList: of(SALES_PROMOTION),
    fixedPricePromotionList: of(FIXED_PRICE),
    specialPriceActivity: of(SPECIAL_PRICE)[0] ?? null
  }
}

export function promotionsOfSku(shop: Shop, { goodsSn, colorId, sizeId }: Sku, customer: Customer) {
  const covering = (type: number) =>
    offered(shop, type, customer).filter((promotion) => covers(shop, promotion, goodsSn))
  const onlyGift = offered(shop, SALES_PROMOTION, customer).filter(
    (promotion) => !covers(shop, promotion, goodsSn) && givesAway(shop, promotion, goodsSn)
  )
  return {
    goodsSn,
    colorId,
    sizeId,
    lstSalesPromotionDTO: [
      ...covering(SALES_PROMOTION).map(promotionRecord),
      ...onlyGift.map((promotion) => ({ ...promotionRecord(promotion), isGift: 1 }))
    ],
    lstFixedPricePromotionDTO: covering(FIXED_PRICE).map(promotionRecord),
    lstSpecialPricePromotionDTO: covering(SPECIAL_PRICE).map((promotion) => {
      const { id: activityId, name: activityName, ...rest } = promotionRecord(promotion)
      return { ...rest, activityId, activityName }
    })
  }
}
