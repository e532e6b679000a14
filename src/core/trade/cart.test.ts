import { describe, expect, test } from 'vitest'
import { cartLine } from '@/test/carts'
import { addSkuToCart, findBoughtSku, removeCartSku, takeFromCart, updateCartSkuPrices } from './cart'
import { addGift, deleteGift, removeGift } from './gifts'
import type { CartLine, CartSku } from './types'

const present = { id: 5, promotionType: 400, salesPromotionConditionValue: 'present' as const }
const bought = cartLine({ goodsSn: 'A', promotionActivity: present })
const gift = (sku: Partial<CartSku> = {}) =>
  cartLine({ goodsSn: 'A', isGift: 1, promotionActivity: present, promotionId: 5, ...sku })
const codeless = () => cartLine({ goodsSn: '99999999999990', colorId: 0, sizeId: 0 }, { isCodeLess: true })

const shown = (cart: CartLine[]) =>
  cart.map(({ skuList }) =>
    skuList
      .map((sku) => `${sku.isGift ? '赠' : ''}${sku.goodsSn}/${sku.sizeId}×${sku.quantity} ${sku.trueAmount}`)
      .join()
  )

describe('into the cart', () => {
  const sku = { ...bought.skuList[0]!, quantity: 2, price: '80.00', truePrice: '70.00' }

  test('a scanned piece adds to its SKU, whatever prices it brings; ids are numbers or texts', () => {
    const cart = addSkuToCart([gift(), bought], bought, { ...sku, sizeId: '1' }, { accumulate: true })
    expect(shown(cart)).toEqual(['赠A/1×1 100.00', 'A/1×3 300.00'])
  })

  test('the popup replaces quantity and prices, the retail price stays', () => {
    const cart = addSkuToCart([bought], bought, { ...sku, retailPriceArea: '1.00' })
    expect(shown(cart)).toEqual(['A/1×2 140.00'])
    expect(findBoughtSku(cart, sku)?.retailPriceArea).toBeUndefined()
  })

  test('another size joins the line, goods that are only given away get one of their own', () => {
    expect(shown(addSkuToCart([bought], bought, { ...sku, sizeId: 2 }))).toEqual(['A/1×1 100.00,A/2×2 140.00'])
    expect(shown(addSkuToCart([gift()], bought, sku))).toEqual(['赠A/1×1 100.00', 'A/1×2 140.00'])
  })

  test('goods without a code stand alone, and the one that is edited changes, though numbers repeat', () => {
    const [first, second] = [codeless(), codeless()]
    const entry = { ...second.skuList[0]!, truePrice: '5.00' }
    expect(addSkuToCart([first], second, entry, { accumulate: true })).toHaveLength(2)
    const edited = addSkuToCart([first, second], second, entry, { edited: second.skuList[0] })
    expect(edited.map(({ skuList }) => skuList[0]!.trueAmount)).toEqual(['100.00', '5.00'])
  })

  test('new prices keep the quantity that grew meanwhile', () => {
    const grown = cartLine({ goodsSn: 'A', quantity: 3 })
    const cart = updateCartSkuPrices([gift(), grown], { ...sku, clientPointState: 1 })
    expect(shown(cart)).toEqual(['赠A/1×1 100.00', 'A/1×3 210.00'])
    expect(cart[1]!.clientPointState).toBe(1)
  })

  test('some of its pieces are taken back, or all; never gifts', () => {
    const cart = [gift(), cartLine({ goodsSn: 'A', quantity: 3 })]
    expect(shown(takeFromCart(cart, sku, 1))).toEqual(['赠A/1×1 100.00', 'A/1×2 200.00'])
    expect(shown(takeFromCart(cart, sku, 3))).toEqual(['赠A/1×1 100.00'])
  })
})

test('out of the cart goes one SKU: the record itself, or what a copy stands for', () => {
  const [first, second] = [codeless(), codeless()]
  expect(removeCartSku([first, second], second.skuList[0]!)).toEqual([first])
  expect(shown(removeCartSku([gift(), bought], { ...bought.skuList[0]! }))).toEqual(['赠A/1×1 100.00'])
  expect(shown(removeCartSku([bought, gift()], { ...gift().skuList[0]! }))).toEqual(['A/1×1 100.00'])
})

describe('gifts', () => {
  test('choosing again replaces those of the promotion; choosing none clears it', () => {
    const others = gift({ promotionId: 6 })
    const cart = addGift([gift(), others, bought], [gift({ quantity: 2 }), gift({ goodsSn: 'B' })], 5)
    expect(shown(cart)).toEqual(['赠A/1×2 200.00', '赠A/1×1 100.00', 'A/1×1 100.00', '赠B/1×1 100.00'])
    expect(shown(addGift(cart, [gift({ goodsSn: 'B' })], 5))).toEqual([
      '赠A/1×1 100.00',
      'A/1×1 100.00',
      '赠B/1×1 100.00'
    ])
    expect(addGift(cart, [], 5)).toEqual([others, bought])
  })

  test('stay while a bought SKU joins their sales promotion, not a bundle with the same id', () => {
    const bundle = cartLine({ promotionActivity: { id: 5, promotionType: 700 } })
    expect(deleteGift([gift(), bought])).toHaveLength(2)
    expect(deleteGift([gift(), bundle])).toEqual([bundle])
  })

  test('are cut to what is allowed, and never grow', () => {
    const { skuList } = gift({ quantity: 3 })
    const line = { ...gift(), skuList: [...skuList, ...gift({ sizeId: 2 }).skuList, ...gift({ sizeId: 3 }).skuList] }
    const allowed = [1, 2].map((sizeId) => ({ goodsSn: 'A', colorId: '1', sizeId, count: 2 }))
    expect(shown(removeGift([line, bought], 5, allowed))).toEqual(['赠A/1×2 200.00,赠A/2×1 100.00', 'A/1×1 100.00'])
    expect(removeGift([line, bought], 5)).toEqual([bought])
  })
})
