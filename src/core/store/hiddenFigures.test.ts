import { expect, test } from 'vitest'
import { appStore } from '@/core/store'
import { purchasePrices, shownFactoryPrice, shownPurchasePrice } from './hiddenFigures'

test('purchase prices need the right; with it documents show them, and lists of goods once this device does', () => {
  const inListAndDocument = (...accessResource: string[]) => {
    appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid: 1 }, accessResource })
    return [shownPurchasePrice(52), shownFactoryPrice(52)]
  }
  expect(inListAndDocument('goodsManPurchasePrice')).toEqual(['***', 52])
  purchasePrices.toggle()
  expect(inListAndDocument('goodsManPurchasePrice')).toEqual([52, 52])
  expect(inListAndDocument()).toEqual(['***', '*'])
})
