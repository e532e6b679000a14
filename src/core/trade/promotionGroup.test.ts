import { describe, expect, test } from 'vitest'
import { cartLine, frozen, PROMOTIONS, randomCart, randomNumbers } from '@/test/carts'
import { cartTotals, evaluateGroup, groupCart, promotionAmount, skusLeftOut } from './promotionGroup'
import { getFixedPriceTip, getPromitionTip } from './tips'
import type { CartLine, CartSku, SalesPromotionDTO } from './types'

const reduce: SalesPromotionDTO = {
  id: 1,
  promotionType: 400,
  salesPromotionConditionValue: 'reduce',
  salesPromotionCondition: 1,
  salesPromotionConditionConfig: 100,
  salesPromotionConditionDiscount: 20
}
const ladder = {
  ...reduce,
  mode: 2,
  rulesList: [100, 200].map((condition) => ({ condition, promotion: condition / 10 }))
}
const fixed: SalesPromotionDTO = {
  id: 7,
  promotionType: 700,
  promotionResult: 'fixed',
  rulesList: [{ piece: 3, amount: 100 }]
}
const ladderFixed: SalesPromotionDTO = {
  ...fixed,
  promotionResult: 'ladderFixed',
  rulesList: [
    { piece: 2, amount: 80 },
    { piece: 4, amount: 150 }
  ]
}
const joining = (promotionActivity: SalesPromotionDTO, ...skus: Partial<CartSku>[]) =>
  skus.map((sku) => cartLine({ promotionActivity, ...sku }))
const gift = (promotion: SalesPromotionDTO, sku: Partial<CartSku> = {}) =>
  cartLine({ isGift: 1, promotionActivity: promotion, promotionId: promotion.id, ...sku })
const totalsOf = (cart: CartLine[]) => cartTotals(groupCart(cart).map(evaluateGroup))
const evaluate = (...lines: CartLine[]) => evaluateGroup(lines)

describe('the cart by promotion', () => {
  test('joined promotions first, then what could join one, then the rest; gifts stand with their sales promotion', () => {
    const special = { id: 1, promotionType: 900, activityPrice: 80 }
    const both = cartLine({ goodsSn: 'A', promotionActivity: special })
    const skuList = [...both.skuList, ...joining(reduce, { goodsSn: 'A', sizeId: 2 })[0]!.skuList]
    const cart = [
      cartLine({ goodsSn: 'plain' }),
      { ...both, skuList },
      gift(reduce, { goodsSn: 'gift', promotionId: '1' }),
      gift(fixed, { goodsSn: 'lost' }),
      ...joining(fixed, { goodsSn: 'B' }),
      cartLine({ goodsSn: 'out', lstSalesPromotionDTO: [reduce], promotionOptOut: true })
    ]
    const shown = groupCart(cart).map((group) =>
      group.map((line) => `${line.goodsSn}/${line.skuList.map(({ sizeId }) => sizeId).join()}`)
    )
    expect(shown).toEqual([['A/1'], ['A/2', 'gift/1'], ['B/1'], ['out/1'], ['plain/1']])
  })

  test('an empty cart comes to nothing', () => {
    expect(groupCart([])).toEqual([])
    expect(totalsOf([])).toMatchObject({ totalAmount: '0.00', totalTrueAmount: '0.00' })
  })

  test('points count on what joins no promotion, where the goods allow it', () => {
    const points = { clientPointState: 1 }
    const cart = [
      cartLine({ discount: 90 }, points),
      cartLine({ lstSalesPromotionDTO: [reduce], promotionOptOut: true }, points),
      cartLine({ promotionActivity: reduce }, points),
      cartLine({}, { clientPointState: 2 })
    ]
    // 400 before discount; 90 + 100 + 100 + 100 after it, less 20.
    expect(totalsOf(cart)).toMatchObject({
      totalAmount: '400.00',
      totalTrueAmount: '370.00',
      clientPointTotalTrueAmount: '190.00'
    })
    // Where the company allows it, also on the 100 - 20 of the sales promotion.
    const allowed = cartTotals(groupCart(cart).map(evaluateGroup), true)
    expect(allowed.clientPointTotalTrueAmount).toBe('270.00')
  })
})

