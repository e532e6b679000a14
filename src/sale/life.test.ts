import { effectScope, type EffectScope, nextTick, ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { emit } from '@/core/base/events'
import * as messages from '@/core/base/messages'
import { openPage } from '@/core/base/pages/navigation'
import { httpRequest } from '@/core/base/backend/request'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { renewWindow } from '@/core/base/kept/windows'
import { couponRecord } from '@/core/trade/vouchers'
import { soldPieces } from '@/devices/rfid/soldTags'
import { sentSales } from './payment/sentSales'
import { createSale, type Sale } from './sale'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/messages', async (original) => ({
  ...(await original<object>()),
  confirmed: vi.fn(),
  asked: vi.fn(),
  showText: vi.fn()
}))
vi.mock('@/core/base/log')

const WAREHOUSE = { val: 5, text: '一号仓', storeId: 1, status: 1 }
const MEMBER = { id: 3, clientName: '王芳', balance: '-20', userId: 8, salerName: '小李' }

let scope: EffectScope
let sale: Sale
/** A new register over the same storage, as after a reload. */
async function open(answer = true) {
  scope?.stop()
  renewWindow()
  vi.mocked(messages.confirmed).mockResolvedValue(answer)
  scope = effectScope()
  sale = scope.run(createSale)!
  await sale.life.init()
}
const shirt = { id: 1, goodId: 1, goodsSn: 'A', name: '衬衫', colorId: 1, sizeId: 1, retailPriceArea: 100 }
const setting = (configKey: string, configValue: string) =>
  appStore.commit('user/SET_COMPANY_CONFIG', { companyConfigList: [{ configKey, configValue }] } as never)

beforeEach(async () => {
  scope?.stop()
  localStorage.clear()
  ServerConfig.rfidDeviceEnabled = false
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await appStore.dispatch('user/reset')
  appStore.commit('storehouse/SET_STOREHOUSE_LIST_FOR_ORDER', [WAREHOUSE])
  appStore.commit('comStore/SET_ALL_COMSTORE_LIST', [{ id: 1, status: 1 }] as never)
  vi.mocked(httpRequest).mockImplementation(async ({ url }) =>
    url.includes('clientGet') ? ({ statusCode: 1, objClient: MEMBER } as never) : ({ statusCode: 1 } as never)
  )
})

test('a register takes the only warehouse and the walk-in customer', async () => {
  await open()
  expect(sale.header.storehouse.value).toMatchObject({ val: 5, storeId: 1 })
  expect(sale.customer.label.value).toBe('散客')
})

test('who has sold last, even at another till, sells the next one too; whoever was chosen or has begun to sell stays', async () => {
  const companyConfigList = [
    { configKey: 'orderDefaultSaler', configValue: '3' },
    { configKey: 'saleMultiSelectSaler', configValue: '1' }
  ]
  appStore.commit('user/SET_COMPANY_CONFIG', { companyConfigList } as never)
  const people = [5, 6, 7].map((val) => ({ val, text: '', status: 1 }))
  appStore.commit('saler/getSaleSalerList', { optionList: people } as never)
  async function sellers(...ids: number[]) {
    const configValue = JSON.stringify({ val: ids[0], text: '', multiSalerInfo: ids.map((val) => ({ val, text: '' })) })
    const several = { configKey: 'wholesaleOrderMultiSelectSaler', configValue: '1' }
    appStore.commit('user/SET_USER_CONFIGS', [several, { configKey: 'lastSaleOrder.saler', configValue }])
    await nextTick()
    return sale?.settlement.salers.selectedSalers.value.map(({ id }) => id)
  }
  await open()
  for (const ids of [[5], [6, 7], [7, 5], [6]]) expect(await sellers(...ids)).toEqual(ids)
  await sale.cartPrices.addSingleSkuToCart(shirt)
  expect(await sellers(5)).toEqual([6])
  sale.settlement.salers.handleSelectSalerConfirm({ selectedSalers: [{ id: 7, name: '', rate: 100 }] })
  sale.cart.removeCartSku(sale.cart.cartList.value[0]!.skuList[0]!)
  expect(await sellers(6)).toEqual([7])
})

