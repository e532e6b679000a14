import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { confirmed } from '@/core/base/messages'
import { setByHand } from '@/core/trade/manualPrices'
import { createSale, type Sale } from './sale'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/messages', async (original) => ({ ...(await original<object>()), confirmed: vi.fn() }))

const shirt = { id: 1, goodId: 1, goodsSn: 'A', name: '衬衫', colorId: 1, sizeId: 1, retailPriceArea: 100 }
const AT_RETAIL = '衬衫的价格获取失败，将按零售价出售。\n是否继续？'
const AS_BEFORE = '衬衫的价格获取失败，将按购物车中的价格出售。\n是否继续？'

let sale: Sale
let isRefused: boolean
beforeEach(() => {
  isRefused = false
  vi.mocked(confirmed).mockReset()
  vi.mocked(httpRequest).mockImplementation(async ({ url, data }) => {
    if (!url.includes('getClientWithPrices')) return { statusCode: 1, object: [] } as never
    if (isRefused) return { statusCode: 0, content: '忙' } as never
    const storePrice = String(data).includes('storeId=2') ? 80 : 90
    return { statusCode: 1, goodsPricesList: [{ goodsSn: 'A', storePrice }] } as never
  })
  sale = effectScope().run(createSale)!
  sale.customer.clientText.value = '散客'
  sale.header.update({ depot: { val: 5, text: '仓库', storeId: 1 } })
})

/** Quicker than the prices in the popup. */
function choose(change = (sku: Parameters<Sale['cartPrices']['setSku']>[1]) => sku) {
  const unpriced = {
    quantity: 1,
    retailPriceArea: '100.00',
    price: '100.00',
    truePrice: '100.00',
    discount: 100,
    isProvisional: true
  }
  sale.cartPrices.setSku(shirt, change({ ...shirt, ...unpriced }), undefined, () => ({}))
}
const asked = () => vi.mocked(confirmed).mock.calls.map(([{ message }]) => message)
async function settle(isAccepted: boolean) {
  vi.mocked(confirmed).mockClear().mockResolvedValue(isAccepted)
  await sale.settlement.toSalesForm()
  return [asked(), sale.panels.isFormShown.value, sale.cart.cartListAmount.value.totalTrueAmount]
}

test('a price that can’t be had is asked for at each 结算, and the cashier once for each shop whether the retail price will do', async () => {
  isRefused = true
  choose()
  expect(await settle(false)).toEqual([[AT_RETAIL], false, '100.00'])
  expect(await settle(true)).toEqual([[AT_RETAIL], true, '100.00'])
  sale.settlement.closeSalesForm()
  expect(await settle(true)).toEqual([[], true, '100.00'])
  sale.settlement.closeSalesForm()
  sale.header.update({ depot: { val: 6, text: '仓库', storeId: 2 } })
  expect(await settle(false)).toEqual([[AT_RETAIL], false, '100.00'])
  isRefused = false
  expect(await settle(true)).toEqual([[], true, '80.00'])
})

test('goods whose price is set by hand need none', async () => {
  isRefused = true
  choose((sku) => setByHand(sku, { truePrice: '70.00' }))
  expect(await settle(false)).toEqual([[], true, '70.00'])
})

test('where the prices of another shop can’t be had, those in the cart are asked about', async () => {
  await sale.cartPrices.addSingleSkuToCart(shirt)
  isRefused = true
  sale.header.update({ depot: { val: 6, text: '仓库', storeId: 2 } })
  await sale.cartPrices.refreshCart()
  expect(await settle(false)).toEqual([[AS_BEFORE], false, '90.00'])
  isRefused = false
  expect(await settle(false)).toEqual([[], true, '80.00'])
})
