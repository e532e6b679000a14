import { expect, test } from 'vitest'
import { adjustPoints, checkPoints, isCanUseCoupon, isCanUsePoint, typeScore, typeScoreAmount } from './points'

const rule = { point: 100, amount: 1, maxPoint: 500, maxAmount: 5 }
const halves = { point: 100, amount: '1.1', maxPoint: 550, maxAmount: 6.05 }
const worthless = { point: 0, amount: 1, maxPoint: 500, maxAmount: 5 }

const PIECES = '请输入整数'
const POINTS = '抵扣积分不能大于最高可使用积分'
const MONEY = '抵扣金额不能大于最高可抵扣金额'

test.each([
  [rule, '250', { score: 250, scoreAmount: 2 }],
  [rule, '700', { score: 500, scoreAmount: 5, message: POINTS }],
  [rule, '', { score: 0, scoreAmount: 0 }],
  [rule, '2.5', { message: PIECES }],
  [rule, '-1', { message: PIECES }],
  [rule, 'x', { message: PIECES }],
  [halves, '300', { score: 300, scoreAmount: 3.3 }],
  [worthless, '100', { score: 0, scoreAmount: 0, message: POINTS }],
  [null, '100', { score: 0, scoreAmount: 0, message: POINTS }]
])('under %j, typing %s points gives %j', (terms, text, answer) => {
  expect(typeScore(terms, text)).toEqual(answer)
})

test.each([
  [rule, '3', { score: 300, scoreAmount: 3 }],
  [rule, '9', { score: 500, scoreAmount: 5, message: MONEY }],
  [rule, '1.5', { message: PIECES }],
  [halves, '3', { score: 200, scoreAmount: 3 }],
  [halves, '7', { score: 500, scoreAmount: 6.05, message: MONEY }],
  [{ ...rule, amount: 0 }, '3', { score: 0, scoreAmount: 0, message: MONEY }]
])('under %j, typing %s yuan gives %j', (terms, text, answer) => {
  expect(typeScoreAmount(terms, text)).toEqual(answer)
})

test.each([
  [rule, { score: 300, scoreAmount: 3 }, undefined],
  [
    rule,
    { score: 250, scoreAmount: 2 },
    { score: 200, scoreAmount: 2, message: expect.stringContaining('抵扣积分应为') }
  ],
  [
    halves,
    { score: 200, scoreAmount: 3 },
    { score: 200, scoreAmount: 2.2, message: expect.stringContaining('抵扣金额应为') }
  ],
  [
    halves,
    { score: 500, scoreAmount: 6.05 },
    { score: 500, scoreAmount: 5.5, message: expect.stringContaining('抵扣金额应为') }
  ],
  [worthless, { score: 0, scoreAmount: 0 }, undefined],
  [undefined, { score: 0, scoreAmount: '' }, undefined]
])('under %j, %j becomes %j', (terms, use, adjusted) => {
  expect(adjustPoints(terms, use)).toEqual(adjusted)
})

test('a sale goes out only with points that the order can take, for just what they are worth', () => {
  expect(checkPoints(rule, { score: 600, scoreAmount: 6 })).toEqual({ message: POINTS })
  expect(checkPoints(null, { score: 600, scoreAmount: 6 })).toEqual({ score: 0, scoreAmount: 0, message: POINTS })
  expect(checkPoints(rule, { score: 300, scoreAmount: 4 })).toMatchObject({ score: 300, scoreAmount: 3 })
  expect(checkPoints(rule, { score: 300, scoreAmount: 3 }, '2.99')).toEqual({
    message: '积分抵现金额大于适用商品的总价'
  })
  expect(checkPoints(rule, { score: 300, scoreAmount: 3 }, '3.00')).toBeUndefined()
  expect(checkPoints(rule, { score: 300, scoreAmount: 3 })).toBeUndefined()
})

test('points and coupons exclude each other where the company says so', () => {
  const usable = [{ couponCode: 'A', isCanUse: true }]
  const use = { score: 100, scoreAmount: 1 }
  expect([isCanUsePoint(1, usable), isCanUsePoint(1, [{ isCanUse: false }]), isCanUsePoint(0, usable)]).toEqual([
    false,
    true,
    true
  ])
  expect([isCanUseCoupon(1, use), isCanUseCoupon(1, { score: '0', scoreAmount: '' }), isCanUseCoupon(0, use)]).toEqual([
    false,
    true,
    true
  ])
})
