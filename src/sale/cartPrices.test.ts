import { AxiosError } from 'axios'
import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { setByHand } from '@/core/trade/manualPrices'
import type { CartSku } from '@/core/trade/types'
import { addReadGoods } from './rfid/readGoods'
import { createSale, type Sale } from './sale'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))

const TEN_OFF = {
  id: 7,
  timeStatus: 1,
  salesPromotionCondition: 1,
  salesPromotionConditionValue: 'reduce',
  salesPromotionConditionConfig: 100,
  salesPromotionConditionDiscount: 10
}

const FIXED_PRICE = { id: 8, promotionType: 700, timeStatus: 1, rulesList: [{ piece: 3, amount: 100 }] }
const SPECIAL = { activityId: 9, activityName: '特价', activityPrice: 50 }

/** What goods cost by shop, with null for lists that hold nothing; and replies that the test holds back. */
let asked: { url: string; answer: () => void; fail: () => void; refuse: () => void; sayNothing: () => void }[]
let isHeld: boolean
let offers: object
/** What runs in the shop. */
let list: object[]
const PRICES: Record<string, number> = { 1: 90, 2: 80, 3: 0 }
const replyTo = (url: string, shop: string) => {
  if (url.includes('getClientWithPrices'))
    return {
      statusCode: 1,
      goodsPricesList: [{ goodsSn: 'A', storePrice: PRICES[shop] }],
      goodsSkuPriceList: null
    }
  const entry = { goodsSn: 'A', colorId: 1, sizeId: 1, ...offers }
  return {
    statusCode: 1,
    object: url.includes('BySku') ? [entry] : { salesPromotionList: list, fixedPricePromotionList: null }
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
  offers = { lstSalesPromotionDTO: [TEN_OFF] }
  list = [TEN_OFF, FIXED_PRICE]
  vi.mocked(httpRequest).mockImplementation(({ url, data }) => {
    const shop = /storeId=(\d+)/.exec(String(data))?.[1] ?? ''
    if (!isHeld) return Promise.resolve(replyTo(url, shop)) as never
    return new Promise((resolve, reject) =>
      asked.push({
        url,
        answer: () => resolve(replyTo(url, shop) as never),
        fail: () => reject(new AxiosError('no reply')),
        refuse: () => resolve({ statusCode: 0, content: 'no reply' } as never),
        sayNothing: () => resolve('' as never)
      })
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

test.each(['fail', 'refuse', 'sayNothing'] as const)(
  'pieces whose price nobody could tell leave the cart again: %s',
  async (end) => {
    isHeld = true
    const first = sale.cartPrices.addSingleSkuToCart(shirt)
    const second = sale.cartPrices.addSingleSkuToCart(shirt)
    expect(lines()).toEqual([[2, '100.00']])
    asked.find(({ url }) => url.includes('getClientWithPrices'))![end]()
    await expect(first).rejects.toThrow(/no (valid )?reply/)
    await expect(second).rejects.toThrow(/no (valid )?reply/)
    expect(lines()).toEqual([])
  }
)

/** As the popup hands it over. */
function setRow(change: (sku: CartSku) => CartSku) {
  const line = sale.cart.cartList.value[0]!
  sale.cartPrices.setSku(line, change(line.skuList[0]!), line.skuList[0])
}
const tagsRead = (rfidQuantity: number) => {
  sale.cart.change((list) => addReadGoods(list, [{ ...shirt, rfidQuantity }], () => ''))
  sale.cartPrices.refreshSoon({ reprice: false })
}

test('a row that was changed before its price came takes the price, and keeps what was set', async () => {
  isHeld = true
  offers = {}
  const added = sale.cartPrices.addSingleSkuToCart(shirt)
  setRow((sku) => setByHand({ ...sku, quantity: 4 }, { discount: 50 }))
  expect(lines()).toEqual([[4, '50.00']])
  asked.forEach(({ answer }) => answer())
  await added
  expect(lines()).toEqual([[4, '45.00']])
  isHeld = false
  await sale.cartPrices.refreshCart()
  expect(lines()).toEqual([[4, '45.00']])
  sale.cartPrices.forgetHandPrices()
  await sale.cartPrices.refreshCart()
  expect(lines()).toEqual([[4, '90.00']])
})

test.each<[string, () => void, boolean, unknown[]]>([
  ['what the cashier has set stays', () => setRow((sku) => ({ ...sku, quantity: 4 })), false, [[4, '90.00']]],
  ['what tags have brought stays, scanned pieces go', () => tagsRead(2), true, [[2, '90.00']]],
  [
    'a piece that was taken out and scanned anew is another one',
    () => {
      sale.cart.removeCartSku(sale.cart.cartList.value[0]!.skuList[0]!)
      isHeld = false
      void sale.cartPrices.addSingleSkuToCart(shirt)
    },
    false,
    [[1, '90.00']]
  ]
])('when a price can’t be had, %s', async (_, meanwhile, isTold, rows) => {
  isHeld = true
  const added = sale.cartPrices.addSingleSkuToCart(shirt)
  meanwhile()
  isHeld = false
  asked.forEach(({ fail }) => fail())
  expect(await added.then(() => false).catch(() => true)).toBe(isTold)
  await sale.cartPrices.allPriced()
  expect(lines()).toEqual(rows)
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

test.each(['prices', 'promotions'])('another shop waits for %s, but not for ones that don’t come', async (what) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  isHeld = true
  void sale.cartPrices.addSingleSkuToCart(shirt)
  if (what === 'promotions') asked.find(({ url }) => url.includes('getClientWithPrices'))!.answer()
  void sale.warehouse.setStorehouse({ val: 6, text: '二号仓', storeId: 2 } as never)
  await vi.advanceTimersByTimeAsync(3000)
  expect(sale.header.storehouse.value).toMatchObject({ val: 5 })
  isHeld = false
  await vi.advanceTimersByTimeAsync(3000)
  expect(sale.header.storehouse.value).toMatchObject({ val: 6 })
  await sale.cartPrices.allPriced()
  expect(lines()).toEqual([[1, '80.00']])
  vi.useRealTimers()
})

test('a sale waits for the prices of its new shop, and asks once more when they had failed', async () => {
  await sale.cartPrices.addSingleSkuToCart(shirt)
  warehouse(2)
  isHeld = true
  const refreshed = sale.cartPrices.refreshCart()
  isHeld = false
  asked.forEach(({ fail }) => fail())
  await refreshed
  expect(lines()).toEqual([[1, '90.00']])
  await sale.cartPrices.allPriced()
  expect(lines()).toEqual([[1, '80.00']])
})

test('what is free in the new shop leaves its special price', async () => {
  offers = { lstSpecialPricePromotionDTO: [SPECIAL] }
  const joined = () => sale.cart.cartList.value[0]!.skuList[0]!.promotionActivity?.id
  await sale.cartPrices.addSingleSkuToCart(shirt)
  expect([joined(), lines()]).toEqual([9, [[1, '50.00']]])
  warehouse(3)
  await sale.cartPrices.refreshCart()
  expect([joined(), lines()]).toEqual([undefined, [[1, '0.00']]])
  warehouse(1)
  await sale.cartPrices.refreshCart()
  expect([joined(), lines()]).toEqual([9, [[1, '50.00']]])
})

test('the shop’s list tells its kinds of promotions apart', async () => {
  await sale.promotions.getSalesPromotionList()
  expect(sale.promotions.salesPromotionList.value.map(({ promotionType }) => promotionType)).toEqual([400, 700])
})

test('a promotion that has begun since nothing was running counts from the first customer on', async () => {
  const running = offers
  offers = {}
  list = []
  await sale.cartPrices.addSingleSkuToCart(shirt)
  sale.cart.clear()
  offers = running
  list = [TEN_OFF]
  await sale.cartPrices.addSingleSkuToCart(shirt)
  await sale.cartPrices.addSingleSkuToCart(shirt)
  expect(sale.cart.cartListAmount.value.totalTrueAmount).toBe('170.00')
})
