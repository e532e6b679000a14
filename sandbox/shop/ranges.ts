import type { Goods, Range, Shop } from './types.ts'

/* What promotions and coupons cover. */

export const findGoods = (shop: Shop, goodsSn: string): Goods | undefined =>
  shop.goods.find((goods) => goods.goodsSn === goodsSn)

/** The category and all below it. */
export const withLower = (shop: Shop, id: number): number[] => [
  id,
  ...shop.categories.filter(({ pid }) => pid === id).flatMap((child) => withLower(shop, child.id))
]

export const covers = (shop: Shop, { goods, categories }: Range, goodsSn: string) => {
  if (goods) return goods.includes(goodsSn)
  return !categories || categories.includes(Number(findGoods(shop, goodsSn)?.categoryId))
}

/** As the app is told: 1 listed goods, 3 categories, 0 all goods. */
export const rangeCode = ({ goods, categories }: Range) => (goods ? 1 : categories ? 3 : 0)