describe('money off', () => {
  test.each<[string, SalesPromotionDTO, Partial<CartSku>[], string, string]>([
    // The threshold looks at the price before the member's discount; what is off is off the price after it.
    ['a member discount under it', reduce, [{ price: '110.00', discount: 90 }], '79.00', '20'],
    ['below it', reduce, [{ price: '99.99' }], '99.99', '0'],
    ['once without repeating', reduce, [{ price: '350.00' }], '330.00', '20'],
    ['for every whole 100', { ...reduce, repeatStatus: 1 }, [{ price: '350.00' }], '290.00', '60'],
    [
      'ten times 0.1',
      { ...reduce, repeatStatus: 1, salesPromotionConditionConfig: 0.1 },
      [{ price: '300.00' }],
      '0.00',
      '300'
    ],
    ['the tier reached', ladder, [{ price: '125.00', quantity: 2 }], '230.00', '20'],
    ['tiers never repeat', { ...ladder, repeatStatus: 1 }, [{ price: '500.00' }], '480.00', '20'],
    [
      'by pieces',
      { ...reduce, salesPromotionCondition: 0, salesPromotionConditionConfig: 2 },
      [{}, {}],
      '180.00',
      '20'
    ],
    [
      'more than the goods',
      { ...reduce, salesPromotionConditionConfig: 10 },
      [{ price: '15.00', discount: 80 }],
      '0.00',
      '12'
    ],
    [
      'a threshold of 0 is always reached, and once',
      { ...reduce, salesPromotionConditionConfig: 0, repeatStatus: 1 },
      [{}],
      '80.00',
      '20'
    ],
    ['no threshold at all', { ...reduce, salesPromotionConditionConfig: undefined }, [{}], '100.00', '0']
  ])('%s', (_name, promotion, skus, totalTrueAmount, off) => {
    const totals = totalsOf(joining(promotion, ...skus))
    expect([totals.totalTrueAmount, `${totals.promotionAmount}`]).toEqual([totalTrueAmount, off])
  })

  test('a request may take off more than the totals do: up to the price before discount', () => {
    const group = evaluate(
      ...joining({ ...reduce, salesPromotionConditionConfig: 10 }, { price: '15.00', discount: 80 })
    )
    expect(promotionAmount(group, group.trueAmount).toFixed(2)).toBe('12.00')
    expect(promotionAmount(group, group.amount).toFixed(2)).toBe('15.00')
  })

  test('gifts count neither for the threshold nor in totals', () => {
    const cart = [...joining(reduce, { price: '60.00' }), gift(reduce, { price: '60.00' })]
    expect(totalsOf(cart)).toMatchObject({ totalAmount: '60.00', totalTrueAmount: '60.00' })
  })
})

describe('bundles at a fixed price', () => {
  const at50 = (...quantities: number[]) => quantities.map((quantity) => ({ price: '50.00', quantity }))

  test.each<[string, SalesPromotionDTO, Partial<CartSku>[], string, boolean, number]>([
    // 2 + 5 + 1 pieces: the last of the second SKU and the third SKU wait for a third bundle. 6 × 50 − 2 × 100.
    ['two bundles and two pieces too many', fixed, at50(2, 5, 1), '100', true, 1],
    ['no bundle yet', fixed, at50(2), '0', false, 1],
    ['the cheaper bundle below the next size', ladderFixed, at50(1, 1, 1), '20', true, 1],
    ['one bundle of the largest size', ladderFixed, at50(5), '50', true, 0],
    // Scanning order decides which pieces are in: 30 + 30 + 40, not the one at 90.
    ['dearer than its pieces', fixed, ['30.00', '30.00', '30.00', '90.00'].map((price) => ({ price })), '-10', true, 1]
  ])('%s', (_name, promotion, skus, off, isMet, leftOut) => {
    const group = evaluate(...joining(promotion, ...skus))
    expect(`${promotionAmount(group, group.trueAmount)}`).toBe(off)
    expect(group.isMet).toBe(isMet)
    expect(skusLeftOut(group)).toHaveLength(leftOut)
  })
})

describe('who gets nothing out of a promotion', () => {
  test.each<[string, SalesPromotionDTO, number]>([
    ['a missed sales promotion', { ...reduce, salesPromotionConditionConfig: 500 }, 2],
    ['a reached one', reduce, 0],
    ['a special price has no condition', { id: 3, promotionType: 900, activityPrice: 1 }, 0]
  ])('%s', (_name, promotion, count) => {
    expect(skusLeftOut(evaluate(...joining(promotion, {}, {}), gift(promotion)))).toHaveLength(count)
  })
})

describe('whatever lies in the cart', () => {
  const carts = Array.from({ length: 2000 }, (_, seed) => randomCart(seed))

  test('no total is below 0, every piece is counted once, and nothing given is changed', () => {
    for (const cart of carts) {
      const groups = groupCart(frozen(cart)).map(evaluateGroup)
      groups.forEach((group) => [getPromitionTip(group), getFixedPriceTip(group)])
      const totals = cartTotals(groups)
      const bought = cart.flatMap(({ skuList }) => skuList).filter((sku) => !sku.isGift)
      const cents = bought.reduce((sum, { price, quantity }) => sum + Math.round(Number(price) * 100) * quantity, 0)
      expect(Number(totals.totalAmount) * 100).toBeCloseTo(cents, 4)
      expect(Number(totals.totalTrueAmount)).toBeGreaterThanOrEqual(0)
      expect(Number(totals.clientPointTotalTrueAmount)).toBeGreaterThanOrEqual(0)
    }
  })

  test('the order of scanning changes no total, except in bundles', () => {
    const withoutBundles = PROMOTIONS.filter(({ promotionType }) => promotionType !== 700)
    for (let seed = 0; seed < 2000; seed++) {
      const cart = randomCart(seed, 12, withoutBundles)
      const random = randomNumbers(seed)
      const shuffled = cart.map((line) => ({ line, at: random() })).sort((a, b) => a.at - b.at)
      expect(totalsOf(shuffled.map(({ line }) => line))).toEqual(totalsOf(cart))
    }
  })
})
