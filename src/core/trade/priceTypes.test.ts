import { expect, test } from 'vitest'
import {
  buildPriceTypeOptions,
  fillCustomPriceMap,
  findGoodsPriceRow,
  findSkuPriceRow,
  getGoodsCustomPrice,
  getSkuCustomPrice,
  isPriceTypeEnabled,
  normalizePriceTypeList,
  resolveClientPrice,
  toCustomPriceColumns
} from './priceTypes'

const vip = { id: 7, name: 'VIP', type: 0, status: 1 }

test('price types come as a list, or in rows or list; a refusal and entries without an id give none', () => {
  const lists = [[vip, { id: '', name: 'x' }], { rows: [vip] }, { list: [vip] }, {}, null]
  expect(lists.map((object) => normalizePriceTypeList({ statusCode: 1, object }).length)).toEqual([1, 1, 1, 0, 0])
  expect(normalizePriceTypeList({ statusCode: 0, object: [vip] })).toEqual([])
  expect([1, '1', '', null, 0, 2].map((status) => isPriceTypeEnabled({ ...vip, status }))).toEqual([
    true,
    true,
    true,
    true,
    false,
    false
  ])
  expect(toCustomPriceColumns([vip, { id: 8, name: '' }])).toMatchObject([{ label: 'VIP', prop: '7' }])
})

/** Price 0 is a price; "-" and "未设置" are none. */
const goodsRow = {
  goodsSn: 'A',
  '7': '-',
  customPriceList: [
    { clientItemId: '7', price: '未设置' },
    { clientItemId: 7, price: 0 }
  ]
}
const skuRow = {
  goodsSn: 'A',
  colorId: 1,
  sizeId: 2,
  '7': 50,
  '7-customPrice': 40,
  skuCustomPriceList: [
    { clientItemId: 8, colorId: 9, price: 1 },
    { clientItemId: 8, colorId: '1', price: 30 }
  ]
}

test('shown prices prefer the field of the type, chosen ones the lists and the SKU', () => {
  expect([getGoodsCustomPrice(goodsRow, 7), getGoodsCustomPrice(goodsRow, 8), getGoodsCustomPrice(null, 7)]).toEqual([
    0,
    '',
    ''
  ])
  expect([getSkuCustomPrice(skuRow, 7), getSkuCustomPrice(skuRow, 8)]).toEqual([50, 30])

  const priceTypeList = [vip, { ...vip, id: 9 }, { ...vip, id: 8, type: 1 }, { ...vip, id: 10, status: 2 }]
  const wanted = { priceTypeList, goodsPriceObject: goodsRow, clientPriceTypeId: '7' }
  expect(buildPriceTypeOptions(wanted)).toMatchObject([
    { id: 7, price: 0, hasPrice: true, isApplyPrice: true },
    { id: 9, hasPrice: false, isApplyPrice: false }
  ])
  expect(buildPriceTypeOptions({ ...wanted, skuPriceObject: skuRow })[0]!.price).toBe(40)

  const shown = {}
  fillCustomPriceMap(shown, [
    { clientItemId: '', id: 7, price: 5 },
    { clientItemId: 8, price: '-' }
  ])
  expect(shown).toEqual({ '7': 5 })
})

test('the row of the goods, and of the SKU or what comes nearest', () => {
  const plain = { goodsSn: 'A' }
  expect(findGoodsPriceRow([plain, goodsRow], 'A')).toBe(goodsRow)
  expect(findGoodsPriceRow([plain], 'B')).toBeNull()

  const rows = [
    { goodsSn: 'A', colorId: 1, sizeId: 1 },
    { goodsSn: 'A', colorId: 1, sizeId: 2 },
    { goodsSn: 'B', colorId: 5, sizeId: 5 }
  ]
  expect([
    findSkuPriceRow(rows, 'A', '1', '2'),
    findSkuPriceRow(rows, 'A', 1, 9),
    findSkuPriceRow(rows, 'A', 2, 1),
    findSkuPriceRow(rows, 'B', 1, 1),
    findSkuPriceRow(rows, undefined, 1, 1)
  ]).toEqual([rows[1], rows[0], null, rows[2], null])
})

const on = (...keys: string[]) => keys.map((configKey) => ({ configKey, configValue: '1' }))
const BOTH = on('clientItemPriceStatus', 'clientApplyPriceStatus')
const TYPE = on('clientApplyPriceStatus')
const goodsPriceList = [{ goodsSn: 'A', clientItemPrice: 90, '7': 80 }]
const ownSku = {
  goodsSn: 'A',
  colorId: 1,
  sizeId: 2,
  clientId: 5,
  enableSkuPrice: 1,
  skuClientItemPrice: 70,
  '7-customPrice': 60
}
const sku = { colorId: '1', sizeId: '2', skuPriceEnabled: true }

test.each<[string, Partial<Parameters<typeof resolveClientPrice>[0]>, number | null]>([
  ['no member', { client: null }, null],
  ['no member prices in this company', { companyConfigList: [] }, null],
  ["the category's price wins over the price type's", {}, 90],
  ["the price type's", { companyConfigList: TYPE }, 80],
  ['a member without a price type', { companyConfigList: TYPE, client: { id: 5, priceTypeId: '' } }, null],
  ["the SKU's own", sku, 70],
  ["the SKU's own under the price type", { ...sku, companyConfigList: TYPE }, 60],
  ['SKU prices are off in the company', { ...sku, skuPriceEnabled: false }, 90],
  ['the SKU has none of its own', { ...sku, goodsSkuPriceList: [{ ...ownSku, enableSkuPrice: 0 }] }, 90],
  ["the SKU's isn't set", { ...sku, goodsSkuPriceList: [{ ...ownSku, skuClientItemPrice: '-' }] }, 90],
  [
    'this member has a row',
    { ...sku, clientId: '5', goodsSkuPriceList: [{ ...ownSku, clientId: 4, skuClientItemPrice: 1 }, ownSku] },
    70
  ],
  ['goods without colours', { ...sku, colorId: 0 }, 90],
  ['goods without a price', { goodsSn: 'B' }, null]
])('what a member pays: %s', (_, wanted, price) => {
  const usual = {
    companyConfigList: BOTH,
    client: { id: 5, priceTypeId: 7 },
    goodsPriceList,
    goodsSkuPriceList: [ownSku],
    goodsSn: 'A'
  }
  expect(resolveClientPrice({ ...usual, ...wanted })).toBe(price)
})
