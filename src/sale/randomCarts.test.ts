import { pick } from 'es-toolkit'
import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import type { RequestDescription } from '@/core/base/request'
import { loadBaseData } from '@/core/session/baseData'
import { appStore } from '@/core/store'
import { skuKey } from '@/core/trade/cart'
import { randomNumbers } from '@/core/trade/testCarts'
import type { SkuKey } from '@/core/trade/types'
import { signedIn } from '../../sandbox/backend.ts'
import { createSale, type Sale } from './sale'

/*
 * Pieces come and go, customers and warehouses change, and replies overtake each other or get lost: in the end every
 * piece costs what it costs in a new cart. RANDOM_CARTS=2000 tries more of them, RANDOM_SEED=7 others.
 */
const CARTS = Number(process.env.RANDOM_CARTS ?? 100)
const random = randomNumbers(Number(process.env.RANDOM_SEED ?? 1))
const whole = (below: number) => Math.floor(random() * below)
const oneOf = <T>(list: readonly T[]) => list[whole(list.length)]!

let backend: ReturnType<typeof signedIn>
let isNetworkBad: boolean

vi.mock('@/core/base/log')
vi.mock('@/core/base/request', async (original) => ({
  ...(await original<object>()),
  async httpRequest(request: RequestDescription) {
    const answer = await backend.ask(request)
    if (isNetworkBad) await new Promise((resolve) => setTimeout(resolve, whole(400)))
    if (isNetworkBad && whole(20) === 0) throw new Error('no reply')
    return answer
  }
}))

async function during<T>(work: Promise<T>): Promise<T> {
  let isOver = false
  const end = () => void (isOver = true)
  work.then(end, end)
  while (!isOver) await vi.advanceTimersByTimeAsync(50)
  return work
}

async function open() {
  localStorage.clear()
  const scope = effectScope()
  const sale = scope.run(createSale)!
  await during(sale.life.init())
  return { sale, scope }
}

function piece({ goodsSn, colorId = 0, sizeId = 0 }: Partial<SkuKey>) {
  const goods = backend.shop.goods.find((one) => one.goodsSn === goodsSn)!
  return { ...pick(goods, ['id', 'goodsSn', 'name', 'retailPriceArea']), goodId: goods.id, colorId, sizeId }
}
const skusOf = ({ cart }: Sale) => cart.cartList.value.flatMap(({ skuList }) => skuList)

const ACTIONS: ((sale: Sale) => unknown)[] = [
  ...Array.from({ length: 5 }, () => ({ cartPrices }: Sale) => {
    const { goodsSn, skus } = oneOf(backend.shop.goods)
    return cartPrices.addSingleSkuToCart(piece({ ...oneOf(skus), goodsSn }))
  }),
  ({ member }) => member.setClientDetail(oneOf([undefined, {}, ...backend.shop.members.slice(0, 12)])),
  ({ warehouse }) => warehouse.setStorehouse(oneOf([null, ...warehouse.enabledOrderStorehouses.value])),
  (sale) => skusOf(sale).length && sale.cart.removeCartSku(oneOf(skusOf(sale))),
  (sale) => skusOf(sale).length && sale.cartPrices.leavePromotions(new Set([oneOf(skusOf(sale))]))
]

const pricesOf = ({ cart }: Sale) =>
  cart.cartList.value
    .flatMap(({ clientPointState, skuList }) =>
      skuList.map((sku) => ({
        key: skuKey(sku),
        clientPointState,
        promotion: sku.promotionActivity?.id,
        ...pick(sku, ['quantity', 'price', 'truePrice', 'trueAmount', 'clientItemPrice', 'storePrice'])
      }))
    )
    .sort((one, other) => (one.key < other.key ? -1 : 1))

/** A new cart for the same customer from the same warehouse, with the same pieces in the same promotions. */
async function anew(sale: Sale) {
  const { sale: fresh, scope } = await open()
  const { id } = sale.customer.clientDetail.value
  await during(fresh.warehouse.setStorehouse(sale.header.storehouse.value as never))
  await during(fresh.member.setClientDetail(id ? { id } : sale.customer.isChosen.value ? {} : undefined))
  const skus = new Map(skusOf(sale).map((sku) => [skuKey(sku), sku]))
  for (const sku of skus.values())
    for (let count = 0; count < sku.quantity; count++) await during(fresh.cartPrices.addSingleSkuToCart(piece(sku)))
  const joined = (sku: SkuKey) => pick(skus.get(skuKey(sku))!, ['promotionActivity', 'promotionOptOut'])
  fresh.cart.change((list) =>
    list.map((line) => ({ ...line, skuList: line.skuList.map((sku) => ({ ...sku, ...joined(sku) })) }))
  )
  await during(fresh.cartPrices.updatePromotionListPrice(skusOf(fresh)))
  scope.stop()
  return fresh
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  isNetworkBad = false
  backend = signedIn()
  vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  for (const say of ['showText', 'showFail'] as const) vi.spyOn(messages, say).mockReturnValue()
  await appStore.dispatch('user/GetUserLoginInfo')
  await loadBaseData()
})
afterEach(() => void vi.useRealTimers())

test(`${CARTS} carts that have seen much are priced as new ones`, async () => {
  for (let number = 1; number <= CARTS; number++) {
    const { sale, scope } = await open()
    isNetworkBad = true
    for (let count = 3 + whole(10); count > 0; count--) {
      Promise.resolve(oneOf(ACTIONS)(sale)).catch(() => {})
      if (whole(2)) await vi.advanceTimersByTimeAsync(whole(600))
    }
    await vi.advanceTimersByTimeAsync(3000)
    isNetworkBad = false
    await during(sale.cartPrices.settled())
    expect(pricesOf(sale), `cart ${number}`).toEqual(pricesOf(await anew(sale)))
    scope.stop()
  }
})
