import { expect, test } from 'vitest'
import { limitPriceDecimal } from '@/core/base/money'
import { DEFAULT_DISCOUNT_LIST, discountRefusal } from './discountPresets'

test.each([
  ['abc12.345x', '12.34'],
  ['-5', '5'],
  ['1.2.3', '1.2'],
  ['80.', '80.'],
  ['x', '']
])('of "%s" the field keeps "%s"', (text, kept) => expect(limitPriceDecimal(text)).toBe(kept))

test.each([
  ['', '请输入折扣'],
  ['-1', '折扣不能小于0'],
  ['8a', '请输入正确的数值'],
  ['80.125', '折扣最多两位小数'],
  ['80.0', '已存在该折扣'],
  ['100', '已存在该折扣'],
  ['120', undefined],
  ['66.5', undefined]
])('a preset of "%s": %s', (text, refusal) => expect(discountRefusal(text, DEFAULT_DISCOUNT_LIST)).toBe(refusal))
