import { isSameId, type Id } from '@/core/base/ids'
import { ALL_CATEGORIES, type CategoryOption, withIdsBelow } from '@/core/store/category'

/** The backend expects these in every query for styles. */
export const ANY_STYLE = {
  operator: 3,
  sidx: '',
  sord: '',
  isOnSale: 1,
  warnNumber: 0,
  zeroNumber: 0,
  colorSizeHidden: 0
} as const

/** What the goods list is narrowed down by, as its fields hold it. */
export const clearFilter = (storehouseId?: Id) => ({
  searchValue: '',
  categoryId: ALL_CATEGORIES as Id,
  blandId: '' as Id,
  styleId: '' as Id,
  materialId: '' as Id,
  seasonId: '' as Id,
  storehouseId
})
export interface GoodsFilter extends ReturnType<typeof clearFilter> {
  /** 1: only goods in stock. */
  hideZeroStock: 0 | 1
}

/** The category and all below it; none for one that has been deleted since. */
function withLower(categories: readonly CategoryOption[], id: Id): Id[] {
  const find = (list: readonly CategoryOption[]): CategoryOption | undefined => {
    for (const category of list) {
      const found = isSameId(category.id, id) ? category : find(category.children ?? [])
      if (found) return found
    }
    return undefined
  }
  const category = find(categories)
  return category ? withIdsBelow(category) : categories.length ? [] : [id]
}

export function goodsQuery(filter: GoodsFilter, categories: readonly CategoryOption[]) {
  const { searchValue: text, categoryId, storehouseId, hideZeroStock, ...others } = filter
  const chosen = categoryId === ALL_CATEGORIES ? [] : withLower(categories, categoryId)
  return {
    ...others,
    ...(storehouseId !== undefined && { storehouseId }),
    ...(chosen.length && { categoryId: chosen.join() }),
    ...(hideZeroStock && { existsNumber: 1 }),
    ...(text && { operator: 3, goodsName: text, goodsSn: text, barCode: text, skuSn: text, skuBarCode: text })
  }
}
