import { effectScope, ref, shallowRef } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { OrderListRow } from '@/api/documents'
import type { RequestDescription } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { loadBaseData } from '@/core/session/baseData'
import { appStore } from '@/core/store'
import { companyId } from '@/core/store/companySettings'
import { currentUserId } from '@/core/store/userSettings'
import { typePrice } from '@/core/trade/returnGoods'
import { followSent } from '@/payments/sentList'
import { type Sent, sentNotes } from '@/payments/sentNotes'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import { hearMessages } from '@/test/messages'
import { signedIn } from '../../../sandbox/backend.ts'
import type { Sale } from '../../../sandbox/shop/types.ts'
import { useFreeReturn } from './useFreeReturn'
import { useOrderRefund } from './useOrderRefund'

/* Exchanges whose customer pays by phone, after the cashier has gone on. */

let backend: ReturnType<typeof signedIn>
const trades = new Map<string, string>()
vi.mock('@/core/base/log')
vi.mock('vue-router', () => ({ onBeforeRouteLeave: () => {} }))
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  async httpRequest(request: RequestDescription) {
    const { tradeSn = '' } = (request.params ?? {}) as { tradeSn?: string }
    const tradeStatus = request.url.includes('queryTrade') && trades.get(tradeSn)
    return tradeStatus ? { statusCode: 1, object: { tradeSn, tradeStatus } } : backend.ask(request)
  }
}))

const said: string[] = []
const asked = vi.fn<(question: messages.Question) => Promise<boolean>>()
const saved = vi.fn()
const closePopups = vi.fn()
const pass = (ms = 1000) => vi.advanceTimersByTimeAsync(ms)
let scope = effectScope()
let refund: ReturnType<typeof useOrderRefund>
let sale: Sale

const isSale = (one: { kind: string; state: number }): one is Sale => one.kind === 'sale' && one.state === 2
const returnsOf = ({ sn }: Sale) =>
  backend.shop.documents.filter((one): one is Sale => one.kind === 'return' && one.state === 2 && one.saleSn === sn)

function rowOf({ sn: ordersSn, time: businessTime, memberId: clientId, warehouse }: Sale) {
  const [houseStoreId, depotId] = warehouse.split('-').map(Number)
  return { ordersSn, businessTime, clientId, houseStoreId, depotId } as OrderListRow
}
async function openEditor() {
  scope.stop()
  scope = effectScope()
  const host = { row: () => rowOf(sale), closePopups, unanswered: () => {}, saved }
  refund = scope.run(() => useOrderRefund(host))!
  void refund.open()
  await pass(2000)
}
/** One piece comes back, a dearer one is taken. */
async function exchange() {
  refund.goods.returnNothing()
  refund.goods.setReturnQuantity(refund.goods.saleLines.value[0]!, 1)
  take('C1009')
  await pass()
}
const take = (goodsSn: string) => {
  const { name, retailPriceArea, skus } = backend.shop.goods.find((one) => one.goodsSn === goodsSn)!
  const { colorId = 0, sizeId = 0 } = skus[0]!
  const price = Number(retailPriceArea).toFixed(2)
  const taken = refund.goods.exchangeGoodsList.value
  refund.afterSelectGoods([...taken, { goodsSn, name, retailPriceArea: price, colorId, sizeId, quantity: 1 }] as never)
}
type Editor = Pick<ReturnType<typeof useOrderRefund>, 'document' | 'saving'>
async function confirm(method: string, { document, saving }: Editor = refund) {
  const { id, name, settlementMethod } = backend.shop.accounts.find((one) => one.settlementMethod === method)!
  const amount = Math.abs(Number(document.summary.value.trueAmount)).toFixed(2)
  document.settlementEvents.updateRefundData({
    refundAccountList: [{ accountId: id, name, type: settlementMethod, amount }] as never,
    reasonType: 5,
    remark: ''
  })
  void saving.confirm()
  await pass(3000)
}
const scan = async (digit: number, { saving }: Editor = refund) => {
  void saving.scanPayCodeHandler(`13${'0'.repeat(15)}${digit}`)
  await pass(2000)
}

