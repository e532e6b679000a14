import { effectScope, nextTick } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { showFail } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { createSale, type Sale } from '@/sale/sale'
import { useGoodsTap } from '../goods/useGoodsTap'
import { useSkuDetail, type SkuDetail } from './useSkuDetail'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/messages', async (original) => ({ ...(await original<object>()), showFail: vi.fn() }))

const shirt = { id: 1, goodId: 1, goodsSn: 'A', name: '衬衫', retailPriceArea: 100, colorIds: '0', sizeIds: '1,2' }
const STOCK = [{ colorId: 0, sizeId: 1, number: 3 }]

let sale: Sale
let detail: SkuDetail
const inCart = () =>
  sale.cart.cartList.value.flatMap(({ skuList }) => skuList.map(({ sizeId, quantity }) => [sizeId, quantity]))
async function open(saleNegativeStore: string) {
  const companyConfigList = [{ configKey: 'saleNegativeStore', configValue: saleNegativeStore }]
  appStore.commit('user/SET_COMPANY_CONFIG', { companyConfigList } as never)
  await sale.skuPopup.selectGoods(shirt)
  await vi.waitFor(() => expect(detail.gettingPrice.value).toBe(false))
  await nextTick()
}

beforeEach(() => {
  vi.mocked(showFail).mockClear()
  appStore.commit('size/getsizeArr', [1, 2].map((id) => ({ id, name: `${id}` })) as never)
  vi.mocked(httpRequest).mockImplementation(
    async ({ url }) =>
      (url.includes('StoredCount') ? STOCK : { statusCode: 1, goodsPricesList: [], object: [] }) as never
  )
  effectScope().run(() => {
    sale = createSale()
    detail = useSkuDetail(sale)
  })
  sale.header.update({ depot: { val: 5, text: '仓库', storeId: 1 } })
})

test('sizes without colours are sold, each as it stood at the tap, and a new quantity replaces the old one', async () => {
  await open('1')
  detail.setQuantity(3)
  detail.addSkuToCart()
  detail.select({ colorId: 0, sizeId: 2 })
  detail.addSkuToCart()
  detail.select({ colorId: 0, sizeId: 1 })
  detail.setQuantity(5)
  detail.addSkuToCart(true)
  expect(inCart()).toEqual([
    [1, 5],
    [2, 1]
  ])
  expect(sale.skuPopup.visible.value).toBe(false)
})

test('what the cashier has set in the popup stays when a price arrives', async () => {
  const answer = vi.mocked(httpRequest).getMockImplementation()!
  const held: (() => void)[] = []
  vi.mocked(httpRequest).mockImplementation(async (request) => {
    if (request.url.includes('getClientWithPrices')) await new Promise<void>((resolve) => held.push(resolve))
    return answer(request)
  })
  const added = sale.cartPrices.addSingleSkuToCart({ ...shirt, colorId: 0, sizeId: 1 })
  const [line] = sale.cart.cartList.value
  sale.skuPopup.showGoodsDetail(line!, line!.skuList[0])
  await nextTick()
  detail.setQuantity(4)
  detail.setPrices({ discount: 80 })
  for (const arrive of held) {
    arrive()
    await added
    await vi.waitFor(() => expect(sale.cart.cartList.value[0]!.skuList[0]!.isProvisional).toBe(false))
    await nextTick()
    expect(detail.currentSku.value).toMatchObject({ quantity: 4, discount: 80, truePrice: '80.00' })
  }
  await vi.waitFor(() => expect(detail.gettingPrice.value).toBe(false))
  detail.addSkuToCart(true)
  expect(inCart()).toEqual([[1, 4]])
})

test('选好了 counts before the price is there, which follows into the cart, unless the sale is over', async () => {
  const answer = vi.mocked(httpRequest).getMockImplementation()!
  let storePrice = 90
  let isThere = Promise.resolve()
  vi.mocked(httpRequest).mockImplementation(async (request) => {
    if (!request.url.includes('getClientWithPrices')) return answer(request)
    await isThere
    return { statusCode: 1, goodsPricesList: [{ goodsSn: 'A', storePrice }] } as never
  })
  const { cart, cartPrices, skuPopup } = sale
  async function sell(quantity: number, open: () => unknown, meanwhile = () => {}) {
    let arrive = () => {}
    isThere = new Promise((resolve) => (arrive = resolve))
    await open()
    await nextTick()
    detail.setQuantity(quantity)
    detail.addSkuToCart(true)
    expect([inCart(), skuPopup.visible.value]).toEqual([[[1, quantity]], false])
    meanwhile()
    arrive()
    await cartPrices.allPriced()
    return cart.cartList.value.flatMap(({ skuList }) => skuList.map((sku) => [sku.quantity, sku.truePrice]))
  }

  expect(await sell(2, () => skuPopup.selectGoods(shirt))).toEqual([[2, '90.00']])
  // A piece of the cart has its price.
  storePrice = 80
  const [line] = cart.cartList.value
  expect(await sell(3, () => skuPopup.showGoodsDetail(line!, line!.skuList[0]))).toEqual([[3, '90.00']])
  cart.clear()
  expect(await sell(1, () => skuPopup.selectGoods(shirt), cart.clear)).toEqual([])
})