test('who has left is credited with nothing, though the staff is listed only after the register has opened', async () => {
  appStore.commit('saler/getSalerList', {})
  const companyConfigList = [{ configKey: 'orderDefaultSaler', configValue: '3' }]
  appStore.commit('user/SET_COMPANY_CONFIG', { companyConfigList } as never)
  const configValue = JSON.stringify({ val: 6, text: '周婷' })
  appStore.commit('user/SET_USER_CONFIGS', [{ configKey: 'lastSaleOrder.saler', configValue }])
  await open()
  const credited = () => sale.header.orderDetail.value.saler.id
  expect(credited()).toBe(6)
  appStore.commit('saler/getSalerList', { optionList: [{ val: 6, text: '周婷', status: 0 }] } as never)
  await nextTick()
  expect(credited()).not.toBe(6)
})

test('who has left shares no sale that has begun before the staff was listed', async () => {
  appStore.commit('saler/getSalerList', {})
  appStore.commit('saler/getSaleSalerList', {})
  setting('saleMultiSelectSaler', '1')
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  const selectedSalers = [6, 7, 8].map((id) => ({ id, name: '', rate: id === 6 ? 40 : 30 }))
  sale.settlement.salers.handleSelectSalerConfirm({ selectedSalers })
  appStore.commit('saler/getSalerList', { optionList: [{ val: 6, text: '周婷', status: 0 }] } as never)
  await nextTick()
  sale.settlement.salers.shareAsInForm()
  const { saler, salerInfo = '' } = sale.header.orderDetail.value
  expect([saler.id, JSON.parse(salerInfo)]).toMatchObject([
    7,
    [
      { salerId: 7, rate: 50 },
      { salerId: 8, rate: 50 }
    ]
  ])
})

test.each([
  ['goes to whom the company credits', undefined, 6],
  ['stays with whoever was chosen by hand', [{ id: 7, name: '', rate: 100 }], 7]
])('a sale that has begun before any settings %s', async (_what, selectedSalers, seller) => {
  const staff = { optionList: [6, 7].map((val) => ({ val, text: '', status: 1 })) } as never
  appStore.commit('saler/getSalerList', staff)
  appStore.commit('saler/getSaleSalerList', staff)
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  if (selectedSalers) sale.settlement.salers.handleSelectSalerConfirm({ selectedSalers })
  setting('orderDefaultSaler', '3')
  await nextTick()
  const configValue = JSON.stringify({ val: 6, text: '' })
  appStore.commit('user/SET_USER_CONFIGS', [{ configKey: 'lastSaleOrder.saler', configValue }])
  await nextTick()
  expect(sale.settlement.salers.selectedSalers.value).toMatchObject([{ id: seller }])
})

test('an unsold sale comes back after a reload, without what was put away, and only once it is wanted', async () => {
  await open()
  await sale.customerChoice.setClientDetail({ id: 3 })
  await sale.cartPrices.addSingleSkuToCart(shirt)
  await sale.cartPrices.addSingleSkuToCart({ ...shirt, goodsSn: 'B' })
  sale.cart.removeCartSku(sale.cart.cartList.value[1]!.skuList[0]!)
  vi.runAllTimers()

  await open(true)
  expect(sale.cart.cartList.value.map(({ goodsSn }) => goodsSn)).toEqual(['A'])
  expect(sale.customer.clientDetail.value).toMatchObject({ id: 3, balance: '20.00' })
  await open(false)
  expect(sale.cart.isEmpty.value).toBe(true)
  expect(sale.header.storehouse.value).toMatchObject({ val: 5 })
  await open(true)
  expect(sale.cart.isEmpty.value).toBe(true)
})

test.each([
  ['is offered as soon as it is there again', undefined, 'A'],
  ['takes the place of no piece that is being looked up', { ...shirt, goodsSn: 'B' }, 'B']
])('an unsold sale that a power cut had taken %s', async (_what, scanned, goodsSn) => {
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  vi.runAllTimers()
  const stored = { ...localStorage }
  localStorage.clear()
  await open()
  expect(sale.cart.isEmpty.value).toBe(true)
  if (scanned) void sale.lookups.track(nextTick().then(() => sale.cartPrices.addSingleSkuToCart(scanned)))
  Object.assign(localStorage, stored)
  emit('workPutBack')
  await vi.waitFor(() => expect(sale.cart.cartList.value).toMatchObject([{ goodsSn }]))
  await sale.lookups.allAnswered()
  expect(sale.cart.cartList.value).toMatchObject([{ goodsSn }])
})

