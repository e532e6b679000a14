import { pick } from 'es-toolkit'
import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { HeldOrderRow } from '@/api/register'
import type { RequestDescription } from '@/core/base/backend/request'
import { ORDER_STATE } from '@/core/base/constants'
import * as onDisk from '@/core/base/kept/onDisk'
import { renewWindow } from '@/core/base/kept/windows'
import { loadBaseData } from '@/core/session/baseData'
import { appStore } from '@/core/store'
import { couponRecord } from '@/core/trade/vouchers'
import { fetchScanData } from '@/devices/rfid/assistant'
import { soldPieces } from '@/devices/rfid/soldTags'
import type { Tag } from '@/devices/rfid/tags'
import { followSent } from '@/payments/sentList'
import * as messages from '@/core/base/messages'
import { hearMessages } from '@/test/messages'
import { signedIn } from '../../../sandbox/backend.ts'
import type { Sale as Sold } from '../../../sandbox/shop/types.ts'
import { createSale, type Sale } from '../sale'
import { openTagSales } from './sentSales'

/* Answers that come when the till has moved on. */

let backend: ReturnType<typeof signedIn>
/** What the backend says of a trade, whatever has become of it in the sandbox: it gives up the first for the second. */
const trades = new Map<string, string>()
let openQuestions = 0
let isOffline = false
vi.mock('@/core/base/log')
vi.mock('@/devices/printing/usePrint', () => ({ usePrint: () => ({ gotoPrint: async () => {} }) }))
vi.mock('@/devices/rfid/assistant', async (original) => ({
  ...(await original<object>()),
  callAssistant: async () => ({ ok: true, raw: { scanOpened: true } }),
  fetchScanData: vi.fn()
}))
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  async httpRequest(request: RequestDescription) {
    if (isOffline) throw new Error('no network')
    const { tradeSn = '' } = (request.params ?? {}) as { tradeSn?: string }
    if (!request.url.includes('queryTrade')) return backend.ask(request)
    const tradeStatus = trades.get(tradeSn)
    if (tradeStatus) return { statusCode: 1, object: { tradeSn, tradeStatus } }
    openQuestions++
    return backend.ask(request).finally(() => openQuestions--)
  }
}))

let scope = effectScope()
let sale: Sale
const said: string[] = []
const asked = vi.fn<(question: messages.Question) => Promise<boolean>>()
const pass = (ms = 1000) => vi.advanceTimersByTimeAsync(ms)
async function openRegister() {
  scope.stop()
  renewWindow()
  scope = effectScope()
  sale = scope.run(createSale)!
  const ready = sale.life.init()
  await pass(3000)
  await ready
}
const add = async (goodsSn: string) => {
  const goods = backend.shop.goods.find((one) => one.goodsSn === goodsSn)!
  const { colorId = 0, sizeId = 0 } = goods.skus[0]!
  const piece = { ...pick(goods, ['id', 'goodsSn', 'name', 'retailPriceArea']), goodId: goods.id, colorId, sizeId }
  void sale.cartPrices.addSingleSkuToCart(piece)
  await pass()
}
const code = (digit: number) => `13${'0'.repeat(15)}${digit}`
const pay = async (digit: number) => {
  void sale.payment.quickPayment(code(digit))
  await pass(2000)
}
const sold = () => backend.shop.documents.slice(before).filter((one) => one.kind === 'sale' && one.state === 2)
const lastTrade = () => backend.shop.trades.at(-1)!.sn
const pieces = () => sale.cart.cartList.value.flatMap(({ skuList }) => skuList.map(({ goodsSn }) => goodsSn))
let before = 0

