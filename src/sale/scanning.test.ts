import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { appStore } from '@/core/store'
import { addReadGoods } from './rfid/readGoods'
import { createSale, type Sale } from './sale'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/log')
vi.mock('@/devices/sound')

const shirt = { id: 1, goodId: 1, goodsSn: 'A', name: '衬衫', colorIds: '1,2', sizeIds: '1', retailPriceArea: 100 }
const label = (skuBarCode: string, skuColorId?: number) => ({
  ...shirt,
  isUnique: true,
  skuBarCode,
  skuColorId,
  skuSizeId: 1
})
const GOODS: Record<string, object> = {
  white: label('white', 1),
  stopped: label('stopped', 8),
  colourless: label('colourless'),
  strange: label('strange', 9),
  socks: { ...label('socks', 0), goodsSn: 'B', colorIds: '0', sizeIds: '0', skuSizeId: 0 },
  A: shirt
}

let sale: Sale
let stock: number
/** How the lookups of prices end, one after the other; without an entry, well. */
let prices: ('fails' | 'answers')[]
const setting = (configKey: string, configValue: string) => ({ configKey, configValue })
const settings = (...companyConfigList: object[]) =>
  appStore.commit('user/SET_COMPANY_CONFIG', { companyConfigList } as never)
const lines = () =>
  sale.cart.cartList.value.flatMap(({ skuList }) => skuList.map(({ colorName, quantity }) => [colorName, quantity]))
const failures = () =>
  [...sale.scanning.failScanBarcode.value].map(([code, { count, description, failType }]) => [
    code,
    count,
    description,
    failType
  ])
async function scan(...codes: string[]) {
  codes.forEach(sale.scanning.searchGoodsByScan)
  await sale.lookups.allAnswered()
}

beforeEach(async () => {
  await appStore.dispatch('user/reset')
  stock = 1
  prices = []
  const named = (id: number, name: string) => ({ id, name, status: 1 }) as never
  appStore.commit('color/getColors', [named(1, '白色'), named(2, '黑色')])
  appStore.commit('color/getstopUseColor', [named(8, '薄荷绿')])
  appStore.commit('size/getsizeArr', [named(1, 'M')])
  vi.mocked(httpRequest).mockImplementation(async ({ url, params }) => {
    const code = (params as { searchKey?: string } | undefined)?.searchKey
    if (code === 'refused') return { statusCode: 0, content: '系统繁忙' } as never
    if (code) return { optionList: [GOODS[code]].filter(Boolean) } as never
    if (url.includes('getGoodsStoredCountInfo')) return [{ colorId: 1, sizeId: 1, number: stock }] as never
    if (url.includes('getClientWithPrices') && prices.shift() === 'fails') throw new Error('no reply')
    return { statusCode: 1, goodsPricesList: [] } as never
  })
  sale = effectScope().run(createSale)!
  sale.customer.clientText.value = '散客'
  sale.header.update({ depot: { val: 5, text: '仓库', storeId: 1 } })
})

test.each([
  ['stopped', '单品【stopped衬衫】的颜色或尺码已停用', 'retry'],
  ['colourless', '单品【colourless衬衫】的颜色或尺码已停用', 'retry'],
  ['strange', '单品【strange衬衫】数据未同步', 'needSync'],
  ['nothing', '找不到nothing的商品', 'retry'],
  ['refused', '系统繁忙', 'retry']
])('%s', async (code, description, failType) => {
  await scan(code, code)
  expect(failures()).toEqual([[code, 2, description, failType]])
  expect(lines()).toEqual([])
})

test('a label adds its piece, an article number asks for colour and size', async () => {
  await scan('white')
  await scan('white')
  expect(lines()).toEqual([['白色', 2]])
  await scan('socks')
  await scan('A')
  expect(lines()).toEqual([
    ['白色', 2],
    ['均色', 1]
  ])
  expect(sale.skuPopup.visible.value).toBe(true)
  expect([...sale.scanning.successScanBarcode.value]).toEqual([
    ['white', 2],
    ['socks', 1],
    ['A', 1]
  ])
})

