import { expect, test } from 'vitest'
import { cartLine, PROMOTIONS } from '@/test/carts'
import { couponGoods, pointsQuestion, withPromotionShares } from './offerQuestions'
import { evaluateGroup, groupCart } from './promotionGroup'

const byId = (id: number, promotionType: number) =>
  PROMOTIONS.find((one) => one.id === id && one.promotionType === promotionType)!
const every100Off20 = byId(1, 400)
const threeFor100 = byId(1, 700)
const special = byId(5, 900)

const cart = [
  cartLine({ goodsSn: 'codeless' }, { isCodeLess: true }),
  cartLine({ goodsSn: 'gift', isGift: 1, promotionId: 1 }),
  cartLine({ goodsSn: 'special', promotionActivity: special }),
  cartLine({ goodsSn: 'bundle', quantity: 3, promotionActivity: threeFor100 }),
  cartLine({ goodsSn: 'reduced', promotionActivity: every100Off20 }),
  cartLine({ goodsSn: 'plain', discount: 90 })
]
const groups = groupCart(cart).map(evaluateGroup)
const shares = [
  { goodsSn: 'reduced', colorId: '1', sizeId: 1, showOrder: 4, salesPromotionAmount: 20, promotionAmount: 20 }
]

test('points count on goods at what they cost, without gifts, special prices and complete bundles', () => {
  const plain = { goodsSn: 'plain', trueAmount: 90, type: 1 }
  expect(pointsQuestion(cart, groups, [], shares, true).goodsList).toMatchObject([
    { goodsSn: 'reduced', trueAmount: 80, pointCashOffsetApply: true },
    plain
  ])
  expect(pointsQuestion(cart, groups, [], shares, false).goodsList).toMatchObject([{ trueAmount: 100 }, plain])
})

test('coupons that the backend allows come with the goods they apply to, less promotions', () => {
  const couponApplyGoodsList = [{ goodsSn: 'reduced', showOrder: 4, trueAmount: 100 }]
  const usable = { couponCode: 'A', isCanUse: true, benifitAmount: 15, promotionType: 'reduce', couponApplyGoodsList }
  const { couponList, couponPromotionAmount } = pointsQuestion(
    cart,
    groups,
    [usable, { couponCode: 'B' }],
    shares,
    true
  )
  expect(couponPromotionAmount).toBe(15)
  expect(couponList).toMatchObject([{ couponCode: 'A', couponGoodsList: [{ trueAmount: 80 }] }])
})

test('each piece knows its place in the cart and its share of the promotions', () => {
  expect(couponGoods(cart, shares)[4]).toMatchObject({
    showOrder: 4,
    tradePrice: '100.00',
    activityPromotionAmount: 20
  })
  expect(couponGoods(cart, shares)[1]).toMatchObject({ tradePrice: 0, activityPromotionAmount: 0 })
  const sold = withPromotionShares(cart, shares).flatMap(({ skuList }) => skuList)
  expect(sold.flatMap(({ goodsSn, salesPromotionAmount: share }) => (share ? [[goodsSn, share]] : []))).toEqual([
    ['reduced', 20]
  ])
})