test('an unsold sale that was paid for while the cashier was asked about it doesn’t come back, which is told', async () => {
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  vi.runAllTimers()
  scope.stop()
  renewWindow()
  vi.mocked(messages.confirmed).mockImplementation(async () => {
    localStorage.clear()
    return true
  })
  scope = effectScope()
  sale = scope.run(createSale)!
  await sale.life.init()
  expect(sale.cart.isEmpty.value).toBe(true)
  expect(messages.showText).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('已收款'), 4000)
})

test('whoever gives up an order of another warehouse goes on in that of the till', async () => {
  const other = { val: 6, text: '二号仓', storeId: 2, status: 1 }
  appStore.commit('storehouse/SET_STOREHOUSE_LIST_FOR_ORDER', [WAREHOUSE, other])
  await open()
  sale.header.chooseDepot(WAREHOUSE)
  sale.header.update({ depot: other })
  await sale.cartPrices.addSingleSkuToCart(shirt)
  vi.runAllTimers()
  await open(false)
  expect(sale.header.storehouse.value).toMatchObject({ val: 5 })
})

const addLate = () => sale.cartPrices.addSingleSkuToCart({ ...shirt, goodsSn: 'B' })
test.each<[string, () => unknown, string[], { id: number }?]>([
  ['a piece that still owes its price at a reload gets it, and the others keep theirs', addLate, ['60.00', '90.00']],
  ['those in promotions, too', addLate, ['60.00', '90.00'], { id: 7 }],
  [
    'what a new member wasn’t to change stays over a reload, too',
    () => {
      vi.mocked(messages.confirmed).mockResolvedValue(false)
      return sale.customerChoice.setClientDetail({ id: 3 })
    },
    ['60.00']
  ]
])('%s', async (_, begin, expected, promotionActivity) => {
  const answer = vi.mocked(httpRequest).getMockImplementation()!
  let isLate = false
  vi.mocked(httpRequest).mockImplementation(async (request) => {
    if (!request.url.includes('getClientWithPrices')) return answer(request)
    if (isLate) await new Promise(() => {})
    return { statusCode: 1, goodsPricesList: ['A', 'B'].map((goodsSn) => ({ goodsSn, storePrice: 90 })) } as never
  })
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  // As held orders bring them.
  const agreed = { price: '90.00', truePrice: '60.00', ...(promotionActivity && { promotionActivity }) }
  sale.cart.change(([line]) => [{ ...line!, skuList: [{ ...line!.skuList[0]!, ...agreed }] }])
  isLate = true
  void begin()
  await vi.advanceTimersByTimeAsync(100)
  isLate = false
  await open()
  await sale.cartPrices.allPriced()
  const prices = sale.cart.cartList.value.flatMap(({ skuList }) => skuList.map(({ truePrice }) => truePrice))
  expect(prices).toEqual(expected)
})

test('after a reload the next customer is served from where the till was, whatever this user chose on another', async () => {
  const other = { val: 6, text: '二号仓', storeId: 2, status: 1 }
  appStore.commit('storehouse/SET_STOREHOUSE_LIST_FOR_ORDER', [WAREHOUSE, other])
  await open()
  await sale.warehouse.setStorehouse(WAREHOUSE as never)
  await sale.cartPrices.addSingleSkuToCart(shirt)
  vi.runAllTimers()
  const configValue = JSON.stringify(other)
  appStore.commit('user/SET_USER_CONFIGS', [{ configKey: 'wholesaleOrdersList.depot', configValue }])
  await open(true)
  expect(sale.header.storehouse.value).toMatchObject({ val: 5 })
  await sale.life.resetSaleData()
  expect(sale.header.storehouse.value).toMatchObject({ val: 5 })
})