beforeEach(async () => {
  vi.useFakeTimers()
  localStorage.clear()
  trades.clear()
  openQuestions = 0
  said.length = 0
  backend = signedIn()
  before = backend.shop.documents.length
  vi.spyOn(messages, 'confirmed').mockImplementation(asked.mockReset().mockResolvedValue(true))
  hearMessages((text) => said.push(text))
  await appStore.dispatch('user/GetUserLoginInfo')
  await loadBaseData()
  await openRegister()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

test('money that comes twice is named with both payments; the next sale stays as it is', async () => {
  await add('S1022')
  await pay(4)
  const first = lastTrade()
  trades.set(first, 'wait')
  sale.payment.phone.close()
  await pass()
  await pay(1)
  expect(asked).toHaveBeenLastCalledWith(expect.objectContaining({ title: '顾客可能仍在付款' }))
  expect(sold()).toHaveLength(1)
  await add('T1001')
  trades.set(first, 'success')
  await pass(10_000)
  const text = said.find((one) => one.startsWith('同一笔款项重复收到'))
  expect(text).toMatch(/扫码收款￥129.00.*扫码收款￥129.00/)
  expect(text).toContain('退还￥129.00')
  expect(pieces()).toEqual(['T1001'])
  expect(sale.header.orderDetail.value.ordersSn).toBeUndefined()
})

test('the till is free for the next customer as soon as one of two payments has gone through', async () => {
  await add('S1022')
  await pay(4)
  const first = lastTrade()
  trades.set(first, 'wait')
  sale.payment.phone.close()
  backend.makeTrouble({ path: 'barpay', answersLate: 20_000 })
  await pay(4)
  trades.set(first, 'success')
  await pass(6000)
  expect(sale.payment.phone.scanPayPopupVisible.value).toBe(false)
  await add('T1001')
  await pass(20_000)
  expect(pieces()).toEqual(['T1001'])
  expect(sale.panels.mayChange()).toBe(true)
  expect(sale.header.orderDetail.value.ordersSn).toBeUndefined()
})

test('a cart that has grown while the phone paid keeps what was added, and the till says what is still due', async () => {
  await add('S1022')
  await pay(2)
  sale.payment.phone.close()
  await add('T1001')
  await pass(10_000)
  expect(sold()).toHaveLength(1)
  expect(pieces()).toEqual(['T1001'])
  expect(said.join()).toContain('还需收取￥79.00')
  await pay(1)
  expect(sold().map((one) => one.sn)).toHaveLength(2)
  expect(pieces()).toEqual([])
})

test.each(['register', 'form'])(
  'a sale that is paid while its stock is checked is not sent again: %s',
  async (where) => {
    await add('S1022')
    await pay(2)
    sale.payment.phone.close()
    await pass(100)
    if (where === 'form') await Promise.race([sale.settlement.toSalesForm(), pass(3000)])
    const trade = lastTrade()
    backend.makeTrouble({ path: 'StoredCount', answersLate: 9000 })
    if (where === 'form') sale.payment.submitSalesForm()
    else void sale.payment.quickPayment(code(1))
    await pass(15_000)
    expect([sold().length, lastTrade(), sale.payment.confirmPopupVisible.value]).toEqual([1, trade, false])
    expect(said).toEqual([])
  }
)

test('who swaps a piece while the phone pays is told of both: what was paid for nothing, and what is due', async () => {
  await add('S1022')
  await pay(2)
  sale.payment.phone.close()
  await add('T1001')
  sale.cart.removeCartSku(sale.cart.cartList.value[0]!.skuList[0]!)
  await pass(10_000)
  expect(pieces()).toEqual(['T1001'])
  expect(said.join()).toMatch(/其中1件商品在付款后已从购物车移除.*还需收取￥79.00/)
})

test('once its last piece was taken out, the same goods are another sale', async () => {
  await add('S1022')
  await pay(2)
  sale.payment.phone.close()
  sale.cart.removeCartSku(sale.cart.cartList.value[0]!.skuList[0]!)
  await add('S1022')
  await pass(10_000)
  expect(sold()).toHaveLength(1)
  expect(pieces()).toEqual(['S1022'])
})

test('whoever comes after a customer whose payment was declined has a document of their own', async () => {
  await add('S1022')
  await pay(3)
  await pass(10_000)
  sale.payment.phone.close()
  await pass(100)
  expect(sale.header.orderDetail.value.ordersSn).toBeDefined()
  sale.cart.removeCartSku(sale.cart.cartList.value[0]!.skuList[0]!)
  await add('T1001')
  expect(sale.header.orderDetail.value.ordersSn).toBeUndefined()
})

test('an answer that names no end is asked about with its words before the sale is sent again', async () => {
  await add('S1022')
  backend.makeTrouble({ path: 'barpay', refusal: 'broken' })
  await pay(1)
  expect(said.join()).toContain('请让顾客查看手机')
  asked.mockResolvedValue(false)
  await pay(1)
  expect(asked).toHaveBeenLastCalledWith(expect.objectContaining({ title: '顾客可能已经付款' }))
  expect(sold()).toHaveLength(0)
})

test('a sale whose goods still wait in the warehouse is paid, though nobody has heard of it', async () => {
  await add('S1022')
  await pay(3)
  await pass(10_000)
  backend.makeTrouble({ path: 'barpay', lost: 'after' })
  await pay(1)
  Object.assign(backend.shop.documents.at(-1)!, { state: ORDER_STATE.TO_SHIP })
  await pay(1)
  expect(said.at(-1)).toContain('￥129.00已成功，无需重复收款')
  expect([asked.mock.calls, pieces()]).toEqual([[], []])
})

test('a document that was sold for another amount is no answer to what was sent for this one', async () => {
  await add('S1022')
  await pay(3)
  await pass(10_000)
  backend.makeTrouble({ path: 'barpay', lost: 'before' })
  await pay(1)
  Object.assign(backend.shop.documents.at(-1)!, { state: ORDER_STATE.SOLD, due: 7900 })
  await pay(1)
  expect([said.join(), pieces()]).toEqual([expect.not.stringContaining('已成功'), ['S1022']])
})

test('a phone that pays for less than its order holds by then: the rest is still due, which is told', async () => {
  await add('S1022')
  await pay(4)
  trades.set(lastTrade(), 'wait')
  sale.payment.phone.close()
  await add('T1001')
  void sale.heldOrders.holdOrShowHeld()
  await pass(3000)
  expect(pieces()).toEqual([])
  trades.set(lastTrade(), 'success')
  await pass(10_000)
  expect(said.join()).toContain('之后挂单的金额为￥208.00，还需向顾客收取￥79.00')
})

test('while an order is being held nothing else happens to it', async () => {
  await add('S1022')
  void sale.settlement.toSalesForm()
  await pass(3000)
  backend.makeTrouble({ path: 'SaveDraft', answersLate: 5000 })
  void sale.heldOrders.holdOrShowHeld()
  await pass()
  sale.payment.submitSalesForm()
  sale.settlement.cancelSalesForm()
  await pass()
  expect(sale.panels.isFormShown.value).toBe(true)
  expect(said.filter((text) => text === '正在挂单，请稍候')).toHaveLength(2)
  await pass(6000)
  expect([said.at(-1), pieces()]).toEqual(['挂单成功', []])
})

test('an order that is paid while it is taken back stays out of the cart', async () => {
  await add('S1022')
  await pay(2)
  sale.payment.phone.close()
  await pass(100)
  sale.cart.removeCartSku(sale.cart.cartList.value[0]!.skuList[0]!)
  const { sn: ordersSn, memberId: clientId } = backend.shop.documents.at(-1) as Sold
  backend.makeTrouble({ path: 'rice', answersLate: 9000, times: 2 })
  void sale.heldOrders.takeHeldOrder({ ordersSn, clientId } as HeldOrderRow)
  await pass(20_000)
  expect([sold().length, pieces(), sale.panels.busyWith.value]).toEqual([1, [], ''])
})

test('a sale that was rung up while the register opened is nobody else’s', async () => {
  localStorage.clear()
  scope.stop()
  renewWindow()
  backend.makeTrouble({ path: 'getCouponReceivedAmountConfig', answersLate: 20_000 })
  scope = effectScope()
  sale = scope.run(createSale)!
  sale.customer.clientText.value = '散客'
  const ready = sale.life.init()
  await pass()
  await add('S1022')
  await pay(1)
  await add('T1001')
  await pass(30_000)
  await ready
  expect(asked).not.toHaveBeenCalled()
  expect([sold().length, pieces()]).toEqual([1, ['T1001']])
})

test('a full storage stops no payment, and is told once', async () => {
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  for (const _customer of [1, 2]) {
    await add('S1022')
    await pay(1)
  }
  expect(sold()).toHaveLength(2)
  expect(said.filter((text) => text.includes('存储空间已满'))).toHaveLength(1)
  full.mockRestore()
})

test('what was paid while nobody was there is told at the next start, and only the rest is left unsold', async () => {
  await add('S1022')
  await pay(2)
  await add('T1001')
  const used = couponRecord({ orderId: 'D1', certificateList: [{}] } as never, { quantity: 1, maxQuantity: 1 })
  sale.vouchers.couponMap.value = new Map([['D1', used]])
  sale.header.update({ score: 100, scoreAmount: 1 })
  await pass()
  scope.stop()
  renewWindow()
  await pass(10_000)
  void followSent()
  await pass()
  expect(said.at(-1)).toMatch(/\d月\d+日 \d\d:\d\d 扫码收款￥129.00已成功/)
  await openRegister()
  expect(pieces()).toEqual(['T1001'])
  expect([sale.vouchers.couponMap.value.size, sale.header.orderDetail.value.score]).toEqual([0, 0])
})

test.each([5, 60, 360])(
  'so it is where the sale was taken back %i seconds before the network was there',
  async (seconds) => {
    await add('S1022')
    await pay(2)
    scope.stop()
    renewWindow()
    await pass(10_000)
    isOffline = true
    await openRegister()
    await pass(seconds * 1000)
    expect(pieces()).toEqual(['S1022'])
    isOffline = false
    await pass(10_000)
    expect([pieces(), sale.payment.paidSale.value.ordersSn]).toEqual([[], sold()[0]!.sn])
  }
)

test('nothing is sent before a power cut would leave its note', async () => {
  let write = () => {}
  vi.spyOn(onDisk, 'allOnDisk').mockReturnValueOnce(new Promise((resolve) => (write = resolve)))
  await add('S1022')
  await pay(1)
  expect(sold()).toEqual([])
  write()
  await pass()
  expect(sold()).toHaveLength(1)
})

test('an unsold sale that another window takes up while this one asks belongs to that one', async () => {
  await add('S1022')
  const held = [{ name: 'till-window-other' }]
  const locks = vi.spyOn(navigator, 'locks', 'get')
  locks.mockReturnValue({ request: async () => {}, query: async () => ({ held }) } as unknown as LockManager)
  asked.mockImplementationOnce(async () => {
    const stored = localStorage.getItem('backupSaleOrder')!
    localStorage.setItem('backupSaleOrder', stored.replace(/"window":"[^"]*"/, '"window":"other"'))
    return true
  })
  await openRegister()
  expect([asked.mock.calls.length, pieces()]).toEqual([1, []])
  locks.mockRestore()
})

test.each(['taken up', 'sold'])(
  'a window that was asleep gives up the sale that another has %s meanwhile',
  async (how) => {
    await add('S1022')
    const stored = localStorage.getItem('backupSaleOrder')!
    const wake = () => document.dispatchEvent(new Event('visibilitychange'))
    wake()
    expect(pieces()).toEqual(['S1022'])
    const elsewhere = how === 'sold' ? '{}' : stored.replace(/"window":"[^"]*"/, '"window":"other"')
    localStorage.setItem('backupSaleOrder', elsewhere)
    wake()
    await pass()
    expect([pieces(), said]).toEqual([[], ['这一单已在另一个窗口中打开，请在那里继续。']])
    expect(localStorage.getItem('backupSaleOrder')).toBe(elsewhere)
    await add('T1001')
    wake()
    expect(pieces()).toEqual(['T1001'])
  }
)

/** Cash, at the form. */
const payCash = async () => {
  await Promise.race([sale.settlement.toSalesForm(), pass(3000)])
  const { id, name, settlementMethod } = backend.shop.accounts.find((one) => one.settlementMethod === 'cash')!
  sale.header.update({ payment: [{ id, name, settlementMethod }] })
  await pass()
  sale.payment.submitSalesForm()
  await pass(2000)
  sale.payment.confirmSubmitSalesForm()
  await pass(2000)
}
const titles = () => asked.mock.calls.map(([{ title }]) => title)

test('whoever buys the same goods as a sale without an answer is told of it, once; the sale itself still asks', async () => {
  await add('S1022')
  backend.makeTrouble({ path: 'approvalConfirm', lost: 'after' })
  await payCash()
  expect([said.at(-1), sold().length]).toEqual([expect.stringContaining('可能已经入账'), 1])
  const first = localStorage.getItem('backupSaleOrder')!
  localStorage.removeItem('backupSaleOrder')
  for (const count of [2, 3]) {
    await openRegister()
    await add('S1022')
    await payCash()
    expect([sold().length, titles()]).toEqual([count, ['相同商品可能已经收款']])
  }
  expect(asked.mock.calls[0]![0].message).toMatch(/\d月\d+日 \d\d:\d\d 收银￥129.00/)
  localStorage.setItem('backupSaleOrder', first)
  await openRegister()
  asked.mockClear().mockResolvedValue(false)
  await payCash()
  expect([sold().length, titles()]).toEqual([3, ['上次收银没有收到结果']])
})

test('while the backend says nothing about phones, the next customers wait five seconds at most, and not for old ones', async () => {
  await add('S1022')
  await pay(4)
  sale.payment.phone.close()
  await sale.life.resetSaleData()
  for (const wait of [6000, 1000]) {
    backend.makeTrouble({ path: 'queryTrade', answersLate: 30_000, times: 20 })
    await add('S1022')
    await payCash()
    await pass(wait)
  }
  expect([sold().length, titles()]).toEqual([2, ['相同商品可能已经收款']])
})

test('cash after a payment code without an answer: the phone may have paid as well, which is told with what to give back', async () => {
  await add('S1022')
  backend.makeTrouble({ path: 'barpay', lost: 'after' })
  await pay(2)
  sale.payment.phone.close()
  await payCash()
  expect(asked.mock.calls[0]![0].message).toContain('已发送付款码')
  expect(said.join()).toMatch(/可能重复收到：.*收银￥129.00.*扫码收款￥129.00没有收到结果.*查看手机.*退还￥129.00/)
})

test.each(['phone', 'document'])(
  'a phone pays beside a 收银 without an answer, which is told: the %s is heard of first',
  async (first) => {
    await add('S1022')
    await pay(4)
    const trade = lastTrade()
    trades.set(trade, 'wait')
    sale.payment.phone.close()
    await pass()
    backend.makeTrouble({ path: 'approvalConfirm', lost: 'after' })
    await payCash()
    // The next try finds the document paid.
    if (first === 'document') await payCash()
    trades.set(trade, 'success')
    await pass(10_000)
    expect(said.join()).toMatch(/可能重复收到：.*扫码收款￥129.00.*收银￥129.00没有收到结果.*退还￥129.00/)
  }
)

/** The customer hasn't confirmed within the minute, and the cashier closes the popup. */
async function letPhoneWait() {
  await add('S1022')
  await pay(4)
  const first = lastTrade()
  trades.set(first, 'wait')
  await pass(70_000)
  sale.payment.phone.close()
  return first
}

const reallyAsk = messages.confirmed
test.each(['cash', 'clear'])('a phone that pays while the till asks about it answers the question: %s', async (how) => {
  await add('S1022')
  await pay(4)
  trades.set(lastTrade(), 'wait')
  sale.payment.phone.close()
  await pass()
  asked.mockImplementation((question) => (question.title === '提示' ? Promise.resolve(true) : reallyAsk(question)))
  if (how === 'cash') await payCash()
  else void sale.life.clearAllData()
  await pass()
  expect(messages.isAsking()).toBe(true)
  const documents = backend.shop.documents.length
  trades.set(lastTrade(), 'success')
  await pass(6000)
  expect([messages.isAsking(), pieces(), backend.shop.documents.length]).toEqual([false, [], documents])
  expect(sale.payment.paidSale.value.ordersSn).toBe(backend.shop.trades.at(-1)!.documentSn)
})

test('what was said of a code that failed goes when the next one is taken', async () => {
  await add('S1022')
  const tell = vi.mocked(messages.showAlertWhile)
  await pay(3)
  await pass(10_000)
  const [text, holds] = tell.mock.lastCall!
  expect([text, holds!()]).toEqual(['顾客付款失败，请重新扫描顾客的付款码。', true])
  await pay(1)
  expect([holds!(), sold().length]).toEqual([false, 1])
})

test('while nobody hears of a payment it hasn’t timed out; the till goes on asking, and finds it', async () => {
  await add('S1022')
  await pay(2)
  backend.makeTrouble({ path: 'queryTrade', lost: 'before', times: 13 })
  await pass(60_000)
  expect(said.at(-1)).toContain('没有收到付款结果')
  expect(sold()).toHaveLength(1)
  expect(pieces()).toEqual(['S1022'])
  await pass(6000)
  expect([pieces(), sale.payment.phone.scanPayPopupVisible.value]).toEqual([[], false])
})

test('an answer that says nothing about the payment ends no question that nobody looks on at', async () => {
  await add('S1022')
  await pay(2)
  sale.payment.phone.close()
  backend.makeTrouble({ path: 'queryTrade', refusal: 'deleted', times: 2 })
  await pass(16_000)
  expect([sold().length, pieces()]).toEqual([1, []])
})

test('questions that hang leave lines free: three at most', async () => {
  backend.makeTrouble({ path: 'queryTrade', answersLate: 30_000, times: 100 })
  for (const most of [2, 3, 3]) {
    await add('S1022')
    await pay(4)
    for (let second = 0; second < 50; second++) {
      await pass()
      expect(openQuestions).toBeLessThanOrEqual(most)
    }
    expect(openQuestions).toBeGreaterThan(0)
    sale.payment.phone.close()
    await sale.life.resetSaleData()
  }
})

test('after its minute a phone is still asked about: it answers the question, and is told though nobody waits', async () => {
  const first = await letPhoneWait()
  asked.mockImplementation(reallyAsk)
  void sale.payment.quickPayment(code(1))
  await pass(2000)
  expect(messages.isAsking()).toBe(true)
  trades.set(first, 'success')
  await pass(6000)
  expect([messages.isAsking(), pieces(), lastTrade()]).toEqual([false, [], first])

  const second = await letPhoneWait()
  sale.cart.removeCartSku(sale.cart.cartList.value[0]!.skuList[0]!)
  trades.set(second, 'success')
  await pass(6000)
  expect(sale.payment.paidSale.value.ordersSn).toBe(backend.shop.trades.at(-1)!.documentSn)
})

test('a phone that pays after its minute, and after the cash, is told of as well', async () => {
  const first = await letPhoneWait()
  await payCash()
  expect(sold()).toHaveLength(1)
  await pass(20_000)
  trades.set(first, 'success')
  await pass(10_000)
  expect(said.join()).toMatch(/重复收到：.*收银￥129.00.*扫码收款￥129.00.*退还￥129.00/)
})

test('a phone that pays after its minute, and after 清空, is told of beside the next sale', async () => {
  const first = await letPhoneWait()
  void sale.life.clearAllData()
  await pass()
  await add('T1001')
  trades.set(first, 'success')
  await pass(10_000)
  const { documentSn } = backend.shop.trades.find(({ sn }) => sn === first)!
  expect([pieces(), sale.payment.paidSale.value.ordersSn]).toEqual([['T1001'], documentSn])
})

test('of a sale that a phone pays in part, only that part is given back', async () => {
  await add('S1022')
  await Promise.race([sale.settlement.toSalesForm(), pass(3000)])
  const accounts = backend.shop.accounts.filter(({ settlementMethod }) => /^(cash|onlinePay)$/.test(settlementMethod))
  sale.header.update({
    payment: accounts.slice(0, 2).map(({ id, name, settlementMethod }) => ({ id, name, settlementMethod }))
  })
  await pass()
  const { payLines } = sale.settlement
  payLines.setKeyboardInputKey(payLines.payAmountList.value.findIndex(({ payType }) => payType === 'onlinePay'))
  for (const key of '29') payLines.keyboardValue.value += key
  await pass()
  backend.makeTrouble({ path: 'barpay', lost: 'before' })
  sale.payment.submitSalesForm()
  await pass(2000)
  sale.payment.confirmSubmitSalesForm()
  await pass(2000)
  // What the customer was told is what their phone pays.
  payLines.keyboardValue.value = '2'
  void sale.payment.scanPayCodeHandler(code(1))
  await pass(2000)
  expect(said.at(-1)).toBe('收款金额有变化，请核对后重新收银')
  payLines.keyboardValue.value = '29'
  sale.payment.submitSalesForm()
  await pass(2000)
  sale.payment.confirmSubmitSalesForm()
  await pass(2000)
  void sale.payment.scanPayCodeHandler(code(1))
  await pass(2000)
  sale.payment.phone.close()
  sale.settlement.closeSalesForm()
  await payCash()
  expect(said.join()).toMatch(/扫码收款￥129.00（其中扫码￥29.00）没有收到结果.*退还￥29.00/)
})

test('a payment code without an answer is remembered while its order waits on the list', async () => {
  await add('S1022')
  backend.makeTrouble({ path: 'barpay', lost: 'before' })
  await pay(2)
  sale.payment.phone.close()
  void sale.heldOrders.holdOrShowHeld()
  await pass(3000)
  expect(pieces()).toEqual([])
  const { sn: ordersSn, memberId: clientId } = backend.shop.documents.at(-1) as Sold
  void sale.heldOrders.takeHeldOrder({ ordersSn, clientId } as HeldOrderRow)
  await pass(3000)
  expect([pieces(), said.join()]).toEqual([['S1022'], expect.not.stringContaining('可能重复收到')])
  await payCash()
  expect(said.join()).toMatch(/可能重复收到：.*收银￥129.00.*扫码收款￥129.00没有收到结果/)
  expect(titles()).toEqual(['顾客可能已经付款'])
})

test('an order that was held again without an answer goes on with its document after a power cut', async () => {
  const hold = async () => {
    void sale.heldOrders.holdOrShowHeld()
    await pass(3000)
  }
  await add('S1022')
  await hold()
  const { sn: ordersSn } = backend.shop.documents.at(-1)!
  void sale.heldOrders.takeHeldOrder({ ordersSn } as HeldOrderRow)
  await pass(3000)
  await add('T1001')
  backend.makeTrouble({ path: 'SaveDraft', lost: 'after' })
  await hold()
  scope.stop()
  renewWindow()
  void followSent()
  await pass()
  await openRegister()
  await payCash()
  expect(backend.shop.documents.slice(before)).toMatchObject([{ sn: ordersSn, state: ORDER_STATE.SOLD }])
})

test('a phone pays for its own customer’s order, not for another that holds the same goods', async () => {
  const hold = async () => {
    void sale.heldOrders.holdOrShowHeld()
    await pass(3000)
  }
  await add('S1022')
  await hold()
  const { sn: ordersSn } = backend.shop.documents.at(-1)!
  await add('S1022')
  await pay(4)
  trades.set(lastTrade(), 'wait')
  sale.payment.phone.close()
  await pass()
  await hold()
  void sale.heldOrders.takeHeldOrder({ ordersSn } as HeldOrderRow)
  await pass(3000)
  expect(pieces()).toEqual(['S1022'])
  trades.set(lastTrade(), 'success')
  await pass(10_000)
  expect(pieces()).toEqual(['S1022'])
})

test.each(['lost', 'fail', 'success'])('pieces of a sale that may be paid stay out of the next: %s', async (end) => {
  const staysOut = () => openTagSales(sale.identity.isAtTill).length > 0
  const isBooked = vi.spyOn(messages, 'asked').mockResolvedValue('back')
  await add('S1022')
  const { goodsSn, colorId, sizeId } = sale.cart.cartList.value[0]!.skuList[0]!
  sale.rfid.restoreUnicodes({ unicodeMap: [['U1', 'S', { epc: '', goodsSn, colorId, sizeId }]] })
  if (end === 'lost') backend.makeTrouble({ path: 'barpay', lost: 'after' })
  await pay(4)
  if (end !== 'lost') trades.set(lastTrade(), 'wait')
  sale.payment.phone.close()
  await pass()
  expect(staysOut()).toBe(false)
  void sale.life.clearAllData()
  await pass()
  expect([pieces(), staysOut()]).toEqual([[], true])
  // The question was left without an answer.
  await openRegister()
  expect([isBooked.mock.calls.length, staysOut()]).toEqual([end === 'lost' ? 1 : 0, true])
  if (end === 'lost') {
    vi.setSystemTime(Date.now() + 2 * 3600_000)
    return expect([staysOut(), openTagSales(sale.identity.isAtTill, ['U1']).length]).toEqual([false, 1])
  }
  trades.set(lastTrade(), end)
  await followSent()
  await pass(10_000)
  expect([staysOut(), soldPieces().includes('U1')]).toEqual([false, end === 'success'])
})

test.each(['no', 'yes', 'back'] as const)(
  'pieces are here again while a phone may still pay for them; booked? %s',
  async (answer) => {
    vi.spyOn(messages, 'asked').mockResolvedValue(answer)
    await add('S1022')
    const { goodsSn, colorId, sizeId } = sale.cart.cartList.value[0]!.skuList[0]!
    const { skuBarCode: skuCode = '' } = backend.shop.goods.find((one) => one.goodsSn === goodsSn)!.skus[0]!
    sale.rfid.restoreUnicodes({ unicodeMap: [['U1', skuCode, { epc: '', goodsSn, colorId, sizeId }]] })
    await pay(4)
    trades.set(lastTrade(), 'wait')
    sale.payment.phone.close()
    await pass()
    void sale.life.clearAllData()
    await pass()
    await add('T1001')
    vi.mocked(fetchScanData).mockResolvedValue({ ok: true, list: [{ unicode: 'U1', skuCode }] } as never)
    void sale.rfid.start()
    await pass(5000)
    void sale.rfid.stop()
    await pass(5000)
    expect(pieces()).toEqual(answer === 'no' ? ['T1001', 'S1022'] : ['T1001'])
    trades.set(lastTrade(), answer === 'back' ? 'fail' : 'success')
    await pass(10_000)
    expect(soldPieces().includes('U1')).toBe(answer !== 'back')
    if (answer !== 'back') return
    // Nobody has seen yet what both cost.
    await pay(1)
    expect([pieces(), sold()]).toEqual([['T1001', 'S1022'], []])
    await pay(1)
    expect(sold()).toHaveLength(1)
  }
)

const bagOfTwo = () => {
  const { skuBarCode: skuCode = '' } = backend.shop.goods.find(({ goodsSn }) => goodsSn === 'S1022')!.skus[0]!
  return ['U1', 'U2'].map((unicode) => ({ skuCode, unicode }))
}
const read = async (list: ReturnType<typeof bagOfTwo>) => {
  vi.mocked(fetchScanData).mockResolvedValue({ ok: true, list } as never)
  void sale.rfid.start()
  await pass(5000)
  void sale.rfid.stop()
  await pass(5000)
}

test.each([
  ['its order, which the phone may still pay for', 'wait', 2],
  ['its order, though the phone has given up', 'fail', 2],
  ['another order of the same goods', 'wait', 3]
])('a bag is read before and after 取单 of %s', async (_, end, count) => {
  const question = vi.spyOn(messages, 'asked').mockResolvedValue('no')
  const bag = bagOfTwo()
  await add('S1022')
  void sale.heldOrders.holdOrShowHeld()
  await pass(3000)
  const other = backend.shop.documents.at(-1)!
  await read(bag)
  await pay(4)
  const own = backend.shop.documents.at(-1)!
  trades.set(lastTrade(), 'wait')
  sale.payment.phone.close()
  await pass()
  void sale.life.clearAllData()
  await pass()
  question.mockResolvedValueOnce('back')
  await read(bag.slice(0, 1))
  expect(sale.rfid.maybeSold()).toEqual(['U1'])
  trades.set(lastTrade(), end)
  await pass(10_000)
  void sale.heldOrders.takeHeldOrder({ ordersSn: (count === 3 ? other : own).sn } as HeldOrderRow)
  await pass(3000)
  await read(bag)
  expect([sale.cart.totalCount.value, sale.rfid.soldTags()]).toEqual([count, bag])
})

test('a bag is read after 取单 of its order, whose payment was declined before 清空', async () => {
  const bag = bagOfTwo()
  await read(bag)
  await pay(3)
  await pass(10_000)
  sale.payment.phone.close()
  void sale.life.clearAllData()
  await pass()
  const { sn: ordersSn } = backend.shop.documents.at(-1)!
  void sale.heldOrders.takeHeldOrder({ ordersSn } as HeldOrderRow)
  await pass(3000)
  await read(bag)
  expect([sale.cart.totalCount.value, sale.rfid.soldTags()]).toEqual([2, bag])
})

test('结算 waits for 重试, and stops where that hasn’t found the pieces of an earlier sale', async () => {
  await add('T1001')
  const tag: Tag = {
    epc: '',
    unicode: 'U1',
    barcode: 'S',
    name: '',
    status: 'pending',
    stage: 'maybeSold',
    hasWaited: true
  }
  sale.rfid.restoreUnicodes({ maybeSold: [tag] })
  isOffline = true
  expect(await Promise.race([sale.rfid.takeUnsold(), pass(20_000)])).toBe(false)
  void sale.rfid.retryFailed()
  void sale.settlement.toSalesForm()
  await pass(20_000)
  isOffline = false
  expect([sale.rfid.maybeSold(), sale.panels.isFormShown.value]).toEqual([['U1'], false])
})

test('a payment code pays for a sale that several share: each gets a part, but for who has left since', async () => {
  await add('S1022')
  const selectedSalers = [1, 2, 3].map((id) => ({ id, name: '', rate: id === 1 ? 40 : 30 }))
  sale.settlement.salers.handleSelectSalerConfirm({ selectedSalers })
  const optionList = [1, 2, 3].map((val) => ({ val, text: '', status: val === 1 ? 0 : 1 }))
  appStore.commit('saler/getSalerList', { optionList })
  await pay(1)
  expect(sold()[0]).toMatchObject({ salespeople: [2, 3].map((id) => ({ id, rate: 50 })) })
})
