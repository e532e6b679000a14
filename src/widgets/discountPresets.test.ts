import { expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { limitPriceDecimal } from '@/core/base/money'
import { appStore } from '@/core/store'
import { addPreset, DEFAULT_DISCOUNT_LIST, discountPresets, discountRefusal, removePreset } from './discountPresets'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

test.each([
  ['abc12.345x', '12.34'],
  ['-5', '5'],
  ['1.2.3', '1.2'],
  ['80.', '80.'],
  ['.', '0.'],
  ['.905', '.90'],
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

test('presets that another till has added or removed since stay so', async () => {
  const entry = (values: number[]) => ({
    configKey: 'retailApp.discountList',
    configValue: JSON.stringify(values.map((value) => ({ text: `${value}%`, value })))
  })
  let stored = entry([95, 83])
  vi.mocked(httpRequest).mockImplementation(async ({ url, data }) => {
    if (url!.includes('saveOrUpdate')) stored = data as typeof stored
    return { statusCode: 1, object: url!.includes('getUserConfigs') ? [stored] : stored } as never
  })
  appStore.commit('user/SET_USER_CONFIGS', [entry([95, 90])])
  const shown = () => discountPresets().map(({ value }) => value)
  await addPreset('77')
  expect(shown()).toEqual([95, 83, 77])
  stored = entry([95, 83, 77, 60])
  await removePreset({ text: '95%', value: 95 })
  expect(shown()).toEqual([83, 77, 60])
})
