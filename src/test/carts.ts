import { moneyText } from '@/core/base/money'
import { discounted, skuAmounts } from '@/core/trade/cart'
import type { CartLine, CartSku, SalesPromotionDTO } from '@/core/trade/types'

/* Carts for tests and measurements. */

let made = 0
/** A line of one SKU: a piece at 100.00 unless told otherwise. True price, amounts and candidates follow. */
export function cartLine(sku: Partial<CartSku> = {}, line: Partial<CartLine> = {}): CartLine {
  const { price = '100.00', discount = 100, quantity = 1, promotionActivity } = sku
  const goodsSn = sku.goodsSn ?? `G${++made}`
  const truePrice = sku.truePrice ?? discounted(price, discount)
  const lstSalesPromotionDTO = promotionActivity && [promotionActivity]
  const own = { goodsSn, colorId: 1, sizeId: 1, quantity, price, discount, truePrice, lstSalesPromotionDTO }
  return { goodsSn, ...line, skuList: [{ ...own, ...skuAmounts(own), ...sku }] }
}

const sales = (
  id: number,
  salesPromotionConditionValue: SalesPromotionDTO['salesPromotionConditionValue'],
  rest: SalesPromotionDTO
): SalesPromotionDTO => ({ id, promotionType: 400, salesPromotionConditionValue, ...rest })
const from = (salesPromotionConditionConfig: number, salesPromotionConditionDiscount: number) => ({
  salesPromotionConditionConfig,
  salesPromotionConditionDiscount
})
const tiers = (...rules: [number, number][]) => ({
  mode: 2,
  promotionConfig: JSON.stringify({ rules: rules.map(([condition, promotion]) => ({ condition, promotion })) })
})
const [PIECES, MONEY] = [{ salesPromotionCondition: 0 }, { salesPromotionCondition: 1 }]

/** One of each kind that shops run; ids repeat among the kinds. */
export const PROMOTIONS: SalesPromotionDTO[] = [
  sales(1, 'reduce', { ...MONEY, ...from(100, 20), repeatStatus: 1 }),
  sales(2, 'reduce', { ...PIECES, ...from(2, 500) }),
  sales(3, 'reduce', { ...MONEY, ...tiers([100, 10], [200, 30]) }),
  sales(4, 'discount', { ...PIECES, ...tiers([2, 9], [5, 8]), clientDiscountStatus: 1 }),
  sales(5, 'present', { ...PIECES, ...from(2, 1), repeatStatus: 1 }),
  sales(6, 'present', { ...MONEY, ...tiers([100, 1], [300, 2]), samePresentStatus: 1 }),
  { id: 1, promotionType: 700, promotionResult: 'fixed', rulesList: [{ piece: 3, amount: 100 }] },
  {
    id: 5,
    promotionType: 700,
    promotionResult: 'ladderFixed',
    rulesList: [
      { piece: 2, amount: 80 },
      { piece: 4, amount: 150 }
    ]
  },
  { id: 5, promotionType: 900, activityPrice: 8 }
]

/** Numbers from 0 up to 1, the same for the same seed. */
export function randomNumbers(seed: number) {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** A cart as a busy day brings it: some goods in promotions, some without, gifts, and goods without a code. */
export function randomCart(seed: number, lines = 12, promotions = PROMOTIONS): CartLine[] {
  const random = randomNumbers(seed)
  const whole = (below: number) => Math.floor(random() * below)
  return Array.from({ length: lines }, (_, index): CartLine => {
    const goodsSn = `R${index}`
    const price = moneyText(whole(30000) / 100)
    const line = { id: index + 1, goodId: index + 1, clientPointState: 1 + whole(2), retailPriceArea: price }
    const sku = { goodsSn, price, quantity: 1 + whole(4), discount: [100, 95, 88.5][whole(3)] }
    const promotion = promotions[whole(promotions.length * 2)]
    const chance = random()
    if (chance < 0.1) return cartLine({ ...sku, colorId: 0, sizeId: 0 }, { ...line, isCodeLess: true })
    if (!promotion || chance < 0.3) {
      const { skuList } = cartLine({ ...sku, sizeId: 2 })
      const { skuList: first, ...goods } = cartLine({ ...sku, quantity: 1 }, line)
      return { ...goods, skuList: [...first, ...skuList] }
    }
    if (chance < 0.4) return cartLine({ ...sku, lstSalesPromotionDTO: [promotion], promotionOptOut: true }, line)
    if (chance < 0.5 && promotion.salesPromotionConditionValue === 'present')
      return cartLine({ ...sku, promotionActivity: promotion, promotionId: promotion.id, isGift: 1 }, line)
    if (promotion.promotionType !== 900 || price === '0.00')
      return cartLine({ ...sku, promotionActivity: promotion }, line)
    const discount = moneyText(800 / Number(price))
    return cartLine({ ...sku, discount, truePrice: '8.00', promotionActivity: promotion }, line)
  })
}

/** The value itself: from now on, writing to any part of it throws. */
export function frozen<T>(value: T): T {
  if (value && typeof value === 'object' && !Object.isFrozen(value)) Object.values(Object.freeze(value)).forEach(frozen)
  return value
}
