import { describe, expect, test } from 'vitest'
import { cartLine } from '@/test/carts'
import { evaluateGroup } from './promotionGroup'
import { getFixedPriceTip, getPromitionTip, getPromotionAmount } from './tips'
import type { CartSku, SalesPromotionDTO } from './types'

const from = (salesPromotionConditionConfig: number, salesPromotionConditionDiscount: number): SalesPromotionDTO => ({
  id: 1,
  promotionType: 400,
  salesPromotionCondition: 1,
  salesPromotionConditionConfig,
  salesPromotionConditionDiscount
})
const tiers = (...rules: [number, number][]): SalesPromotionDTO => ({
  ...from(0, 0),
  mode: 2,
  rulesList: rules.map(([condition, promotion]) => ({ condition, promotion }))
})
const reduce = { salesPromotionConditionValue: 'reduce' } as const
const discount = { salesPromotionConditionValue: 'discount' } as const
const present = { salesPromotionConditionValue: 'present' } as const
const sameGoods = { ...present, samePresentStatus: 1 }
const pieces = { salesPromotionCondition: 0 }

const groupOf = (promotionActivity: SalesPromotionDTO, bought: Partial<CartSku>[], gifts: Partial<CartSku>[] = []) =>
  evaluateGroup([
    ...bought.map((sku, index) => cartLine({ goodsSn: `G${index}`, promotionActivity, ...sku })),
    ...gifts.map((sku) => cartLine({ goodsSn: 'G0', isGift: 1, promotionActivity, promotionId: 1, ...sku }))
  ])
const at = (price: string, quantity = 1) => ({ price, quantity })

describe('tips of sales promotions', () => {
  test.each<[SalesPromotionDTO, Partial<CartSku>[], number, string]>([
    [{ ...from(100, 10), ...reduce }, [at('87.50')], 0, '还差12.5元，可减10元'],
    [{ ...from(20, 50), ...reduce }, [at('30.00')], 0, '已满20元，已减30.00元'],
    [{ ...from(100, 12.5), ...reduce, repeatStatus: 1 }, [at('250.00')], 0, '已满100元，已减25元'],
    [{ ...from(100, 8), ...discount }, [at('87.50')], 0, '还差12.5元，可打8折'],
    [{ ...from(2, 8.5), ...discount, ...pieces, repeatStatus: 1 }, [at('1.00', 4)], 0, '已满2件，已打8.5折'],
    [{ ...from(2, 1), ...present, ...pieces, repeatStatus: 1 }, [at('1.00', 5)], 0, '已满2件，可送2件'],
    [{ ...from(2, 1), ...present, ...pieces }, [at('1.00', 5)], 0, '已满2件，可送1件'],
    [{ ...from(2, 1), ...present, ...pieces }, [at('1.00', 5)], 1, '已满2件，已送1件'],
    [{ ...from(2, 1), ...present, ...pieces }, [at('1.00')], 0, '还差1件，可送1件'],

    [{ ...tiers([100, 10], [200, 30]), ...reduce }, [at('87.50')], 0, '还差12.50元，可减10元'],
    [
      { ...tiers([100, 10], [200, 30]), ...reduce },
      [at('150.50')],
      0,
      '已满100元，已减10元，还差49.50元参与：满200元减30元'
    ],
    [{ ...tiers([100, 10], [200, 30]), ...reduce }, [at('250.00')], 0, '已满200元，已减30元'],
    [
      { ...tiers([2, 9], [5, 8]), ...discount, ...pieces },
      [at('1.00', 3)],
      0,
      '已满2件，已打9折，还差2件参与：满5件打8折'
    ],
    [
      { ...tiers([2, 1], [5, 3]), ...present, ...pieces },
      [at('1.00', 3)],
      1,
      '已满2件，已送1件，还差2件参与：满5件送3件'
    ],

    // Gifts of the same goods: each SKU stands for itself, the largest leads.
    [{ ...from(100, 1), ...sameGoods }, [at('87.50'), at('60.00')], 0, '还差12.50元, 可送1件'],
    [{ ...from(2, 1), ...sameGoods, ...pieces }, [at('1.00'), at('1.00')], 0, '还差1件, 可送1件'],
    [
      { ...from(100, 1), ...sameGoods, repeatStatus: 1 },
      [at('250.00'), at('99.00'), at('100.00')],
      0,
      '已满100元，可送3件'
    ],
    [{ ...tiers([2, 1], [4, 3]), ...sameGoods, ...pieces }, [at('1.00')], 0, '还差1件，可送1件'],
    [
      { ...tiers([100, 1], [300, 2]), ...sameGoods },
      [at('100.00'), at('250.50')],
      1,
      '已满100元，已送1件，还差49.50元，参与：满300元送2件'
    ]
  ])('%o', (promotion, bought, gifts, text) => {
    const given = Array.from({ length: gifts }, () => ({}))
    expect(getPromitionTip(groupOf(promotion, bought, given)).text).toBe(text)
  })
})

