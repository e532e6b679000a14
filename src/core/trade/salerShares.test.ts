import { expect, test } from 'vitest'
import { splitSalerRatesEvenly, validateSalerRates } from './salerShares'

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
