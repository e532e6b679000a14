import { AxiosError } from 'axios'
import { pick } from 'es-toolkit'
import { effectScope, nextTick, watch } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import { isSameId } from '@/core/base/ids'
import type { RequestDescription } from '@/core/base/backend/request'
import { loadBaseData } from '@/core/session/baseData'
import { appStore } from '@/core/store'
import { skuKey } from '@/core/trade/cart'
import type { SkuKey } from '@/core/trade/types'
import { deliverCode } from '@/devices/scanner/receivers'
import { type SkuDetail, useSkuDetail } from '@/register/sku/useSkuDetail'
import { useRegisterKeys } from '@/register/useRegisterKeys'
import { randomNumbers } from '@/test/carts'
import { signedIn } from '../../sandbox/backend.ts'
import { addReadGoods } from './rfid/readGoods'
import { createSale, type Sale } from './sale'

/*
 * Pieces come and go, hands change them, customers and warehouses change, and replies overtake each other or get lost: in
 * the end the cart holds what was put into it, what a hand has set is as it was set, and every piece costs what it costs in
 * a new cart. RANDOM_CARTS=2000 tries more of them, RANDOM_SEED=7 others.
 */
const CARTS = Number(process.env.RANDOM_CARTS ?? 100)
const random = randomNumbers(Number(process.env.RANDOM_SEED ?? 1))
const whole = (below: number) => Math.floor(random() * below)
const oneOf = <T>(list: readonly T[]) => list[whole(list.length)]!

let backend: ReturnType<typeof signedIn>
let isNetworkBad: boolean
let arePricesLate: boolean

vi.mock('@/core/base/log')
vi.mock('@/devices/sound')
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  async httpRequest(request: RequestDescription) {
    const answer = await backend.ask(request)
    if (arePricesLate && /Prices|BySku/.test(request.url))
      await new Promise((resolve) => setTimeout(resolve, whole(3000)))
    if (isNetworkBad) await new Promise((resolve) => setTimeout(resolve, whole(400)))
    if (isNetworkBad && whole(10) === 0) throw new AxiosError('no reply')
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
  const { sale, detail } = scope.run(() => {
    const made = createSale()
    useRegisterKeys(made)
    return { sale: made, detail: useSkuDetail(made) }
  })!
  await during(sale.life.init())
  return { sale, detail, scope }
}

function piece({ goodsSn, colorId = 0, sizeId = 0 }: Partial<SkuKey>) {
  const goods = backend.shop.goods.find((one) => one.goodsSn === goodsSn)!
  return { ...pick(goods, ['id', 'goodsSn', 'name', 'retailPriceArea']), goodId: goods.id, colorId, sizeId }
}
const skusOf = ({ cart }: Sale) => cart.cartList.value.flatMap(({ skuList }) => skuList)

/** What the cart should hold: pieces by SKU, each entry gone once its own look-up has failed; and discounts set by hand. */
let put: Map<string, { count: number }[]>
let discounts: Map<string, number>
let faults: string[]
/** Scans that have reached nobody yet. */
let scans: number
let hasOtherCustomer: boolean

function noteWhatIsPut(sale: Sale) {
  put = new Map()
  discounts = new Map()
  faults = []
  scans = 0
  hasOtherCustomer = false
  const add = sale.cartPrices.addSingleSkuToCart
  sale.cartPrices.addSingleSkuToCart = (goods) => {
    const piece = { count: 1 }
    put.set(skuKey(goods), [...(put.get(skuKey(goods)) ?? []), piece])
    const end = add(goods)
    end.catch(() => (piece.count = 0))
    return end
  }
  const search = sale.scanning.searchGoodsByScan
  sale.scanning.searchGoodsByScan = (code) => {
    scans--
    search(code)
  }
  const forget = (isEmpty: boolean) => {
    if (!isEmpty) return
    put.clear()
    discounts.clear()
  }
  watch(sale.cart.isEmpty, forget, { flush: 'sync' })
}

const pause = () => new Promise((resolve) => setTimeout(resolve, whole(600)))

