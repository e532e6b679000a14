import { expect, test } from 'vitest'
import { type Amount, cents, listPrice, money, moneyText, sum } from './money'

test.each<[Amount, string]>([
  [1.005, '1.01'],
  ['1.004', '1.00'],
  [-1.005, '-1.01'],
  [-0.004, '0.00'],
  [-0, '0.00'],
  [' 12.3 ', '12.30'],
  ['1e21', '1000000000000000000000.00'],
  [null, '0.00'],
  ['', '0.00'],
  ['abc', '0.00'],
  [NaN, '0.00'],
  [Infinity, '0.00']
])('%s is shown as %s', (value, text) => expect(moneyText(value)).toBe(text))

test('sums are exact, and what is no number spoils none', () => {
  expect(sum([0.1, '0.2', undefined, 'x', money(0.3)]).toString()).toBe('0.6')
  expect(Object.is(cents(-0.001).toNumber(), 0)).toBe(true)
})

test('prices in lists have two decimals, ranges too', () => {
  expect([79, '79.5', '79-89', '***', undefined].map(listPrice)).toEqual(['79.00', '79.50', '79.00-89.00', '***', ''])
})
