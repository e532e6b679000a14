import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/request'
import { createSale, type Sale } from './sale'

vi.mock('@/core/base/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))

const TEN_OFF = {
  id: 7,
  timeStatus: 1,
  salesPromotionCondition: 1,
  salesPromotionConditionValue: 'reduce',
  salesPromotionConditionConfig: 100,
  salesPromotionConditionDiscount: 10
}

/** What goods cost by shop, with null for lists that hold nothing; and replies that the test holds back. */
let asked: { url: string; answer: () => void; fail: () => void }[]
let isHeld: boolean
const replyTo = (url: string, shop: string) => {
  if (url.includes('getClientWithPrices'))
    return {
      statusCode: 1,
      goodsPricesList: [{ goodsSn: 'A', storePrice: shop === '2' ? 80 : 90 }],
      goodsSkuPriceList: null
    }
  const entry = { goodsSn: 'A', colorId: 1, sizeId: 1, lstSalesPromotionDTO: [TEN_OFF] }
  return {
    statusCode: 1,
    object: url.includes('BySku') ? [entry] : { salesPromotionList: [TEN_OFF], fixedPricePromotionList: null }
  }
}

let sale: Sale
const shirt = { id: 1, goodId: 1, goodsSn: 'A', name: '衬衫', colorId: 1, sizeId: 1, retailPriceArea: 100 }
const warehouse = (storeId: number) => sale.header.update({ depot: { val: 5, text: '仓库', storeId } })
const lines = () =>
  sale.cart.cartList.value.flatMap(({ skuList }) => skuList.map(({ quantity, truePrice }) => [quantity, truePrice]))

beforeEach(() => {
  asked = []
  isHeld = false
  vi.mocked(httpRequest).mockImplementation(({ url, data }) => {
    const shop = /storeId=(\d+)/.exec(String(data))?.[1] ?? ''
    if (!isHeld) return Promise.resolve(replyTo(url, shop)) as never
    return new Promise((resolve, reject) =>
      asked.push({ url, answer: () => resolve(replyTo(url, shop) as never), fail: () => reject(new Error('no reply')) })
    )
  })
  sale = effectScope().run(createSale)!
  sale.customer.clientText.value = '散客'
  warehouse(1)
})

test('a new piece gets its shop price and promotion, the next ones only add to it', async () => {
  await sale.cartPrices.addSingleSkuToCart(shirt)
  await sale.cartPrices.addSingleSkuToCart(shirt)
  expect(lines()).toEqual([[2, '90.00']])
  expect(sale.cart.cartListAmount.value).toMatchObject({ totalAmount: '180.00', totalTrueAmount: '170.00' })
})

test('pieces whose price nobody could tell leave the cart again, with all that came meanwhile', async () => {
  isHeld = true
  const first = sale.cartPrices.addSingleSkuToCart(shirt)
  const second = sale.cartPrices.addSingleSkuToCart(shirt)
  expect(lines()).toEqual([[2, '100.00']])
  asked.forEach(({ fail }) => fail())
  await expect(first).rejects.toThrow('no reply')
  await expect(second).rejects.toThrow('no reply')
  expect(lines()).toEqual([])
})

test('a price that was asked for another shop is asked for again', async () => {
  isHeld = true
  const added = sale.cartPrices.addSingleSkuToCart(shirt)
  warehouse(2)
  isHeld = false
  asked.forEach(({ answer }) => answer())
  await added
  expect(lines()).toEqual([[1, '80.00']])
})

test('a sale waits for the prices of its new shop, and asks once more when they had failed', async () => {
  await sale.cartPrices.addSingleSkuToCart(shirt)
  warehouse(2)
  isHeld = true
  const refreshed = sale.cartPrices.refreshCart()
  isHeld = false
  asked.forEach(({ fail }) => fail())
  await expect(refreshed).rejects.toThrow()
  expect(lines()).toEqual([[1, '90.00']])
  await sale.cartPrices.settled()
  expect(lines()).toEqual([[1, '80.00']])
})
