import { beforeEach, expect, test, vi } from 'vitest'
import { getSaleApplyCouponGoods, queryPromotionGoodsList, searchGoodsForApp } from '@/api/register'
import { getGoodsPage, type PanelFilter } from './panelGoods'

vi.mock('@/api/register', () => {
  const answer = () => vi.fn(async () => ({ statusCode: 1, object: { optionList: [], currentPage: 1, totalPage: 1 } }))
  return { searchGoodsForApp: answer(), getSaleApplyCouponGoods: answer(), queryPromotionGoodsList: answer() }
})
beforeEach(() => void vi.clearAllMocks())

const nothingChosen: PanelFilter = {
  searchKey: '',
  categoryIds: [],
  dimensions: ['number', 'name'],
  storehouse: { val: 5, storeId: 0 },
  coupon: {},
  promotion: {}
}
const categories = { couponId: 1, promotionRange: 3, lstGoodsCategoryId: [2, 3] }
const sales = { id: 1, promotionType: 400 }
const gifts = [{ categoryId: 2 }, { categoryId: 2 }, { categoryId: 8, isGift: 1 }]

test.each<[string, Partial<PanelFilter>, string]>([
  ['nothing chosen', { categoryIds: [4, 5] }, '4,5'],
  ['a coupon for categories', { coupon: categories }, '2,3'],
  ['of which one is chosen', { coupon: categories, categoryIds: ['3', 4] }, '3'],
  ['gifts are not what is bought', { promotion: { ...sales, salesPromotionRange: 3, lstGoodsCategoryDTO: gifts } }, '2']
])('categories: %s', async (_, change, categoryIdsStr) => {
  await getGoodsPage(1, { ...nothingChosen, ...change })
  const search = { categoryIdsStr, dimensions: 'number,name', visibleStoreIdList: [0] }
  expect(searchGoodsForApp).toHaveBeenCalledWith(
    { page: 1, pageSize: 18, clientId: '', storehouseId: 5 },
    expect.objectContaining(search)
  )
})

test('a coupon that is not for the chosen category leaves nothing, and nothing is asked', async () => {
  const page = await getGoodsPage(1, { ...nothingChosen, coupon: categories, categoryIds: [9] })
  expect(page).toEqual({ rows: [], page: 1, totalPage: 1 })
  expect(searchGoodsForApp).not.toHaveBeenCalled()
})

test('listed goods come from the coupon or the promotion itself, those at a special price always', async () => {
  await getGoodsPage(2, { ...nothingChosen, coupon: { couponId: 7, promotionRange: 1 } })
  expect(getSaleApplyCouponGoods).toHaveBeenCalledWith({ couponId: 7 }, expect.objectContaining({ page: 2 }))

  const asked = async (promotion: PanelFilter['promotion']) => {
    await getGoodsPage(1, { ...nothingChosen, promotion })
    return vi.mocked(queryPromotionGoodsList).mock.lastCall?.[0]
  }
  expect(await asked({ id: 1, promotionType: 400, salesPromotionRange: 1 })).not.toHaveProperty('promotionType')
  expect(await asked({ id: 2, promotionType: 700, promotionRange: 1 })).toMatchObject({ promotionType: 700 })
  expect(await asked({ id: 3, promotionType: 900 })).toMatchObject({ promotionId: 3, promotionType: 900 })
  expect(searchGoodsForApp).not.toHaveBeenCalled()
})

test('a refusal is a failure, not an empty list', async () => {
  vi.mocked(searchGoodsForApp).mockResolvedValueOnce({ statusCode: 0, content: '出错了' } as never)
  await expect(getGoodsPage(1, nothingChosen)).rejects.toThrow('出错了')
})
