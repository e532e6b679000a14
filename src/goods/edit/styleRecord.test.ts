import { beforeEach, expect, test } from 'vitest'
import { appStore } from '@/core/store'
import { savePayload } from './savePayload'
import { styleFault } from './styleFault'
import { newStyle, savedStyle, skusOf, type StyleRecord } from './styleRecord'

const COLORS = [
  { id: 1, name: '红', code: '01', status: 1, isDefault: 1 },
  { id: 2, name: '蓝', code: '02', status: 1 }
]
beforeEach(() => {
  appStore.commit('color/getColors', COLORS)
  appStore.commit('color/getstopUseColor', [{ id: 3, name: '绿', status: 0 }])
  appStore.commit('size/getsizeArr', [{ id: 9, name: 'M', status: 1, isDefault: 1 }])
})

const style = (goodsVO: Partial<StyleRecord['goodsVO']> = {}, more: Partial<StyleRecord> = {}): StyleRecord => {
  const fresh = newStyle()
  return { ...fresh, ...more, goodsVO: { ...fresh.goodsVO, name: '围巾', goodsSn: 'W1', ...goodsVO } }
}

test.each<[Partial<StyleRecord['goodsVO']>, string | undefined]>([
  [{}, undefined],
  [{ name: '围'.repeat(31) }, '名称不能超过30个字符 '],
  [{ name: '围巾🧣' }, '名称不能包含特殊字符 '],
  [{ goodsSn: '' }, '商品货号不能为空 '],
  [{ goodsSn: '9999999999999' }, '此货号已无码商品使用'],
  [{ factoryPrice: '1000000' }, undefined],
  [{ factoryPrice: '1000000.01' }, '采购价不能超过100万'],
  [{ retailPriceArea: -0.01 }, '零售价不能为负数'],
  [{ warnNumberTop: 10, warnNumberLow: 10 }, undefined],
  [{ warnNumberTop: 5, warnNumberLow: 10 }, '库存下限必须小于库存上限'],
  [{ warnNumberTop: 100_001, warnNumberLow: 1 }, '库存上限或下限不能大于十万'],
  [{ warnNumberTop: '', warnNumberLow: 3 }, undefined]
])('%o: %s', (goodsVO, fault) => {
  expect(styleFault(style(goodsVO), '零售价', true)).toBe(fault)
})

const sent = (...given: Parameters<typeof savePayload>) =>
  Object.fromEntries(Object.entries(savePayload(...given)).map(([key, text]) => [key, JSON.parse(text) as unknown]))

test('new goods take along only stock and codes that were typed, a counted 0 too', () => {
  const made = style({}, { colorData: COLORS, submitGoodsStoredMap: { 5: { 1: { 9: 0 }, 2: { 9: '' } }, 6: {} } })
  made.goodsSkuList = skusOf(made)
  made.goodsSkuList[0]!.skuSn = '  '
  const payload = sent(made, { hasDetails: true, storehouseIds: [5, 6] })
  expect(payload.goodsStoredList).toEqual([{ storehouseId: 5, colorId: 1, sizeId: 9, number: 0 }])
  expect(payload.skuModelList).toEqual([expect.objectContaining({ colorId: 1, skuSn: null })])
  expect(payload.goodModel).toMatchObject({
    colorIds: '1,2',
    sizeIds: '9',
    categoryId: -1,
    showOrder: 100,
    blandId: ''
  })
})

test('saved goods go back as they came, also with what the lists of this device no longer know', () => {
  const goodsVO = {
    id: 7,
    name: '围巾',
    goodsSn: 'W1',
    colorIds: '1,3',
    sizeIds: '9',
    categoryId: 44,
    unit: '打',
    blandId: 8
  }
  const loaded = savedStyle({
    selectObj: { goodsId: 7 },
    form: { goodsVO },
    colorCanHideMap: { 2: false },
    originalColorIds: [1, 3, 2]
  })
  expect(styleFault(loaded, '零售价', false)).toBeUndefined()
  const { goodModel } = sent(loaded, { hasDetails: true, goodsId: 7, storehouseIds: [] })
  expect(goodModel).toMatchObject({ ...goodsVO, warnNumberTop: '' })

  const unknown = savedStyle({ form: { goodsVO: { ...goodsVO, colorIds: '1,77' } } })
  expect(styleFault(unknown, '零售价', false)).toMatch('刷新')
  unknown.colorData[1]!.name = '雾蓝'
  expect(styleFault(unknown, '零售价', false)).toMatch('雾蓝')
})
