import { expect, test } from 'vitest'
import { cartLine } from '@/test/carts'
import { findShortage } from './shortage'

const shirts = (quantity: number, more = {}) => cartLine({ goodsSn: 'A', quantity, ...more })
const stock = [{ serialNo: '5-A-1-1', number: 3 }]

test.each([
  ['enough for two sold and one given away', [shirts(2), shirts(1, { isGift: 1 })], false],
  ['too few for two sold and two given away', [shirts(2), shirts(2, { isGift: 1 })], true],
  ['goods without a code need none', [cartLine({}, { isCodeLess: true })], false]
])('three shirts in stock: %s', (_name, cart, isShort) => {
  expect(findShortage(cart, stock, 5, '').isShort).toBe(isShort)
})