test('a payment that may have been booked is named before its sale is put away', async () => {
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  const lost = () => Promise.reject(new Error('no network'))
  await sentSales.send(sale.payment.present([]), lost, () => ({ end: 'booked' }))
  const named = expect.objectContaining({ message: expect.stringMatching(/\d\d:\d\d 收银￥100.00/) })

  vi.mocked(messages.confirmed).mockClear()
  await open(false)
  expect(messages.confirmed).toHaveBeenLastCalledWith(named)
  expect(sentSales.of(sale.identity.saleId.value)).toHaveLength(1)
  vi.mocked(messages.confirmed).mockResolvedValueOnce(true)
  await sale.life.clearAllData()
  expect(messages.confirmed).toHaveBeenLastCalledWith(named)
  expect(sale.cart.isEmpty.value).toBe(false)

  vi.mocked(messages.confirmed).mockResolvedValue(true)
  await sale.life.clearAllData()
  await open()
  expect(sale.cart.isEmpty.value).toBe(true)
})

test.each(['清空', '忽略'])('whoever puts a sale away says whether its tags are sold: %s', async (way) => {
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  const lost = () => Promise.reject(new Error('no network'))
  const soldTags = [{ skuCode: 'A-1', unicode: 'U1' }]
  await sentSales.send({ ...sale.payment.present([]), soldTags }, lost, () => ({ end: 'booked' }))
  vi.runAllTimers()
  vi.mocked(messages.asked).mockReset().mockResolvedValue('yes')
  if (way === '清空') await sale.life.clearAllData()
  else {
    vi.mocked(messages.confirmed).mockResolvedValueOnce(false)
    await open()
  }
  await Promise.resolve()
  expect(messages.asked).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title: '这一单已经入账了吗？' }))
  expect([sale.cart.isEmpty.value, soldPieces().includes('U1'), sentSales.all()]).toEqual([true, true, []])
})

test('a tag that was read for a piece in the cart outlives a reload, though the cart is as it was', async () => {
  ServerConfig.rfidDeviceEnabled = true
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  await nextTick()
  vi.runAllTimers()
  const read = async () => {
    sale.rfid.restoreUnicodes({ unicodeMap: [['U1', 'S', { epc: '', goodsSn: 'A', colorId: 1, sizeId: 1 }]] })
    await nextTick()
    vi.runAllTimers()
  }
  await read()
  await open()
  expect(sale.rfid.soldTags()).toEqual([{ skuCode: 'S', unicode: 'U1' }])
  await read()
  // The reader tells of it again and again: that is no reason to write the copy anew.
  localStorage.removeItem('backupSaleOrder')
  await read()
  expect(localStorage.backupSaleOrder).toBeUndefined()
})

test('what has come right before the sale form opens outlives a reload there', async () => {
  await open()
  const add = () => sale.cartPrices.addSingleSkuToCart(shirt)
  await add()
  await nextTick()
  vi.runAllTimers()
  await add()
  await sale.settlement.toSalesForm()
  vi.runAllTimers()
  expect(sale.panels.isFormShown.value).toBe(true)
  await open()
  expect(sale.cart.totalCount.value).toBe(2)
})

test.each(['before the question', 'while it is open'])(
  'a login that ends %s leaves the unsold sale as it was',
  async (when) => {
    await open()
    await sale.cartPrices.addSingleSkuToCart(shirt)
    vi.runAllTimers()
    scope.stop()
    renewWindow()
    vi.mocked(messages.confirmed).mockReset()
    const signedOut = () => appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 99 } } as never)
    vi.mocked(messages.confirmed).mockImplementation(async () => (signedOut(), false))
    scope = effectScope()
    sale = scope.run(createSale)!
    const beginning = sale.life.init()
    if (when === 'before the question') signedOut()
    await beginning
    expect(messages.confirmed).toHaveBeenCalledTimes(when === 'while it is open' ? 1 : 0)
    await appStore.dispatch('user/reset')
    await open()
    expect(sale.cart.cartList.value).toHaveLength(1)
  }
)

test('忽略 gives up no sale whose voucher the platform has redeemed: it is back, to be paid or held', async () => {
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  const certificateList = [{ certificateId: 'C1', verifyId: 'V1' }]
  const used = couponRecord({ orderId: 'D1', certificateList } as never, { quantity: 1, maxQuantity: 1 })
  sale.vouchers.couponMap.value = new Map([['D1', used]])
  vi.runAllTimers()
  for (const _reload of [1, 2]) {
    await open(false)
    expect(sale.cart.cartList.value.map(({ goodsSn }) => goodsSn)).toEqual(['A'])
    expect(sale.vouchers.hasVerifiedCoupons()).toBe(true)
    vi.runAllTimers()
  }
})

