import { expect, test } from 'vitest'
import { setByHand, truePriceRefusal, withHandPrices, withDiscount, withPrice, withTruePrice } from './manualPrices'
import type { CartSku } from './types'

type Piece = Pick<CartSku, 'price' | 'discount' | 'truePrice' | 'setByHand'>
const sku = (price: string, discount: number | string = 100) => ({ price, discount, truePrice: price })

test.each([
  ['100.00', '80', ['100.00', 80, '80.00']],
  ['3.00', '1', ['3.00', 33.33, '1.00']],
  ['100.00', '0', ['100.00', 0, '0.00']],
  ['0.00', '58', ['58.00', 100, '58.00']]
])('of %s, %s is to be paid', (price, wanted, expected) => {
  const { price: now, discount, truePrice } = withTruePrice(sku(price), wanted)
  expect([now, discount, truePrice]).toEqual(expected)
})

test('a discount and another price each keep the other', () => {
  expect(withDiscount(sku('99.99'), 85)).toMatchObject({ discount: 85, truePrice: '84.99' })
  expect(withDiscount(sku('99.99'), '')).toMatchObject({ discount: '', truePrice: '99.99' })
  expect(withPrice(sku('100.00', 90), 50)).toEqual({ price: '50.00', discount: 90, truePrice: '45.00' })
})

test.each([
  [[{ discount: 80 }], ['60.00', 80, '48.00']],
  [[{ truePrice: '50.00' }], ['60.00', 83.33, '50.00']],
  [
    [{ price: '90.00' }, { discount: 50 }],
    ['90.00', 50, '45.00']
  ],
  [
    [{ truePrice: '50.00' }, { price: '90.00' }],
    ['90.00', 50, '45.00']
  ],
  [
    [{ discount: 80 }, { truePrice: '50.00' }],
    ['60.00', 83.33, '50.00']
  ]
])('%j stays when a piece at 100.00 comes to cost 60.00', (steps, expected) => {
  const { setByHand: kept } = steps.reduce<Piece>(setByHand, sku('100.00'))
  const { price, discount, truePrice } = withHandPrices(sku('60.00'), kept)
  expect([price, discount, truePrice]).toEqual(expected)
})

test.each([
  ['', '请输入折后价'],
  ['-1', '折后价不能小于0'],
  ['abc', '请输入有效数字'],
  ['0', undefined]
])('a typed price of "%s": %s', (text, refusal) => expect(truePriceRefusal(text)).toBe(refusal))
