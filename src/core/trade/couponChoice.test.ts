import { expect, test } from 'vitest'
import { dropCoupon, type OfferedCoupon, replacesChosen, startChoice, takeCoupon } from './couponChoice'

const lines = (...amounts: [string, number][]) => amounts.map(([goodsSn, trueAmount]) => ({ goodsSn, trueAmount }))
const coupon = (couponCode: string, more: Partial<OfferedCoupon> = {}): OfferedCoupon => ({
  couponCode,
  promotionType: 'reduce',
  isCanUse: true,
  shortage: 0,
  ...more
})
const shown = ({ coupons }: { coupons: OfferedCoupon[] }) =>
  coupons.map(({ couponCode, uiCanUse, isCanUse, shortage }) => [couponCode, uiCanUse ?? isCanUse, Number(shortage)])

test('a coupon takes its part of the goods that others need, and gives it back', () => {
  const a = coupon('A', {
    superimposed: 1,
    benifitAmount: 10,
    couponApplyGoodsList: lines(['X', 50], ['Y', 40], ['Z', 9])
  })
  const b = coupon('B', { superimposed: 1, minConsume: 85, couponApplyGoodsList: lines(['X', 50], ['Y', 40]) })
  const alone = coupon('C')
  const taken = takeCoupon(startChoice([a, b, alone], []), a)
  // 3 and 3 of the 10 lie on its goods.
  expect(shown(taken)).toEqual([
    ['A', true, 0],
    ['B', false, 1],
    ['C', false, 0]
  ])
  expect(shown(dropCoupon(taken, a))).toEqual([
    ['A', true, 0],
    ['B', true, 0],
    ['C', true, 0]
  ])
})

test('a coupon that goes with no other takes their place, one that lacks goods does not', () => {
  const [a, b, short] = [coupon('A'), coupon('B'), coupon('S', { shortage: 5 })]
  const choice = startChoice([a, b, short], [a])
  expect(choice.coupons.map((one) => replacesChosen(choice, one))).toEqual([false, true, false])
})