test('the money off that is shown is no more than the goods', () => {
  expect(getPromotionAmount(groupOf({ ...from(20, 50), ...reduce }, [at('30.00')]))).toBe('30.00')
})

describe('what the cart has to follow', () => {
  const rate = { ...tiers([2, 8.8]), ...discount, ...pieces }

  test('the rate that is reached, or none again', () => {
    expect(getPromitionTip(groupOf(rate, [at('1.00', 2)])).discount).toBe(88)
    expect(getPromitionTip(groupOf(rate, [{}])).discount).toBe(100)
    expect(getPromitionTip(groupOf(rate, [{}]), { isDirectSale: true }).discount).toBeUndefined()
  })

  const plain = { ...from(2, 1), ...present, ...pieces }
  const same = { ...plain, samePresentStatus: 1 }
  const kept = { goodsSn: 'G0', colorId: 1, sizeId: 1, count: 1 }
  test.each<[string, SalesPromotionDTO, number, Partial<CartSku>[], object[] | undefined]>([
    ['as many as earned', plain, 2, [{ goodsSn: 'other' }], undefined],
    ['too many: all go', plain, 2, [{ quantity: 2 }], []],
    ['no longer earned', plain, 1, [{}], []],
    ['same goods, as earned', same, 2, [{}], undefined],
    ['same goods, too many of one', same, 2, [{ quantity: 2 }], [kept]],
    ['same goods, another size', same, 2, [{ sizeId: 2 }], [kept]],
    ['same goods, no longer earned', same, 1, [{}], []]
  ])('gifts: %s', (_name, promotion, quantity, gifts, keptGifts) => {
    const group = groupOf(promotion, [{ quantity }], gifts)
    expect(getPromitionTip(group).keptGifts).toEqual(keptGifts)
  })
})

test.each<[SalesPromotionDTO['promotionResult'], number, string]>([
  ['fixed', 2, '每3件100，还差1件参与'],
  ['fixed', 7, '每3件100，已有6件参与'],
  ['ladderFixed', 1, '还差1件可参与：2件100'],
  ['ladderFixed', 2, '已参与2件100，还差1件参与3件140'],
  ['ladderFixed', 4, '已参与3件140，还差1件参与5件200'],
  ['ladderFixed', 5, '已参与5件200'],
  ['ladderFixed', 6, '已参与5件200']
])('tip of a fixed price: %s, %i pieces', (promotionResult, quantity, tip) => {
  const bundles = [
    { piece: 2, amount: 100 },
    { piece: 3, amount: 140 },
    { piece: 5, amount: 200 }
  ]
  const rulesList = promotionResult === 'fixed' ? [{ piece: 3, amount: 100 }] : bundles
  expect(getFixedPriceTip(groupOf({ id: 1, promotionType: 700, promotionResult, rulesList }, [{ quantity }]))).toBe(tip)
})
