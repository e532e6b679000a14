import { effectScope, nextTick } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { ServerConfig } from '@/core/base/serverConfig'
import { cartLine } from '@/test/carts'
import { followDocument } from '../payment/followDocument'
import { createSale, type Sale } from '../sale'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/log')

let sale: Sale
const SKU = { goodsSn: 'A', colorId: 1, sizeId: 1 }
const line = (quantity: number, more = {}) => cartLine({ ...SKU, price: '10.00', quantity, ...more })
const sold = () => sale.rfid.soldTags().map(({ unicode }) => unicode)

beforeEach(async () => {
  vi.mocked(httpRequest).mockResolvedValue({ statusCode: 1 } as never)
  ServerConfig.rfidDeviceEnabled = true
  sale = effectScope().run(createSale)!
  // Tapped goods have no bar code of their own.
  sale.cart.change(() => [line(3)])
  sale.rfid.restoreUnicodes({
    unicodeMap: ['U1', 'U2', 'U3'].map((unicode) => [unicode, 'S', { epc: '', ...SKU }])
  })
  await nextTick()
})

test('as many tags are sold as pieces of their colour and size', async () => {
  sale.cart.change(() => [line(2), line(5, { sizeId: 2 })])
  await nextTick()
  expect(sold()).toEqual(['U1', 'U2'])
  expect(sale.rfid.missingCodes().map(({ skuList }) => skuList[0]!.sizeId)).toEqual([2])
  sale.cart.clear()
  await nextTick()
  expect([sold(), sale.rfid.missingCodes()]).toEqual([[], []])
})

test('goods that came after the payment keep their tags for the next sale', async () => {
  const payment = { ordersSn: 'LS1', soldTags: sale.rfid.soldTags().slice(0, 2) }
  sale.rfid.sold(payment)
  followDocument({ ...payment, payAmountList: [] } as never)
  sale.cart.change(() => [line(1)])
  await nextTick()
  expect(sold()).toEqual(['U3'])
  expect(vi.mocked(httpRequest)).toHaveBeenCalledWith(
    expect.objectContaining({ data: expect.objectContaining({ thirdNum: 'DLS1', unicodes: payment.soldTags }) })
  )
})
