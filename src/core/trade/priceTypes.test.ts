import { expect, test } from 'vitest'
import { findGoodsPriceRow, findSkuPriceRow } from './priceRows'
import {
  buildPriceTypeOptions,
  fillCustomPriceMap,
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
  expect(([1, '', null, 0, 2] as const).map((status) => isPriceTypeEnabled({ ...vip, status }))).toEqual([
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

const goods = { goodsSn: 'A', clientItemPrice: 90, '7': 80 }
const ownSku = { goodsSn: 'A', enableSkuPrice: 1, skuClientItemPrice: 70, '7-customPrice': 60 }
const member = { id: 5, priceTypeId: 7 }
const BOTH = { isClientItemPriceEnabled: true, isClientApplyPriceEnabled: true }
const TYPE = { ...BOTH, isClientItemPriceEnabled: false }
const NEITHER = { ...TYPE, isClientApplyPriceEnabled: false }

test.each<[string, ...Parameters<typeof resolveClientPrice>, number | null]>([
  ['no member', BOTH, null, { goodsRow: goods }, null],
  ['no member prices in this company', NEITHER, member, { goodsRow: goods }, null],
  ["the category's price wins over the price type's", BOTH, member, { goodsRow: goods }, 90],
  ["the price type's", TYPE, member, { goodsRow: goods }, 80],
  ['a member without a price type', TYPE, { id: 5, priceTypeId: '' }, { goodsRow: goods }, null],
  ["the SKU's own", BOTH, member, { goodsRow: goods, skuRow: ownSku }, 70],
  ["the SKU's own under the price type", TYPE, member, { goodsRow: goods, skuRow: ownSku }, 60],
  ['the SKU has none of its own', BOTH, member, { goodsRow: goods, skuRow: { ...ownSku, enableSkuPrice: 0 } }, 90],
  ["the SKU's isn't set", BOTH, member, { goodsRow: goods, skuRow: { ...ownSku, skuClientItemPrice: '-' } }, 90],
  ['goods without a price', BOTH, member, {}, null]
])('what a member pays: %s', (_, settings, client, rows, price) => {
  expect(resolveClientPrice(settings, client, rows)).toBe(price)
})