beforeEach(async () => {
  vi.useFakeTimers()
  localStorage.clear()
  trades.clear()
  said.length = 0
  saved.mockReset()
  closePopups.mockReset()
  backend = signedIn()
  vi.spyOn(messages, 'confirmed').mockImplementation(asked.mockReset().mockResolvedValue(true))
  hearMessages((text, _how, read) => {
    said.push(text)
    read?.()
  })
  await appStore.dispatch('user/GetUserLoginInfo')
  await loadBaseData()
  sale = backend.shop.documents
    .filter(isSale)
    .filter(({ lines }) => lines.length > 1 && lines.every(({ paid }) => paid > 0 && paid < 20_000))
    .filter((one) => !returnsOf(one).length)
    .at(-1)!
  await openEditor()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

test('the lines of a sale that was closed before they came are not those of the next', async () => {
  backend.makeTrouble({ path: 'rejectWholesaleOrdersGet', answersLate: 5000 })
  void refund.open()
  sale = backend.shop.documents.find((one): one is Sale => isSale(one) && one !== sale)!
  void refund.open()
  await pass(8000)
  expect(refund.goods.sale.value?.order.ordersSn).toBe(sale.sn)
})

test('a refusal lowers what another till has taken back meanwhile, and only then closes the settlement', async () => {
  const sold = sale.lines[0]!
  refund.goods.returnNothing()
  refund.goods.setReturnQuantity(refund.goods.saleLines.value[0]!, sold.quantity)
  backend.makeTrouble({ path: 'approvalConfirmRejectOrders', refusal: 'deleted' })
  await confirm('cash')
  expect([said, closePopups.mock.calls.length]).toEqual([['找不到单据信息'], 0])
  said.length = 0
  sold.returned = sold.quantity
  await confirm('cash')
  expect(said).toEqual(['退货数量不能大于可退数量\n可退商品已变化，请核对退货数量后重新结算'])
  expect(refund.goods.returned.value).toEqual([])
  expect(closePopups).toHaveBeenCalledOnce()
})

test('what the balance could pay before a recharge says nothing any more', async () => {
  const { document } = refund
  const asked = document.getAvailableBalance()
  await pass()
  await asked
  expect(document.availableBalanceInfo.value).toHaveProperty('status')
  backend.makeTrouble({ path: 'OrdersAvailableBalance', refusal: 'deleted' })
  void document.recharged()
  await pass()
  expect(document.availableBalanceInfo.value).toEqual({})
})

test('an exchange that was paid unseen is told as what it is; the return on screen is still to be saved', async () => {
  await exchange()
  await confirm('onlinePay')
  await scan(2)
  const { sn } = backend.shop.trades.at(-1)!
  trades.set(sn, 'wait')
  await pass(70_000)
  trades.set(sn, 'success')
  said.length = 0
  expect(returnsOf(sale)).toHaveLength(1)
  await openEditor()
  refund.goods.returnNothing()
  refund.goods.setReturnQuantity(refund.goods.saleLines.value[1]!, 1)
  await confirm('cash')
  expect(asked).toHaveBeenCalledWith(expect.objectContaining({ title: '相同商品可能已经退换' }))
  expect(returnsOf(sale)).toHaveLength(2)
  expect(saved).toHaveBeenCalledOnce()
})

test('goods that were added while the phone paid stay in the editor, and what was booked is told', async () => {
  await exchange()
  const due = Math.abs(Number(refund.document.summary.value.trueAmount)).toFixed(2)
  await confirm('onlinePay')
  await scan(2)
  refund.saving.phone.close()
  take('T1001')
  await pass(10_000)
  expect(returnsOf(sale)).toHaveLength(1)
  expect(saved).not.toHaveBeenCalled()
  expect(said.join()).toContain(`￥${due}已入账`)
  expect(refund.goods.exchangeGoodsList.value.map(({ goodsSn }) => goodsSn)).toEqual(['T1001'])
  expect(refund.goods.returned.value).toEqual([])
})

test('cash after the phone, and then the phone as well: both are named', async () => {
  await exchange()
  await confirm('onlinePay')
  await scan(4)
  const { sn } = backend.shop.trades.at(-1)!
  trades.set(sn, 'wait')
  refund.saving.phone.close()
  await pass()
  await confirm('cash')
  expect(asked).toHaveBeenCalledWith(expect.objectContaining({ title: '顾客可能仍在付款' }))
  expect(saved).toHaveBeenCalledOnce()
  trades.set(sn, 'success')
  await pass(10_000)
  expect(said.find((text) => text.startsWith('同一笔款项重复收到'))).toMatch(/退还￥.*撤销单据TH/)
  expect(saved).toHaveBeenCalledOnce()
})

test('a refund whose reply was lost is taken back when the phone has paid for an exchange after all', async () => {
  await exchange()
  await confirm('onlinePay')
  await scan(4)
  refund.saving.phone.close()
  refund.afterSelectGoods([])
  await pass()
  backend.makeTrouble({ path: 'approvalConfirmReject', lost: 'after' })
  await confirm('cash')
  trades.set(backend.shop.trades.at(-1)!.sn, 'success')
  await pass(10_000)
  expect(said.find((text) => text.startsWith('同一笔款项可能重复收到'))).toContain('向顾客收回￥')
})

type FreeReturn = ReturnType<typeof useFreeReturn>
const scanSlowly = () => {
  backend.makeTrouble({ path: 'searchGoodsForSku', answersLate: 8000 })
  ServerConfig.scannerCallbackFunction!(backend.shop.goods[0]!.skus[0]!.skuBarCode!)
}
test.each<[string, (order: FreeReturn) => void, words: string, rest: string[]]>([
  [
    'changed a price',
    ({ change, lines }) => change(lines.value[0]!, { ...lines.value[0]!, trueAmount: '1.00' }),
    '￥100.00已入账',
    []
  ],
  ['left a draft', ({ leave }) => void leave(), '订单提交成功', []],
  ['scanned another piece', scanSlowly, '订单提交成功', ['T1001']],
  [
    'picked another piece',
    ({ afterSelectGoods, lines }) =>
      afterSelectGoods([...lines.value, { ...lines.value[0]!, key: undefined, goodsSn: 'T1001' } as PickedGoodsLine]),
    '￥100.00已入账',
    ['T1001']
  ]
])('a free return is paid when the cashier has %s: only what is new stays', async (_, goOn, words, rest) => {
  vi.spyOn(messages, 'asked').mockResolvedValue('yes')
  const visible = ref(true)
  const host = { visible, picker: shallowRef(null), closePopups: () => {}, unanswered: () => {}, saved }
  const order = scope.run(() => useFreeReturn(host))!
  await pass()
  await order.setClientDetail(backend.shop.members[0]!)
  const goods = ['T1002', 'C1009'].map((goodsSn) => ({ goodsSn, colorId: 1, sizeId: 1, quantity: 1 }))
  const prices = ['100.00', '200.00'].map((price) => ({ price, truePrice: price, discount: 100 }))
  order.afterSelectGoods(goods.map((one, place) => ({ ...one, ...prices[place] })))
  order.change(order.lines.value[1]!, { ...order.lines.value[1]!, type: 1 })
  await confirm('onlinePay', order)
  await scan(2, order)
  order.saving.phone.close()
  await pass(3500)
  goOn(order)
  await pass(10_000)
  expect(said.join()).toContain(words)
  visible.value = true
  await pass()
  expect(order.lines.value.map(({ goodsSn }) => goodsSn)).toEqual(rest)
  // The next customer is another.
  if (!rest.length) return expect(order.document.clientDetail.value).toEqual({})
  const booked = backend.shop.documents.length
  await confirm('cash', order)
  expect(backend.shop.documents).toHaveLength(booked + 1)
})

test('a price that was refused is asked for again, and none other is paid out unasked', async () => {
  const host = { visible: ref(true), picker: shallowRef(null), closePopups: () => {}, unanswered: () => {}, saved }
  const order = scope.run(() => useFreeReturn(host))!
  await pass()
  await order.setClientDetail(backend.shop.members.find(({ clientName }) => clientName === '王思雨')!)
  const scanRefused = async (times: number) => {
    backend.makeTrouble({ path: 'getClientWithPrices', refusal: 'deleted', times })
    ServerConfig.scannerCallbackFunction!(backend.shop.goods[0]!.skus[0]!.skuBarCode!)
    await pass()
  }
  const settle = async () => {
    const may = order.mayBeSettled()
    await pass()
    return [await may, order.document.summary.value.trueAmount]
  }
  await scanRefused(2)
  expect(order.document.summary.value.trueAmount).toBe('79.00')
  expect(said).toEqual(['会员商品资料获取失败：找不到单据信息'])
  expect(await settle()).toEqual([true, '67.15'])
  expect(asked).not.toHaveBeenCalled()

  order.clear()
  await scanRefused(3)
  asked.mockResolvedValue(false)
  expect(await settle()).toEqual([false, '79.00'])
  expect(asked.mock.lastCall![0].message).toContain('“纯棉圆领短袖”将按当前显示的价格结算')
  // What is typed is no other price.
  order.change(order.lines.value[0]!, typePrice(order.lines.value[0]!, 'truePrice', '70'))
  expect(await settle()).toEqual([true, '70.00'])
})

const line = (goodsSn: string, quantity: number) => ({ goodsSn, colorId: 1, sizeId: 1, type: 1, quantity, price: '79' })
const drafted = () => {
  const { [currentUserId()]: draft } = JSON.parse(localStorage.getItem('orderRefundDraftOrder') ?? '{}')
  return (draft?.goodsList as ReturnType<typeof line>[] | undefined)?.map(({ goodsSn, quantity }) => [
    goodsSn,
    quantity
  ])
}
const keepDraft = (draft: object) =>
  localStorage.setItem('orderRefundDraftOrder', JSON.stringify({ [currentUserId()]: draft }))

test('a free return that is paid after a reload leaves its draft; what was added since stays there', async () => {
  keepDraft({ recordId: 'R1', goodsList: [line('T1001', 2), line('T1002', 1)] })
  trades.set('JY1', 'success')
  const lines = [{ key: 'T1001:1:1:1', quantity: 1 }]
  const sent = {
    id: 'N1',
    kind: 'return',
    recordId: 'R1',
    about: [],
    amount: '79.00',
    tradeSn: 'JY1',
    time: Date.now()
  }
  const whose = { companyId: companyId(), userId: currentUserId(), window: 'gone' }
  sentNotes.put({ ...sent, ...whose, refundStatus: false, lines } as Sent)
  await followSent()
  expect(said.at(-1)).toContain('退换货收款￥79.00已入账')
  const rest = [
    ['T1001', 1],
    ['T1002', 1]
  ]
  expect(drafted()).toEqual(rest)
})

test('a piece that may have come back without its sale is asked about when it comes back with it', async () => {
  const [{ goodsSn, colorId, sizeId }] = refund.goods.saleLines.value as [(typeof refund.goods.saleLines.value)[0]]
  const host = { visible: ref(true), picker: shallowRef(null), closePopups: () => {}, unanswered: () => {}, saved }
  const free = scope.run(() => useFreeReturn(host))!
  await pass()
  const price = { price: '79.00', truePrice: '79.00', discount: 100 }
  free.afterSelectGoods([{ goodsSn, colorId, sizeId, quantity: 1, ...price }])
  backend.makeTrouble({ path: 'approvalConfirmReject', lost: 'after' })
  await confirm('cash', free)
  expect(said.join()).toContain('可能已经入账')
  refund.goods.returnNothing()
  refund.goods.setReturnQuantity(refund.goods.saleLines.value[0]!, 1)
  asked.mockClear().mockResolvedValue(false)
  await confirm('cash')
  expect(asked).toHaveBeenLastCalledWith(expect.objectContaining({ title: '相同商品可能已经退换' }))
  expect(returnsOf(sale)).toHaveLength(0)
})
