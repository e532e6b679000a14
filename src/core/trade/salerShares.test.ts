import { expect, test } from 'vitest'
import { type SelectedSaler, splitSalerRatesEvenly, tapSaler, validateSalerRates } from './salerShares'

test.each([
  [1, [100]],
  [3, [33.34, 33.33, 33.33]],
  [6, [16.7, 16.66, 16.66, 16.66, 16.66, 16.66]],
  [7, [14.32, 14.28, 14.28, 14.28, 14.28, 14.28, 14.28]]
])('%i salespeople share a sale evenly', (count, rates) => {
  const shared = splitSalerRatesEvenly(Array.from({ length: count }, (_, id) => ({ id, rate: 40 })))
  expect(shared).toEqual(rates.map((rate, id) => ({ id, rate })))
  expect(validateSalerRates(shared)).toBeUndefined()
})

test.each([
  [[33.34, 40, 33.33], '请确保全部销售员的业绩\n相加等于100%'],
  [[100, 0], '销售员业绩占比必须大于0'],
  [['100.00', ''], '销售员业绩占比必须大于0'],
  [[70, '30'], undefined]
])('rates %j: %s', (rates, message) => {
  expect(validateSalerRates(rates.map((rate) => ({ rate })))).toBe(message)
})

test('whoever is tapped joins the others or leaves them, up to ten', () => {
  const staff = Array.from({ length: 11 }, (_, id) => ({ id, name: `店员${id}` }))
  const ten = staff.slice(0, 10).reduce<SelectedSaler[]>((salers, one) => tapSaler(salers, one).salers, [])
  expect(ten.map(({ rate }) => rate)).toEqual(Array(10).fill(10))
  expect(tapSaler(ten, staff[10]!)).toEqual({ salers: ten, refusal: '最多选择10个销售员' })
  expect(tapSaler(ten.slice(0, 3), { id: '1', name: '' }).salers).toMatchObject([
    { id: 0, rate: 50 },
    { id: 2, rate: 50 }
  ])
})