test('while 清空 asks, nothing comes into the cart', async () => {
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  vi.mocked(messages.confirmed).mockImplementation(async () => {
    sale.scanning.searchGoodsByScan('6900000010013')
    return false
  })
  await sale.life.clearAllData()
  expect(sale.scanning.waitScanBarcode.value.size).toBe(0)
  expect(sale.panels.mayChange()).toBe(true)
})

test('until the unsold sale has been answered for, nothing takes its place; a full storage keeps the copy before', async () => {
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  vi.runAllTimers()
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  await sale.cartPrices.addSingleSkuToCart({ ...shirt, goodsSn: 'B' })
  vi.runAllTimers()
  expect(sale.cart.cartList.value).toHaveLength(2)
  full.mockRestore()

  // The warehouses are slow, the scanner isn't; the user looks at another page meanwhile.
  scope.stop()
  renewWindow()
  appStore.commit('storehouse/SET_STOREHOUSE_LIST_FOR_ORDER', [])
  let answer: (reply: object) => void = () => {}
  vi.mocked(httpRequest).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  vi.mocked(messages.confirmed).mockClear().mockResolvedValue(true)
  scope = effectScope()
  sale = scope.run(createSale)!
  const ready = [sale.life.init(), sale.life.init()]
  expect(sale.panels.mayChange()).toBe(false)
  answer({ statusCode: 1 })
  await Promise.all(ready)
  expect(messages.confirmed).toHaveBeenCalledOnce()
  expect(sale.panels.mayChange()).toBe(true)
  expect(sale.cart.cartList.value.map(({ goodsSn }) => goodsSn)).toEqual(['A'])
  // No list says that it is out of use.
  expect(sale.header.storehouse.value).toMatchObject({ val: 5 })
})

test('a member and a coupon that another page hands over are chosen once the register is ready', async () => {
  const coupon = { couponCode: 'C1', couponName: '满100减10' }
  vi.mocked(httpRequest).mockImplementation(async ({ url }) => {
    if (url.includes('clientGet')) return { statusCode: 1, objClient: MEMBER } as never
    return { statusCode: 1, ...(/coupon/i.test(url) && { object: [coupon] }) } as never
  })
  openPage('CashRegister', { client: { id: 3 }, coupon: { couponCode: 'C1' } })
  await open()
  sale.panels.toggleMemberPicker()
  await sale.handedOver.take({ isShown: () => true })
  expect(sale.panels.memberPickerVisible.value).toBe(false)
  expect(sale.customer.clientDetail.value.id).toBe(3)
  expect(sale.customerChoice.currentCheckCoupon.value).toEqual(coupon)
})

test.each(['', 'first', 'last'])(
  'who may not choose members sells to walk-ins where a sale starts with %o',
  async (first) => {
    const companyConfigList = [
      { configKey: 'orderDefaultClient', configValue: first },
      { configKey: 'orderIndividualTraveler', configValue: '1' }
    ]
    appStore.commit('user/SET_COMPANY_CONFIG', { companyConfigList } as never)
    await open()
    expect(sale.customer.isChosen.value).toBe(true)
    appStore.commit('user/SET_USER_LOGIN_INFO', { accessResource: ['clientView'] } as never)
    await open()
    expect(sale.customer.isChosen.value).toBe(false)
  }
)

test('a sale that had nobody to be sold to can be sold after a reload, once the company sells to walk-ins', async () => {
  const allow = (configValue: string) =>
    appStore.commit('user/SET_COMPANY_CONFIG', {
      companyConfigList: [
        { configKey: 'orderDefaultClient', configValue: '' },
        { configKey: 'orderIndividualTraveler', configValue }
      ]
    } as never)
  allow('0')
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  vi.runAllTimers()
  expect(sale.customer.isChosen.value).toBe(false)
  allow('1')
  await open()
  expect(sale.cart.cartList.value).toHaveLength(1)
  expect(sale.customer.isChosen.value).toBe(true)
})