const codeOf = ({ goodsSn, colorId, sizeId }: SkuKey) =>
  backend.shop.goods
    .find((one) => one.goodsSn === goodsSn)!
    .skus.find((sku) => isSameId(sku.colorId, colorId) && isSameId(sku.sizeId, sizeId))!.skuBarCode!

function scan(code = oneOf(oneOf(backend.shop.goods).skus).skuBarCode!) {
  scans++
  deliverCode(code)
}
/** The till is busy with something. */
function scanEarly() {
  const work = messages.whileBusy('', pause)
  scan()
  return work
}

/** A row is opened, or goods of the panel, and changed while answers and other pieces are on their way. */
async function editSku(sale: Sale, detail: SkuDetail) {
  const line = sale.cart.cartList.value.length && oneOf(sale.cart.cartList.value)
  if (!line || sale.skuPopup.visible.value) return
  const sku = oneOf(line.skuList)
  // What is scanned may be found when the popup is open.
  if (whole(2)) scan()
  if (!sale.skuPopup.showGoodsDetail(line, whole(3) ? sku : undefined)) return
  await nextTick()
  detail.select(pick(sku, ['colorId', 'sizeId']))
  const quantity = 1 + whole(5)
  detail.setQuantity(quantity)
  const before = put.get(skuKey(sku)) ?? []
  const there = before.filter(({ count }) => count)
  const discount = whole(2) && !detail.currentSku.value?.promotionActivity?.id ? 50 + whole(50) : undefined
  if (discount) detail.setPrices({ discount })
  if (whole(2)) scan(whole(2) ? codeOf(sku) : undefined)
  await pause()
  await nextTick()
  // Another warehouse asks for another choice.
  if (detail.selection.value.colorId !== undefined) {
    const since = (put.get(skuKey(sku)) ?? []).filter((piece) => !before.includes(piece))
    const shown = detail.currentSku.value!
    // Of tags and scans of one SKU, a failed look-up takes some out again: the popup can't tell which.
    const isUnsure = there.some(({ count }) => !count)
    const wanted = isUnsure ? shown.quantity : since.reduce((sum, { count }) => sum + count, quantity)
    const isSame = skuKey(shown) === skuKey(sku) && shown.quantity === wanted
    if (!isSame || (discount && shown.discount !== discount)) faults.push(`${skuKey(sku)} changed in the popup`)
    if (whole(4)) detail.addSkuToCart(true)
    if (!sale.skuPopup.visible.value) {
      put.set(skuKey(sku), [{ count: wanted }])
      if (discount) discounts.set(skuKey(sku), discount)
    }
  }
  sale.skuPopup.visible.value = false
}

function readTags({ cart, cartPrices }: Sale) {
  const { goodsSn, skus } = oneOf(backend.shop.goods)
  // Of scanned pieces, too, whose price isn't known yet.
  const waiting = cart.cartList.value.flatMap(({ skuList }) => skuList.filter(({ isProvisional }) => isProvisional))
  const sku = piece(waiting.length ? oneOf(waiting) : { ...oneOf(skus), goodsSn })
  const rfidQuantity = 1 + whole(3)
  put.set(skuKey(sku), [...(put.get(skuKey(sku)) ?? []), { count: rfidQuantity }])
  cart.change((list) => addReadGoods(list, [{ ...sku, rfidQuantity }], () => ''))
  cartPrices.refreshSoon({ reprice: false })
}

function removeRow(sale: Sale) {
  const [first] = skusOf(sale)
  if (!first) return
  sale.cart.removeCartSku(first)
  if (!skusOf(sale).includes(first)) {
    put.delete(skuKey(first))
    discounts.delete(skuKey(first))
  }
}

