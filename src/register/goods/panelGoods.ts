import type { GoodsRow } from '@/api/goods'
import type { Coupon } from '@/api/members'
import { getSaleApplyCouponGoods, queryPromotionGoodsList, searchGoodsForApp } from '@/api/register'
import type { Id, OptionListPage, ServerReply } from '@/api/replies'
import { accepted } from '@/core/base/backend/reply'
import { isSameId } from '@/core/base/ids'
import { promotionTraits } from '@/core/trade/promotionKinds'
import type { SalesPromotionDTO } from '@/core/trade/types'
import { fromOptions, type Page } from '@/widgets/lists/usePagedList'

export interface PanelFilter {
  searchKey: string
  /** The chosen category and all below it; empty for all goods. */
  categoryIds: Id[]
  dimensions: string[]
  clientId?: Id
  storehouse: { val: Id; storeId?: Id | null } | null
  coupon: Partial<Coupon>
  promotion: SalesPromotionDTO
}

const LISTED = 1
const CATEGORIES = 3

/** The categories that the chosen coupon or promotion is good for, if it is limited to some. */
function coveredCategories({ coupon, promotion }: PanelFilter): Id[] | undefined {
  if (coupon.couponId && coupon.promotionRange === CATEGORIES) return coupon.lstGoodsCategoryId ?? []
  const covered = promotion.id ? promotionTraits(promotion)?.covers(promotion) : undefined
  return covered === 'listed' ? undefined : covered
}

const pageOf = (reply: ServerReply<OptionListPage<GoodsRow>>) =>
  fromOptions<GoodsRow>({ ...accepted(reply).object, statusCode: 1 } as OptionListPage<GoodsRow>)

/** One page of the goods panel, narrowed to what the chosen coupon or promotion covers. */
export async function getGoodsPage(page: number, filter: PanelFilter): Promise<Page<GoodsRow>> {
  const { searchKey, categoryIds, dimensions, clientId = '', storehouse, coupon, promotion } = filter
  const storehouseId = storehouse?.val
  const search = {
    searchKey,
    categoryIdsStr: categoryIds.join(','),
    dimensions: dimensions.join(','),
    ...(storehouse?.storeId != null && { visibleStoreIdList: [storehouse.storeId] })
  }

  if (coupon.couponId && coupon.promotionRange === LISTED)
    return pageOf(await getSaleApplyCouponGoods({ couponId: coupon.couponId }, { ...search, page, storehouseId }))

  const { id: promotionId, promotionType } = promotion
  const traits = promotionTraits(promotion)
  if (promotionId && traits?.covers(promotion) === 'listed') {
    // The backend takes it for a sales promotion unless it is told.
    const kind = !traits.isSalesPromotion && { promotionType }
    return pageOf(await queryPromotionGoodsList({ ...search, page, storehouseId, promotionId, ...kind }))
  }

  const covered = coveredCategories(filter)
  const wanted =
    covered && categoryIds.length
      ? categoryIds.filter((id) => covered.some((one) => isSameId(one, id)))
      : (covered ?? categoryIds)
  if (covered && !wanted.length) return { rows: [], page: 1, totalPage: 1 }
  return pageOf(
    await searchGoodsForApp(
      { page, pageSize: 18, clientId, storehouseId },
      { ...search, categoryIdsStr: wanted.join(','), colorSizeHidden: 0 }
    )
  )
}
