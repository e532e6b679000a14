import { expect, test } from 'vitest'
import { autoWipeZero, chooseWipeZero, wipeZeroOptions, type WipeZeroSettings } from './wipeZero'

type Rule = WipeZeroSettings['wipeZeroRule']
type Accuracy = WipeZeroSettings['wipeZeroAccuracy']
test.each<[Rule, Accuracy, number | string, number | undefined]>([
  ['floor', 'yuan', 123.45, 0.45],
  ['floor', 'jiao', '123.45', 0.05],
  ['ceil', 'jiao', 123.45, -0.05],
  ['ceil', 'yuan', 123.45, -0.55],
  ['round', 'yuan', 123.49, 0.49],
  ['round', 'yuan', 123.5, -0.5],
  ['round', 'jiao', 123.45, -0.05],
  ['floor', 'yuan', 123, 0],
  // More coupons than goods: down is away from zero, half goes away from it.
  ['floor', 'yuan', -2.5, 0.5],
  ['ceil', 'yuan', -2.5, -0.5],
  ['round', 'yuan', -2.5, 0.5],
  [undefined, 'yuan', 123.45, undefined],
  ['floor', undefined, 123.45, undefined]
])('%s to a %s: %d loses %d', (wipeZeroRule, wipeZeroAccuracy, due, wiped) => {
  expect(autoWipeZero(due, { enableWipeZero: 1, wipeZeroRule, wipeZeroAccuracy })).toBe(wiped)
  expect(autoWipeZero(due, { enableWipeZero: 0, wipeZeroRule, wipeZeroAccuracy })).toBeUndefined()
})

test.each([
  [123.45, ['3.45', '0.45', '0.05']],
  [125.5, ['5.50', '0.50']],
  [120, []],
  [-3.45, []]
])('small change of %d: %j', (due, options) => {
  expect(wipeZeroOptions(due)).toEqual(options)
})

test('a second tap takes the wiped amount back', () => {
  expect(chooseWipeZero('', '0.45')).toBe('0.45')
  expect(chooseWipeZero(0.45, '0.45')).toBe('')
})