const shown = () => sale.skuPopup.visible.value && sale.skuPopup.goods.value?.goodsSn
const open = (goodsSn: string) => {
  const line = sale.cart.cartList.value.find((one) => one.goodsSn === goodsSn)!
  sale.skuPopup.showGoodsDetail(line, line.skuList[0])
}

test.each<[string, () => unknown, string]>([
  ['goods tapped in the panel', () => sale.skuPopup.selectGoods(shirt), 'A'],
  ['scanned goods that need their colour', () => scan('A'), 'A'],
  ['a row of the cart', () => open('A'), 'B'],
  ['a row in hand', () => [open('A'), sale.skuPopup.hold()], 'A'],
  ['a row that was changed', () => [open('A'), sale.skuPopup.touch()], 'A'],
  ['what was changed and put into the cart', () => [open('A'), sale.skuPopup.touch(), sale.skuPopup.decided()], 'B']
])('a piece is scanned over the popup, which shows %s', async (_, show, after) => {
  await scan('white')
  await show()
  await scan('socks')
  expect(shown()).toBe(after)
  // Another that needs its colour waits until it is closed.
  await scan('A')
  expect(shown()).toBe(after)
  sale.skuPopup.visible.value = false
  await vi.waitFor(() => expect(shown()).toBe('A'))
  expect(lines()).toEqual([
    ['白色', 1],
    ['均色', 1]
  ])
})

test('a piece that was scanned before the popup opened doesn’t take its place', async () => {
  await scan('white')
  sale.scanning.searchGoodsByScan('socks')
  open('A')
  await sale.lookups.allAnswered()
  expect([lines(), shown()]).toEqual([
    [
      ['白色', 1],
      ['均色', 1]
    ],
    'A'
  ])
})

test('a piece of the last sale that was only looked at isn’t on show for the next one', async () => {
  await scan('white')
  open('A')
  await sale.life.finish()
  expect(shown()).toBe(false)
})

test('who tries again and then settles the sale has the piece in it', async () => {
  await scan('strange')
  appStore.commit('color/getColors', [{ id: 9, name: '紫色', status: 1 }] as never)
  void sale.scanning.handleSyncAndRetry('strange')
  const unlock = sale.panels.lock('正在结算')
  await sale.cartPrices.allPriced()
  expect([lines(), failures()]).toEqual([[['紫色', 1]], []])
  // What is tried when it's too late stays on the list.
  await scan('nothing')
  unlock()
  await scan('nothing')
  sale.panels.lock('正在收银')
  sale.scanning.handleRetry('nothing')
  expect(failures()).toHaveLength(1)
})

test('where stock may not go below zero, only what is there is sold', async () => {
  settings(setting('saleNegativeStore', '0'))
  stock = 0
  await scan('white')
  expect([lines(), failures()]).toEqual([[], [['white', 1, '当前商品库存不足！', 'retry']]])
  stock = 1
  sale.scanning.handleRetry('white')
  await sale.lookups.allAnswered()
  expect([lines(), failures()]).toEqual([[['白色', 1]], []])
})

test('of pieces scanned at once, the one that gets through clears no failure of the others', async () => {
  prices = ['fails']
  await scan('white', 'white')
  expect([lines(), failures()]).toEqual([[], [['white', 2, '添加购物车失败', 'retry']]])
  const late = sale.scanning.trackScanBarcode('white')
  sale.scanning.trackScanBarcode('white').fail('添加购物车失败')
  late.success()
  expect(failures()).toEqual([['white', 1, '添加购物车失败', 'retry']])
})

test('a piece that is found when its customer has gone is nobody’s', async () => {
  sale.scanning.searchGoodsByScan('white')
  await sale.life.resetSaleData()
  await sale.lookups.allAnswered()
  expect([lines(), sale.scanning.waitScanBarcode.value.size]).toEqual([[], 0])
})