test('a scanned piece of what the popup shows adds to a quantity set by hand; else it is that piece', async () => {
  const scan = () => sale.cartPrices.addSingleSkuToCart({ ...shirt, colorId: 0, sizeId: 1 }).then(() => nextTick())
  const counts = () => [inCart(), detail.currentSku.value!.quantity]
  await open('1')
  await scan()
  expect(counts()).toEqual([[[1, 1]], 1])
  detail.setQuantity(3)
  await scan()
  expect(counts()).toEqual([[[1, 2]], 4])
  // The piece has left the cart again, and is scanned once more.
  sale.cart.change(() => [])
  await nextTick()
  expect(detail.currentSku.value!.quantity).toBe(3)
  await scan()
  detail.addSkuToCart()
  expect(counts()).toEqual([[[1, 4]], 4])
})

test('where stock counts, the cashier chooses, and what is not there stays out of the cart', async () => {
  await open('0')
  expect(detail.selection.value).toEqual({ colorId: 0, sizeId: undefined })
  detail.addSkuToCart()
  expect(showFail).toHaveBeenLastCalledWith('商品数量不能为0')
  detail.select({ colorId: 0, sizeId: 2 })
  detail.addSkuToCart()
  expect(showFail).toHaveBeenLastCalledWith('当前商品库存不足！')
  expect(inCart()).toEqual([])
})

test('where stock counts, a piece that its own code has found is chosen as long as there is any', async () => {
  await open('0')
  const find = async (skuSizeId: number) => {
    sale.skuPopup.visible.value = false
    await useGoodsTap(sale)({ ...shirt, skuBarCode: '690', skuColorId: 0, skuSizeId }, '690')
    await vi.waitFor(() => expect(detail.stock.isKnown.value).toBe(true))
    return detail.selection.value
  }
  expect(await find(1)).toEqual({ colorId: 0, sizeId: 1 })
  expect(showFail).not.toHaveBeenCalled()
  expect(await find(2)).toEqual({})
  expect(showFail).toHaveBeenCalledWith('当前商品库存不足！')
})

test('where stock counts, a choice waits for its late answer, and without one nothing is sold', async () => {
  const answer = vi.mocked(httpRequest).getMockImplementation()!
  let stock = async (): Promise<unknown> => ({ statusCode: 0 })
  vi.mocked(httpRequest).mockImplementation((request) =>
    request.url.includes('StoredCount') ? (stock() as never) : answer(request)
  )
  await open('0')
  async function choose(sizeId: number) {
    detail.select({ colorId: 0, sizeId })
    await detail.addSkuToCart()
    return [inCart(), vi.mocked(showFail).mock.lastCall?.[0]]
  }
  expect(await choose(1)).toEqual([[], '库存查询失败，请重试'])
  stock = async () => STOCK
  expect(await choose(2)).toEqual([[], '当前商品库存不足！'])
  expect((await choose(1))[0]).toEqual([[1, 1]])
})

test('a piece that changes its promotion costs what it costs there, also where both have the same id', async () => {
  const companyConfigList = [{ configKey: 'clientItemPriceStatus', configValue: '1' }]
  appStore.commit('user/SET_COMPANY_CONFIG', { companyConfigList } as never)
  const offers = {
    lstSalesPromotionDTO: [{ id: 7, timeStatus: 1, salesPromotionConditionValue: 'reduce' }],
    lstSpecialPricePromotionDTO: [{ activityId: 7, activityPrice: 50 }]
  }
  vi.mocked(httpRequest).mockResolvedValue({
    statusCode: 1,
    goodsPricesList: [{ goodsSn: 'A', clientItemPrice: 80 }],
    object: [{ goodsSn: 'A', colorId: 0, sizeId: 1, ...offers }]
  } as never)
  sale.customer.clientDetail.value = { id: 5 }
  await sale.skuPopup.selectGoods(shirt)
  await vi.waitFor(() => expect(detail.gettingPrice.value).toBe(false))
  const put = async () => {
    detail.addSkuToCart()
    await nextTick()
    const { price, discount, truePrice } = sale.cart.cartList.value[0]!.skuList[0]!
    return [price, discount, truePrice]
  }
  expect(await put()).toEqual(['80.00', '62.50', '50.00'])
  detail.setSkuPromotion(detail.currentSku.value!.lstSalesPromotionDTO![1])
  expect(await put()).toEqual(['100.00', 100, '100.00'])
  detail.setSkuPromotion()
  expect(await put()).toEqual(['80.00', 100, '80.00'])
})

test('不参与活动 is for the goods on show, and not for those that are scanned next', async () => {
  const special = { lstSpecialPricePromotionDTO: [{ activityId: 7, activityPrice: 50 }] }
  const offers = ['A', 'B'].map((goodsSn) => ({ goodsSn, colorId: 0, sizeId: 1, ...special }))
  vi.mocked(httpRequest).mockImplementation(async ({ url }) => {
    const object = url.includes('BySku') ? offers : { specialPriceActivity: { id: 7 } }
    return { statusCode: 1, goodsPricesList: [], object } as never
  })
  sale.customer.clientText.value = '散客'
  await open('1')
  detail.setSkuPromotion()
  detail.addSkuToCart()
  sale.skuPopup.showGoodsDetail({ ...shirt, goodsSn: 'B' })
  await nextTick()
  detail.addSkuToCart(true)
  await sale.cartPrices.allPriced()
  const prices = sale.cart.cartList.value.flatMap(({ skuList }) => skuList.map(({ truePrice }) => truePrice))
  expect(prices).toEqual(['100.00', '50.00'])
})