const ACTIONS: ((sale: Sale, detail: SkuDetail) => unknown)[] = [
  ...Array.from({ length: 4 }, () => ({ cartPrices }: Sale) => {
    const { goodsSn, skus } = oneOf(backend.shop.goods)
    return cartPrices.addSingleSkuToCart(piece({ ...oneOf(skus), goodsSn }))
  }),
  () => scan(),
  scanEarly,
  editSku,
  editSku,
  editSku,
  readTags,
  ({ customerChoice }) => {
    hasOtherCustomer = true
    return customerChoice.setClientDetail(oneOf([undefined, {}, ...backend.shop.members.slice(0, 12)]))
  },
  ({ warehouse }) => warehouse.setStorehouse(oneOf([null, ...warehouse.enabledOrderStorehouses.value])),
  removeRow,
  ({ life }) => whole(4) || life.clearAllData(),
  (sale) => skusOf(sale).length && sale.cartPrices.leavePromotions(new Set([oneOf(skusOf(sale))]))
]

const pricesOf = ({ cart }: Sale) =>
  cart.cartList.value
    .flatMap(({ clientPointState, skuList }) =>
      skuList.map((sku) => ({
        key: skuKey(sku),
        clientPointState,
        promotion: sku.promotionActivity?.id,
        ...pick(sku, ['quantity', 'price', 'discount', 'truePrice', 'trueAmount', 'clientItemPrice', 'storePrice'])
      }))
    )
    .sort((one, other) => (one.key < other.key ? -1 : 1))

/** A new cart for the same customer from the same warehouse, with the same pieces in the same promotions. */
async function anew(sale: Sale) {
  const { sale: fresh, scope } = await open()
  const { id } = sale.customer.clientDetail.value
  await during(fresh.warehouse.setStorehouse(sale.header.storehouse.value as never))
  await during(fresh.customerChoice.setClientDetail(id ? { id } : sale.customer.isChosen.value ? {} : undefined))
  const skus = new Map(skusOf(sale).map((sku) => [skuKey(sku), sku]))
  for (const sku of skus.values())
    for (let count = 0; count < sku.quantity; count++) await during(fresh.cartPrices.addSingleSkuToCart(piece(sku)))
  const joined = (sku: SkuKey) => pick(skus.get(skuKey(sku))!, ['promotionActivity', 'promotionOptOut', 'setByHand'])
  fresh.cart.change((list) =>
    list.map((line) => ({ ...line, skuList: line.skuList.map((sku) => ({ ...sku, ...joined(sku) })) }))
  )
  await during(fresh.cartPrices.updatePromotionListPrice(skusOf(fresh)))
  scope.stop()
  return fresh
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  isNetworkBad = arePricesLate = false
  backend = signedIn()
  vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  for (const say of ['showText', 'showFail'] as const) vi.spyOn(messages, say).mockReturnValue()
  await appStore.dispatch('user/GetUserLoginInfo')
  await loadBaseData()
})
afterEach(() => void vi.useRealTimers())

const serve = async () => {
  for (let number = 1; number <= CARTS; number++) {
    const { sale, detail, scope } = await open()
    noteWhatIsPut(sale)
    vi.mocked(messages.confirmed).mockImplementation(async ({ message }) => {
      if (message?.toString().includes('清空') && sale.panels.mayChange()) faults.push('goods may come while 清空 asks')
      return true
    })
    isNetworkBad = true
    const works: Promise<unknown>[] = []
    for (let count = 3 + whole(12); count > 0; count--) {
      works.push(Promise.resolve(oneOf(ACTIONS)(sale, detail)).catch(() => {}))
      if (whole(2)) await vi.advanceTimersByTimeAsync(whole(600))
    }
    await during(Promise.all(works))
    await vi.advanceTimersByTimeAsync(1)
    scan()
    isNetworkBad = false
    // The form opens once all of it is there; afterwards nothing comes in.
    void sale.scanning.handleRetryAll()
    await during(sale.settlement.toSalesForm())
    await during(sale.cartPrices.allPriced())
    const pricedCart = sale.cart.cartList.value
    await vi.advanceTimersByTimeAsync(3000)
    if (sale.panels.isFormShown.value) expect(sale.cart.cartList.value, `cart ${number}`).toBe(pricedCart)

    const about = `cart ${number}`
    expect([faults, scans], about).toEqual([[], 0])
    const counts = [...put].map(([key, pieces]) => [key, pieces.reduce((sum, { count }) => sum + count, 0)] as const)
    const held = skusOf(sale).map((sku) => [skuKey(sku), sku.quantity] as const)
    expect(new Map(held), about).toEqual(new Map(counts.filter(([, count]) => count)))
    if (!hasOtherCustomer)
      for (const [key, discount] of discounts)
        expect(skusOf(sale).find((sku) => skuKey(sku) === key)?.discount, `${about} ${key}`).toBe(discount)
    expect(pricesOf(sale), about).toEqual(pricesOf(await anew(sale)))
    scope.stop()
  }
}
// A busy machine takes its time.
const PATIENCE = 60_000 + CARTS * 1000
test(`${CARTS} carts that have seen much hold what was put into them, priced as new ones`, serve, PATIENCE)

