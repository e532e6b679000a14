import { expect, test } from 'vitest'
import { cartLine } from '@/test/carts'
import { addReadGoods } from './readGoods'

const read = (goodsSn: string, rfidQuantity: number, more = {}) => ({
  id: 1,
  goodsSn,
  name: '衬衫',
  colorId: '12',
  sizeId: 3,
  colorIds: '12,13',
  retailPriceArea: 79,
  rfidQuantity,
  ...more
})
const nameOf = (kind: string, id: unknown) => `${kind} ${id}`

test('tags add to what is bought, never to gifts; new goods stand at the retail price', () => {
  const gift = cartLine({ goodsSn: 'A', colorId: 12, sizeId: 3, price: '79.00', isGift: 1 })
  const bought = cartLine({ goodsSn: 'B', colorId: 12, sizeId: 3, price: '50.00', quantity: 1 })
  const cart = addReadGoods([gift, bought], [read('A', 2), read('B', 3), read('B', 1, { sizeId: 4 })], nameOf)

  expect(cart[0]).toBe(gift)
  expect(
    cart.slice(1).map(({ goodsSn, skuList }) => [goodsSn, skuList.map(({ quantity, amount }) => [quantity, amount])])
  ).toEqual([
    [
      'B',
      [
        [4, '200.00'],
        [1, '79.00']
      ]
    ],
    ['A', [[2, '158.00']]]
  ])
  expect(cart[2]!.skuList[0]).toMatchObject({ colorId: 12, colorName: 'color 12', multipleProp: true, discount: 100 })
})
