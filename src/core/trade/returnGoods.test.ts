import { describe, expect, it } from 'vitest'
import {
  type FreeLine,
  leavePrice,
  type PriceField,
  settledTotals,
  toReturnedLine,
  totalsOf,
  typePrice,
  withReturnQuantity
} from './returnGoods'

const sku = { goodsSn: 'T1001', colorId: 1, sizeId: 2 }

describe('goods that come back from a sale', () => {
  const sold = { ...sku, price: '50.00', truePrice: '33.33', quantity: 3 }
  const whole = toReturnedLine({ ...sold, goodsRefundAmount: 100 })
  const rest = toReturnedLine({ ...sold, refundQuantity: 1, goodsRefundAmount: 66.67 })
  const cheap = toReturnedLine({ ...sold, truePrice: 40, refundQuantity: 1, goodsRefundAmount: 60 })

  it.each([
    ['all of it', whole, 3, '100.00'],
    ['part of it, by the piece', whole, 2, '66.66'],
    ['all that is left', rest, 2, '66.67'],
    ['part of what is left', rest, 1, '33.33'],
    ['none', rest, 0, '0.00'],
    ['never more than is left', cheap, 1, '40.00']
  ])('%s', (_name, line, quantity, trueAmount) =>
    expect(withReturnQuantity(line, quantity)).toMatchObject({ trueAmount })
  )

  it('proposes what can still come back', () => {
    expect([whole, rest].map(({ quantity, maxRefundNumber }) => [quantity, maxRefundNumber])).toEqual([
      [3, 3],
      [2, 2]
    ])
    const gone = toReturnedLine({ ...sold, refundQuantity: 3, goodsRefundAmount: 0 })
    expect(gone).toMatchObject({ quantity: 0, maxRefundNumber: 0, trueAmount: '0.00' })
  })
})

describe('a line with a price of its own', () => {
  const line: FreeLine = {
    ...sku,
    type: 1,
    quantity: 2,
    price: '100.00',
    discount: 100,
    truePrice: '100.00',
    amount: '200.00',
    trueAmount: '200.00',
    packetNumber: 1
  }
  const free = { ...line, price: '0.00', truePrice: '0.00', amount: '0.00', trueAmount: '0.00' }
  const shown = ({ price, discount, truePrice, trueAmount }: FreeLine) => [price, discount, truePrice, trueAmount]

  it.each([
    ['a discount', line, 'discount', '85.5', ['100.00', '85.50', '85.50', '171.00']],
    ['no discount', line, 'discount', '', ['100.00', 100, '100.00', '200.00']],
    ['for nothing', line, 'discount', '0', ['100.00', '0.00', '0.00', '0.00']],
    ['a price', line, 'price', '80', ['80.00', 100, '80.00', '160.00']],
    ['what is paid', line, 'truePrice', '66.6', ['100.00', '66.60', '66.60', '133.20']],
    ['what is paid for goods without a price', free, 'truePrice', '5', ['0.00', 100, '0.00', '0.00']]
  ] as [string, FreeLine, PriceField, string, unknown[]][])('%s', (_name, from, field, typed, expected) =>
    expect(shown(leavePrice(typePrice(from, field, typed), field))).toEqual(expected)
  )

  it('money goes back only when more comes back than is taken', () => {
    const back = totalsOf([{ quantity: 1, amount: 100, trueAmount: 100 }])
    expect(settledTotals(back, totalsOf([line]))).toMatchObject({
      trueAmount: '-100.00',
      refundStatus: false,
      quantity: 3
    })
    expect(settledTotals(back, back)).toMatchObject({ trueAmount: '0.00', refundStatus: false })
  })
})