/** Each hand knows what to press; the patient one has seen what comes of the press before. */
type Press = (sale: Sale, detail: SkuDetail) => unknown
function nextPress({ skuPopup, cart, promotions }: Sale, { currentSku }: SkuDetail): Press {
  if (skuPopup.visible.value) {
    const { id: colorId } = oneOf(skuPopup.colorList.value)
    const { id: sizeId } = oneOf(skuPopup.sizeList.value)
    const [quantity, discount] = [1 + whole(4), 50 + whole(50)]
    const mayBeCheaper = !currentSku.value?.promotionActivity?.id
    return oneOf<Press>([
      (_, detail) => detail.select({ colorId, sizeId }),
      (_, detail) => detail.setQuantity(quantity),
      (_, detail) => mayBeCheaper && detail.setPrices({ discount }),
      (_, detail) => detail.addSkuToCart(false),
      (_, detail) => detail.addSkuToCart(true)
    ])
  }
  const { goodsSn, skus } = oneOf(backend.shop.goods)
  const idsOf = (field: 'colorId' | 'sizeId') => [...new Set(skus.map((sku) => sku[field]))].join()
  const tile = { ...piece({ goodsSn }), colorIds: idsOf('colorId'), sizeIds: idsOf('sizeId') }
  const promotion = oneOf([{}, ...promotions.salesPromotionList.value])
  const place = whole(cart.cartList.value.length)
  const code = oneOf(skus).skuBarCode!
  const member = oneOf([{}, ...backend.shop.members.slice(0, 12)])
  return oneOf<Press>([
    (sale) => sale.skuPopup.selectGoods(tile),
    (sale) => sale.skuPopup.selectGoods(tile),
    ({ skuPopup, cart }) => {
      const line = cart.cartList.value[place]
      return line && skuPopup.showGoodsDetail(line, line.skuList[0])
    },
    () => deliverCode(code),
    (sale) => sale.customerChoice.setClientDetail(member),
    (sale) => void (sale.promotions.currentSelectPromotionActivity.value = promotion)
  ])
}

async function compare() {
  for (let number = 1; number <= CARTS; number++) {
    const presses: Press[] = []
    // Whether a new customer's prices are wanted.
    vi.mocked(messages.confirmed).mockResolvedValue(Boolean(whole(2)))
    const patient = await open()
    const from = patient.sale.header.storehouse.value as never
    for (let count = 3 + whole(10); count > 0; count--) {
      presses.push(nextPress(patient.sale, patient.detail))
      await during(Promise.resolve(presses.at(-1)!(patient.sale, patient.detail)))
      await during(patient.sale.cartPrices.allPriced())
      await during(vi.waitFor(() => expect(patient.detail.gettingPrice.value).toBe(false)))
    }
    const quick = await open()
    await during(quick.sale.warehouse.setStorehouse(from))
    arePricesLate = true
    for (const press of presses) {
      // A mask stops taps.
      while (messages.isMasked()) await vi.advanceTimersByTimeAsync(50)
      void press(quick.sale, quick.detail)
      await vi.advanceTimersByTimeAsync(50 + whole(800))
    }
    await during(quick.sale.cartPrices.allPriced())
    arePricesLate = false
    expect(pricesOf(quick.sale), `cart ${number}`).toEqual(pricesOf(patient.sale))
    patient.scope.stop()
    quick.scope.stop()
  }
}
test(`${CARTS} carts of cashiers who are quicker than the prices cost what they cost patient ones`, compare, PATIENCE)