test('a gift is not the piece that is bought', async () => {
  await scan('white')
  sale.cart.change((list) =>
    list.map((line) => ({ ...line, skuList: line.skuList.map((sku) => ({ ...sku, isGift: 1 as const })) }))
  )
  await scan('white')
  expect(sale.cart.cartList.value.flatMap(({ skuList }) => skuList.filter(({ isGift }) => !isGift))).toHaveLength(1)
})

test.each([
  ['0', false, [['130000000000000000', 1, '找不到130000000000000000的商品', 'retry']]],
  ['1', true, []]
])('a payment code with fastPayment %s', async (fastPayment, isPayment, failed) => {
  settings(setting('fastPayment', fastPayment))
  appStore.commit('lhpay/onCheckOpenqBarpay', { isAppOpen: 1 } as never)
  vi.mocked(httpRequest).mockClear()
  await scan('130000000000000000')
  expect(failures()).toEqual(failed)
  const isSearched = ([{ url }]: [{ url: string }]) => url.includes('goodsScanSelect')
  expect(vi.mocked(httpRequest).mock.calls.some(isSearched)).toBe(!isPayment)
})

function takeCodes() {
  settings(setting('fastPayment', '1'), setting('orderIndividualTraveler', '1'))
  appStore.commit('lhpay/onCheckOpenqBarpay', { isAppOpen: 1 } as never)
}

test('the code that was scanned last pays', async () => {
  takeCodes()
  appStore.commit('user/SET_ACCOUNT_LIST', [{ id: 2, name: '扫码', settlementMethod: 'onlinePay' }])
  await scan('white')
  const answer = vi.mocked(httpRequest).getMockImplementation()!
  const paidWith: (string | null)[] = []
  vi.mocked(httpRequest).mockImplementation((request) => {
    const { url, data } = request
    if (url.includes('barpay')) paidWith.push(new URLSearchParams(String(data)).get('authCode'))
    if (!url.includes('getGoodsListStoredCountNew')) return answer(request)
    // Meanwhile the customer has got another code.
    sale.scanning.searchGoodsByScan('130000000000000002')
    return Promise.resolve([{ serialNo: '5-A-1-1', number: 1 }]) as never
  })
  sale.scanning.searchGoodsByScan('130000000000000001')
  await vi.waitFor(() => expect(paidWith).toEqual(['130000000000000002']))
})

test.each([
  ['at once', false],
  ['when their reader has stopped, if tags were read', true]
])('a payment code asks about missing prices %s', async (_, wereRead) => {
  takeCodes()
  const stopped = vi.spyOn(sale.rfid, 'stopAndApply')
  let isStopped: boolean | undefined
  vi.spyOn(messages, 'confirmed').mockImplementation(async () => {
    isStopped = stopped.mock.calls.length > 0
    return false
  })
  prices = Array(9).fill('fails')
  sale.rfid.state.roundScanned = wereRead
  sale.cart.change((list) => addReadGoods(list, [{ ...shirt, colorId: 1, sizeId: 1, rfidQuantity: 1 }], () => ''))
  sale.scanning.searchGoodsByScan('130000000000000001')
  await vi.waitFor(() => expect(isStopped).toBe(wereRead))
})

test('a sale waits for goods whose colour is still to be chosen', async () => {
  takeCodes()
  const paid = vi.spyOn(sale.payment, 'quickPayment')
  const isShown = (goodsSn: string) =>
    vi.waitFor(() => expect([sale.skuPopup.visible.value, sale.skuPopup.goods.value?.goodsSn]).toEqual([true, goodsSn]))
  await scan('white')
  await scan('A', '130000000000000001')
  await isShown('A')
  sale.skuPopup.visible.value = false

  // So it is when the answer comes after 结算.
  sale.scanning.searchGoodsByScan('A')
  await sale.settlement.toSalesForm()
  await isShown('A')
  expect([sale.panels.isFormShown.value, paid.mock.calls]).toEqual([false, []])
  sale.skuPopup.decided()
  await scan('130000000000000001')
  await vi.waitFor(() => expect(paid).toHaveBeenCalledOnce())
})
