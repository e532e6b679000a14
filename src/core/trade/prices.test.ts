import { describe, expect, test } from 'vitest'
import { cartLine } from '@/test/carts'
import { autoPriceSelect, getClientDiscount, getSkuPrice, type PriceSources, updateDiscount } from './prices'
import { evaluateGroup } from './promotionGroup'
import type { SalesPromotionDTO } from './types'

const member = { id: 9, discount: 90 }
const shoe = { goodsSn: 'S1', colorId: 3, sizeId: 42, retailPriceArea: 100 }
const goodsRow = { goodsSn: 'S1', clientId: 9, clientItemPrice: 80, storePrice: 85 }
const skuRow = { ...goodsRow, colorId: 3, sizeId: 42, enableSkuPrice: 1, skuClientItemPrice: 70, storePrice: 75 }
const sources: PriceSources = {
  goodsPriceList: [goodsRow],
  goodsSkuPriceList: [],
  isClientItemPriceEnabled: true,
  isClientApplyPriceEnabled: false,
  member,
  memberPointDiscountOn: false,
  skuPrice: true,
  storehouse: { val: 1 }
}
const sales: SalesPromotionDTO = { id: 1, promotionType: 400, salesPromotionConditionValue: 'reduce' }
const special: SalesPromotionDTO = { id: 1, promotionType: 900, activityPrice: 8 }
const noShop = { storehouse: {} }

describe('what a piece costs', () => {
  test.each<[string, Partial<PriceSources>, object, string, number | string, string]>([
    ['the shop comes before the member', {}, {}, '85.00', 90, '76.50'],
    ['without a warehouse the member price', noShop, {}, '80.00', 90, '72.00'],
    ['a store price of "-" is none', { goodsPriceList: [{ ...goodsRow, storePrice: '-' }] }, {}, '80.00', 90, '72.00'],
    ['without a member the retail price', { ...noShop, member: {} }, {}, '100.00', 100, '100.00'],
    ['of goods without rows the retail price', { goodsPriceList: [] }, {}, '100.00', 90, '90.00'],
    [
      'a member price of 0 is a price',
      { ...noShop, goodsPriceList: [{ ...goodsRow, clientItemPrice: 0 }] },
      {},
      '0.00',
      90,
      '0.00'
    ],
    ['prices of the SKU', { goodsSkuPriceList: [skuRow] }, {}, '75.00', 90, '67.50'],
    [
      'not those of another member',
      { goodsSkuPriceList: [{ ...skuRow, clientId: 8, storePrice: 1 }, skuRow] },
      {},
      '75.00',
      90,
      '67.50'
    ],
    ['its member price', { ...noShop, goodsSkuPriceList: [skuRow] }, {}, '70.00', 90, '63.00'],
    [
      'its retail price',
      { ...noShop, member: {}, goodsSkuPriceList: [{ ...skuRow, skuRetailPrice: 95 }] },
      {},
      '95.00',
      100,
      '95.00'
    ],
    [
      'of one colour and size those of the goods',
      { goodsSkuPriceList: [skuRow] },
      { colorId: 0 },
      '85.00',
      90,
      '76.50'
    ],
    [
      'rows of other SKUs change nothing',
      { ...noShop, goodsSkuPriceList: [{ ...skuRow, goodsSn: 'S2' }] },
      {},
      '80.00',
      90,
      '72.00'
    ],

    [
      'a sales promotion: no member price, no member discount',
      noShop,
      { promotionActivity: sales },
      '100.00',
      100,
      '100.00'
    ],
    [
      'unless it allows both',
      noShop,
      { promotionActivity: { ...sales, clientItemPriceStatus: 1, clientDiscountStatus: 1 } },
      '80.00',
      90,
      '72.00'
    ],
    ['the shop price stays', {}, { promotionActivity: sales }, '85.00', 100, '85.00'],
    [
      'unless only the retail price counts',
      {},
      { promotionActivity: { ...sales, retailPriceStatus: 1 } },
      '100.00',
      100,
      '100.00'
    ],
    ['a special price', noShop, { promotionActivity: special }, '80.00', '10.00', '8.00'],
    [
      'none on what is free',
      noShop,
      { promotionActivity: special, retailPriceArea: 0, goodsSn: 'S3' },
      '0.00',
      100,
      '0.00'
    ]
  ])('%s', (_name, others, sku, price, discount, truePrice) => {
    const found = getSkuPrice({ ...shoe, ...sku, quantity: 2 }, { ...sources, ...others })
    expect(found).toMatchObject({ price, discount, truePrice, trueAmount: (Number(truePrice) * 2).toFixed(2) })
  })
})

test.each<[string, object, boolean, object, number]>([
  ['the paid card wins', { discount: 90, paidMember: { discount: 85, discountStatus: 1 } }, true, {}, 85],
  ['unless it is off', { discount: 90, paidMember: { discount: 85, discountStatus: 0 } }, false, {}, 90],
  ['the level, for goods with points', { discount: 90, clientPointDiscount: 95 }, true, { clientPointState: 1 }, 95],
  [
    'its discount on these goods',
    { clientPointDiscount: 95 },
    true,
    { clientPointState: 1, clientLevelFixedDiscount: 70 },
    70
  ],
  ['nothing on goods without points', { discount: 90, clientPointDiscount: 95 }, true, { clientPointState: 2 }, 100],
  ['nobody, nothing', {}, false, {}, 100],
  ['0 is none, not a gift', { discount: 0 }, false, {}, 100]
])('member discount: %s', (_name, who, byPoints, goods, discount) => {
  expect(getClientDiscount(who, byPoints, goods)).toBe(discount)
})

describe('the rate of a 满折', () => {
  const discount: SalesPromotionDTO = { ...sales, salesPromotionConditionValue: 'discount', clientDiscountStatus: 1 }
  const group = evaluateGroup([cartLine({ price: '50.00', quantity: 2, promotionActivity: discount })])

  test('counts on top of the member discount where both count, and stands once it is set', () => {
    const [{ sku, change }] = updateDiscount(group, 80, member, false) as [ReturnType<typeof updateDiscount>[0]]
    expect(change).toEqual({ discount: '72.00', truePrice: '36.00', trueAmount: '72.00' })
    const set = { ...group, bought: [{ ...group.bought[0]!, sku: { ...sku, ...change } }] }
    expect(updateDiscount(set, 80, member, false)).toEqual([])
  })

  test('is told to the price log as still to come', () => {
    const sku = { ...shoe, promotionActivity: { ...discount, clientItemPriceStatus: 1 } }
    expect(autoPriceSelect(sku, getSkuPrice(sku, { ...sources, ...noShop }))).toMatchObject({
      newSku: { price: '80.00', discount: 100 },
      extra: { reason: 'clientItemPrice', storePrice: '', discountPending: true }
    })
    expect(autoPriceSelect(sku, getSkuPrice(sku, { ...sources, goodsPriceList: [] }))).toBeUndefined()
  })
})