test('the next sale starts with the last member at once, however long it takes to remember them', async () => {
  setting('orderDefaultClient', 'last')
  appStore.commit('user/SET_USER_CONFIGS', [])
  await open()
  const answered = vi.mocked(httpRequest).getMockImplementation()!
  vi.mocked(httpRequest).mockImplementation((request) =>
    request.url.includes('saveOrUpdateUserConfig') ? new Promise(() => {}) : answered(request)
  )
  await sale.life.finish(() => sale.customerChoice.saveLastMember(MEMBER))
  expect(sale.customer.label.value).toBe('王芳')
})

test("the member's salesperson sells where the company wants it so, until the sale has ended", async () => {
  setting('orderDefaultSaler', '1')
  await open()
  await sale.customerChoice.setClientDetail({ id: 3 })
  expect(sale.header.orderDetail.value.saler).toEqual({ id: 8, name: '小李' })
  await sale.life.finish(async () => {})
  expect(sale.header.orderDetail.value.saler).toEqual({ id: '', name: '' })
  expect(sale.customer.label.value).toBe('散客')
})

const OTHER = { val: 6, text: '二号仓', storeId: 1, status: 1 }
const closed = { ...WAREHOUSE, status: 0 }
test.each<[string, object[], number | undefined, string | undefined]>([
  ['closed, with one other', [closed, OTHER], 6, '仓库“一号仓”已停用或删除，已改为“二号仓”'],
  [
    'deleted, with several others',
    [OTHER, { ...OTHER, val: 7 }],
    undefined,
    '仓库“一号仓”已停用或删除，请重新选择仓库'
  ],
  ['a list that has not come', [], 5, undefined]
])('at its next showing the register lets go of a warehouse: %s', async (_name, list, val, notice) => {
  await open()
  const isShown = ref(false)
  scope.run(() => sale.warehouse.watchList(() => isShown.value))
  const say = vi.spyOn(messages, 'showText')
  say.mockClear()
  vi.mocked(httpRequest).mockClear()
  // What is being settled keeps its own.
  sale.panels.mainContentType.value = 'form'
  vi.mocked(httpRequest).mockImplementation(async ({ url }) =>
    url.includes('allStorehouse') ? (list as never) : ({ statusCode: 1 } as never)
  )
  isShown.value = true
  await sale.warehouse.renewLists()
  await nextTick()
  expect(sale.header.storehouse.value?.val).toBe(5)

  sale.panels.mainContentType.value = 'goods'
  await nextTick()
  expect(sale.header.storehouse.value?.val).toBe(val)
  expect(say.mock.calls[0]?.[0]).toBe(notice)
  expect(vi.mocked(httpRequest).mock.calls.some(([{ url }]) => url.includes('saveOrUpdateUserConfig'))).toBe(false)
})

test('a warehouse that is only this user’s no longer stays with its sale', async () => {
  await open()
  const isShown = ref(true)
  scope.run(() => sale.warehouse.watchList(() => isShown.value))
  vi.mocked(httpRequest).mockImplementation(async ({ url, params }) => {
    if (!url.includes('allStorehouse')) return { statusCode: 1 } as never
    return (params && 'filterComStore' in params ? [OTHER] : [OTHER, { ...WAREHOUSE, status: 1 }]) as never
  })
  await sale.warehouse.renewLists()
  await nextTick()
  expect(sale.header.storehouse.value?.val).toBe(5)
})

test('the warehouse that was chosen last is taken as soon as the user’s settings say which', async () => {
  appStore.commit('storehouse/SET_STOREHOUSE_LIST_FOR_ORDER', [WAREHOUSE, OTHER])
  await open()
  scope.run(() => sale.warehouse.watchList(() => true))
  expect(sale.header.storehouse.value).toBe(null)
  const configValue = JSON.stringify({ val: 6 })
  appStore.commit('user/SET_USER_CONFIGS', [{ configKey: 'wholesaleOrdersList.depot', configValue }])
  await nextTick()
  expect(sale.header.storehouse.value?.val).toBe(6)
})

test('an unsold sale whose quantities are texts has numbers again', async () => {
  await open()
  await sale.cartPrices.addSingleSkuToCart(shirt)
  vi.runAllTimers()
  scope.stop()
  localStorage.backupSaleOrder = localStorage.backupSaleOrder.replaceAll('"quantity":1', '"quantity":"1"')
  await open(true)
  await sale.cartPrices.addSingleSkuToCart(shirt)
  expect(sale.cart.totalCount.value).toBe(2)
})
