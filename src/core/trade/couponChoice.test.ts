import { describe, expect, test } from 'vitest'
import {
  couponsInUse,
  type CouponWishes,
  dropCoupon,
  type OfferedCoupon,
  replacesChosen,
  startChoice,
  takeCoupon
} from './couponChoice'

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

describe('which coupons an order uses', () => {
  const offered = [
    coupon('A', { benifitAmount: 10 }),
    coupon('B', { benifitAmount: 50 }),
    coupon('S', { isCanUse: false, benifitAmount: 90, shortage: 5 })
  ]
  test.each<[string, Partial<CouponWishes>, string]>([
    ['by itself the till takes the first', {}, 'A'],
    ['but none that is worth more than the order', { due: 9.99 }, ''],
    ['or may not join its points', { mayJoinPoints: false }, ''],
    ['what a hand has chosen stays', { chosen: ['B'] }, 'B'],
    ['and what it has dropped', { chosen: [] }, ''],
    ['what a hand has chosen and is short now makes room for no other', { chosen: ['S'] }, ''],
    ['a held order has those that it was held with', { held: ['B'] }, 'B'],
    ['or else the first', { held: ['S', 'gone'] }, 'A'],
    ['but a hand that has been there since counts more', { held: ['B'], chosen: ['A'] }, 'A']
  ])('%s', (_, wishes, codes) => {
    const inUse = couponsInUse(offered, { mayJoinPoints: true, due: 100, ...wishes })
    expect(inUse.map(({ couponCode }) => couponCode).join()).toBe(codes)
  })
  test('a first one that is short of its spend takes nothing off, and is kept in view', () =>
    expect(couponsInUse(offered.slice(2), { mayJoinPoints: false, due: 1 })).toHaveLength(1))
})
