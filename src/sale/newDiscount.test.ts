import { pick } from 'es-toolkit'
import { effectScope } from 'vue'
import { beforeEach, expect, type MockInstance, test, vi } from 'vitest'
import type { RequestDescription } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { setByHand } from '@/core/trade/manualPrices'
import { appStore } from '@/core/store'
import { signedIn } from '../../sandbox/backend.ts'
import { allRights } from '../../sandbox/shop/rights.ts'
import { createSale, type Sale } from './sale'

let backend: ReturnType<typeof signedIn>
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) => backend.ask(request)
}))

let sale: Sale
const add = async (goodsSn: string) => {
  const goods = backend.shop.goods.find((one) => one.goodsSn === goodsSn)!
  const { colorId = 0, sizeId = 0 } = goods.skus[0]!
  const of = pick(goods, ['id', 'goodsSn', 'name', 'retailPriceArea'])
  await sale.cartPrices.addSingleSkuToCart({ ...of, goodId: goods.id, colorId, sizeId })
}
const prices = () => sale.cart.cartList.value.map(({ skuList }) => Number(skuList[0]!.truePrice))
/** The member's level gives this discount from now on. */
const rise = (discount: number) => {
  const member = backend.shop.members.find(({ id }) => id === 103)!
  backend.shop.memberLevels.find(({ id }) => id === member.clientLevelId)!.discount = discount
}
let isAsked: MockInstance

beforeEach(async () => {
  backend = signedIn()
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid: 1 }, accessResource: allRights })
  appStore.commit('user/SET_ACCOUNT_LIST', backend.shop.accounts as never)
  sale = effectScope().run(createSale)!
  sale.header.update({ depot: { val: 1, text: '春熙店仓', storeId: 1 } })
  rise(90)
  await sale.customerChoice.setClientDetail({ id: 103 })
  for (const goodsSn of ['S1022', 'S1004']) await add(goodsSn)
  isAsked = vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
})

test('a member who rises a level gets the new discount on all pieces, but for prices made by hand', async () => {
  const [line] = sale.cart.cartList.value
  sale.cartPrices.setSku(line!, setByHand(line!.skuList[0]!, { truePrice: '100.00' }))
  const before = prices()
  rise(50)
  // Several may hear of it; all of them wait for the one answer.
  await Promise.all([sale.settlement.refreshClientInfo(), sale.settlement.refreshClientInfo()])
  expect(isAsked).toHaveBeenCalledTimes(1)
  expect(prices()).toEqual([100, Math.round((before[1]! / 90) * 5000) / 100])
  await sale.settlement.refreshClientInfo()
  expect(isAsked).toHaveBeenCalledTimes(1)
})

test('in the sale form the discount of the whole order stays on top', async () => {
  await sale.settlement.toSalesForm()
  const due = () => Number(sale.cart.cartListAmount.value.totalTrueAmount)
  const before = due()
  sale.settlement.orderDiscount.setOrderDiscount(50)
  rise(45)
  await sale.settlement.refreshClientInfo()
  expect(due()).toBeCloseTo(before / 4, 1)
  sale.settlement.orderDiscount.setOrderDiscount(100)
  expect(due()).toBeCloseTo(before / 2, 1)
})

test('a piece that is scanned while its member loads costs what they pay, without a question', async () => {
  const usual = prices()[0]
  sale = effectScope().run(createSale)!
  sale.header.update({ depot: { val: 1, text: '春熙店仓', storeId: 1 } })
  await Promise.all([sale.customerChoice.setClientDetail({ id: 103 }), add('S1022')])
  expect(isAsked).not.toHaveBeenCalled()
  expect(prices()).toEqual([usual])
})
