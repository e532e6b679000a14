import { expect, test } from 'vitest'
import { getNextEan13Code, isFactoryCodeExceeded, skuBarcodeByRule } from './barcodes'

test.each([
  ['2000000000008', '2000000000015'],
  ['12345', '0000000012355'],
  ['9999999999994', '10000000000009'],
  ['', ''],
  ['A0000000015', '']
])('%s is followed by %s', (code, next) => {
  expect(getNextEan13Code(code)).toBe(next)
})

test('the company owns the numbers up to its manufacturer code', () => {
  expect(isFactoryCodeExceeded('6901234600001', { factoryCode: '69012345' })).toBe(true)
  expect(isFactoryCodeExceeded('6901234500001', { factoryCode: 69012345 })).toBe(false)
  expect(isFactoryCodeExceeded('6901234600001', { factoryCode: null })).toBe(false)
})

const sku = { colorId: 1, sizeId: 2, colorCode: '01', sizeCode: 'M', skuSn: 'S7' }
test.each([
  [1, sku, 'T101M'],
  [1, { ...sku, colorCode: '' }, ''],
  ['2', sku, 'S7'],
  [undefined, sku, 'drawn']
])('rule %s', (skuBarcodeRuleType, given, code) => {
  expect(skuBarcodeByRule(given, 'T1', { skuBarcodeRuleType }, () => ({ code: 'drawn' }))).toEqual({ code })
})
