import { describe, expect, test } from 'vitest'
import { cartLine } from '@/test/carts'
import { rematchHeldSku, rematchSku, skuCandidates } from './candidates'
import {
  isZeroOpeningPrice,
  pickChosenPromotionFirst,
  pickDefaultPromotion,
  pickPromotionKeepingChosen
} from './promotionPicker'
import type { CartSku, SalesPromotionDTO } from './types'

const sales: SalesPromotionDTO = { id: 1, promotionType: 400 }
const other: SalesPromotionDTO = { id: 2, promotionType: 400 }
const special: SalesPromotionDTO = { id: 1, promotionType: 900 }
const fixedSpecial = { ...special, orderFixedJoinStatus: 1 }
const free = { storePrice: '0.00', retailPriceArea: '100.00' }

test.each<[string, SalesPromotionDTO[], SalesPromotionDTO, object, SalesPromotionDTO, SalesPromotionDTO]>([
  ['a special price, or the one chosen', [special, other, sales], sales, {}, special, sales],
  ['kinds share ids', [other, special], sales, {}, special, special],
  ['one that holds its SKU', [fixedSpecial, sales], sales, {}, fixedSpecial, fixedSpecial],
  ['the first of all', [other, sales], {}, {}, other, other],
  ['no special price on what is free', [special, sales], special, free, sales, sales],
  ['nothing where that would hold it', [fixedSpecial, sales], sales, free, {}, {}],
  ['nothing of nothing', [], sales, {}, {}, {}]
])('joins %s', (_name, candidates, chosen, prices, byDefault, withChosen) => {
  expect(pickDefaultPromotion(candidates, chosen, prices)).toEqual(byDefault)
  expect(pickChosenPromotionFirst(candidates, chosen, prices)).toEqual(withChosen)
  expect(pickPromotionKeepingChosen(candidates, chosen, prices)).toEqual(withChosen)
})

test.each<[object | undefined, boolean]>([
  [undefined, false],
  [{}, false],
  [{ storePrice: 0, clientItemPrice: 0, retailPriceArea: '10.00' }, false],
  [{ storePrice: null, clientItemPrice: '0.00', retailPriceArea: '10.00' }, true],
  [{ storePrice: '', retailPriceArea: 0 }, true]
])('an opening price of 0: %o %s', (prices, isZero) => {
  expect(isZeroOpeningPrice(prices)).toBe(isZero)
})

test('candidates: special prices whatever their time, then what is in force and not only a gift', () => {
  const entry = {
    goodsSn: 'A',
    colorId: 1,
    sizeId: 1,
    lstSalesPromotionDTO: [
      { id: 1, timeStatus: 1, promotionConfig: '{"rules":[{"condition":2,"promotion":1}]}' },
      { id: 2, timeStatus: 0 },
      { id: 3, timeStatus: 1, isGift: 1 },
      { id: 4, timeStatus: 1, promotionConfig: 'broken' }
    ],
    lstFixedPricePromotionDTO: [{ id: 5, timeStatus: 1 }, { id: 6 }],
    lstSpecialPricePromotionDTO: [{ activityId: 7, activityName: '特价' }]
  }
  expect(skuCandidates(entry)).toMatchObject([
    { id: 7, promotionType: 900, name: '特价' },
    { id: 1, promotionType: 400, salesPromotionCondition: 0, rulesList: [{ condition: 2, promotion: 1 }] },
    { id: 4, promotionType: 400, rulesList: [] },
    { id: 5, promotionType: 700 }
  ])
})

describe('candidates read again', () => {
  const sku = (rest: Partial<CartSku>) => cartLine(rest).skuList[0]!

  test.each<[string, Partial<CartSku>, SalesPromotionDTO[], SalesPromotionDTO, boolean]>([
    [
      'the same promotion, as it is now',
      { promotionActivity: sales },
      [special, { ...sales, name: 'new' }],
      { ...sales, name: 'new' },
      true
    ],
    ['the default after one that is over', { promotionActivity: sales }, [other], other, true],
    ['none after the last', { promotionActivity: sales }, [], {}, true],
    ['no special price on what became free', { promotionActivity: special, ...free }, [special, sales], sales, true],
    ['the default for the first time', {}, [sales], sales, true],
    ['still none for who opted out', { promotionOptOut: true }, [sales], {}, false],
    ['none for what the cashier has set a price for', { setByHand: { discount: 90 } }, [sales], {}, false],
    ['a typed price stays where nothing is on offer', {}, [], {}, false]
  ])('%s', (_name, rest, candidates, promotionActivity, needsPrice) => {
    expect(rematchSku(sku(rest), candidates)).toMatchObject({ change: { promotionActivity }, needsPrice })
  })

  test.each<[string, Partial<CartSku>, SalesPromotionDTO[], SalesPromotionDTO | undefined, boolean]>([
    ['found by kind and id', { promotionType: 400, promotionId: '1' }, [special, sales], sales, false],
    ['replaced, which the cashier is told', { promotionType: 400, promotionId: 1 }, [other], other, true],
    ['over without another, which is told too', { promotionType: 400, promotionId: 1 }, [], {}, true],
    ['sold without one', { promotionType: null }, [other], undefined, false]
  ])('of a held order: %s', (_name, rest, candidates, promotionActivity, isReplaced) => {
    const { change, ...result } = rematchHeldSku(sku(rest), candidates)
    // The price that it was held with ends with its promotion.
    expect([change.promotionActivity, result]).toEqual([promotionActivity, { isReplaced, needsPrice: isReplaced }])
  })
})
