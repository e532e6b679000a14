import { describe, expect, test } from 'vitest'
import { toCustomPriceColumns } from '@/core/trade/priceTypes'
import { priceColumns } from './priceColumns'
import { priceText } from './priceTexts'

describe('the cell of a price', () => {
  const row = {
    goodsSn: 'T1',
    name: '短袖',
    colorId: 1,
    sizeId: 2,
    retailPriceArea: 12.5,
    retailPriceFactory: '',
    tradePrice: 'abc',
    clientItemPrice: 0,
    customPriceList: [
      { clientItemId: 7, price: 60 },
      { id: 8, price: '3.456' },
      { clientItemId: 9, price: '未设置' }
    ],
    skuCustomPriceList: [
      { clientItemId: 7, colorId: 1, sizeId: 3, price: 70 },
      { clientItemId: 7, colorId: 1, sizeId: 2, price: 66 }
    ]
  }
  test.each([
    ['retailPriceArea', '12.50'],
    ['retailPriceFactory', '0.00'],
    ['factoryPrice', '0.00'],
    ['tradePrice', '-'],
    ['storePrice', '未设置'],
    ['clientItemPrice', '0.00'],
    ['7', '66.00'],
    ['8', '3.46'],
    ['9', '-'],
    ['10', '-']
  ])('%s: %s', (prop, text) => expect(priceText(row, prop, { isSku: true, clientCategory: 4 })).toBe(text))

  test('of a style, and without a category of customers', () => {
    expect(priceText(row, '7', { isSku: false, clientCategory: '' })).toBe('60.00')
    expect(priceText(row, 'clientItemPrice', { isSku: false, clientCategory: '' })).toBe('-')
  })
})

test('columns follow the rights, and take the room of those that are missing', () => {
  const widths = (storePriceView: boolean, clientItemPriceView: boolean, isSku = false) =>
    priceColumns({
      isSku,
      retailPriceText: '零售价',
      customPriceColumns: toCustomPriceColumns([{ id: 7, name: 'A' }]),
      hasClientItemPrice: true,
      storePriceView,
      clientItemPriceView
    })
      .map(({ label, span }) => `${label}${span}`)
      .join(' ')
  expect(widths(true, true)).toBe('商品5 零售价3 A2 厂家建议零售价3 门店销售价3 客户分类价3 批发价2 采购价2 当前库存3')
  expect(widths(true, false)).toBe('商品6 零售价3 A3 厂家建议零售价3 门店销售价3 批发价3 采购价3 当前库存3')
  expect(widths(false, false)).toBe('商品6 零售价3 A3 厂家建议零售价3 客户分类价3 批发价3 采购价3 当前库存3')
  expect(widths(true, false, true)).toBe(
    '商品5 颜色/尺码3 零售价3 A2 厂家建议零售价3 门店销售价3 批发价2 采购价3 当前库存2'
  )
})
