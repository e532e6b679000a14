import { expect, test } from 'vitest'
import { discountFault, quantityFault, typedPrice } from './purchaseLines'

const line = { price: '199.99', discount: 85, truePrice: '169.99' }

test.each([
  ['price', '100', { price: '100.00', discount: 85, truePrice: '85.00' }],
  ['price', '', { price: '0.00', discount: 85, truePrice: '0.00' }],
  ['discount', '90', { price: '199.99', discount: '90.00', truePrice: '179.99' }],
  ['discount', '', { price: '199.99', discount: 100, truePrice: '199.99' }],
  ['discount', '0', { price: '199.99', discount: '0.00', truePrice: '0.00' }],
  ['truePrice', '150', { price: '199.99', discount: '75.00', truePrice: '150.00' }],
  ['truePrice', '', { price: '199.99', discount: '0.00', truePrice: '0.00' }]
] as const)('%s becomes "%s"', (field, text, expected) => {
  expect(typedPrice(line, field, text)).toMatchObject(expected)
})

test('goods for free stay free, whatever is typed after the discount', () => {
  const free = { price: '0.00', discount: 85, truePrice: '0.00' }
  expect(typedPrice(free, 'truePrice', '5')).toEqual({ price: '0.00', discount: 100, truePrice: '0.00' })
})

test('a batch that isn’t taken says why', () => {
  expect(['', '-1', '8a', '80.123', '80.12', '0', '120'].map(discountFault)).toEqual([
    '请输入折扣',
    '折扣不能小于0',
    '请输入正确的数值',
    '折扣最多两位小数',
    '',
    '',
    ''
  ])
  expect(['', '0', '-3', '1.5', '1000000000', '12'].map((text) => quantityFault(text, '采购'))).toEqual([
    '请输入采购数量',
    '请输入大于0的数字',
    '请输入大于0的数字',
    '请输入整数',
    '数量不能大于999999999',
    ''
  ])
})
