import { effectScope, onScopeDispose, reactive, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RequestDescription } from '@/core/base/backend/request'
import { on } from '@/core/base/events'
import * as messages from '@/core/base/messages'
import { loadBaseData } from '@/core/session/baseData'
import { appStore } from '@/core/store'
import { hearMessages } from '@/test/messages'
import { signedIn } from '../../../sandbox/backend.ts'
import { listOffers, offerFor } from './rechargeOffers'
import { lateRecharges } from './sentRecharges'
import { useRechargeForm } from './useRechargeForm'
import { useRechargePayment } from './useRechargePayment'
import { useRechargedFigures } from './useRechargedFigures'

let backend: ReturnType<typeof signedIn>
vi.mock('@/core/base/log')
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) => backend.ask(request)
}))

let scope: EffectScope
const said: string[] = []
const agrees = vi.fn<(question: messages.Question) => Promise<boolean>>()
const newHost = () => reactive({ isOpen: false, client: { id: 0 as number | string, clientName: '', balance: '0.00' } })
let host = newHost()
const recharged = vi.fn<(balance: string) => void>()
let form: ReturnType<typeof useRechargeForm>
let payment: ReturnType<typeof useRechargePayment>

/** A popup: on another page, or after a reload, it knows nothing of the last one. */
function mount() {
  scope?.stop()
  scope = effectScope()
  const own = (host = newHost())
  scope.run(() => {
    const isOpen = () => own.isOpen
    form = useRechargeForm({ client: () => own.client })
    const close = () => void (own.isOpen = false)
    payment = useRechargePayment({ form, client: () => own.client, isOpen, close, recharged })
  })
}

const pass = (ms = 1000) => vi.advanceTimersByTimeAsync(ms)
const member = (id: number) => backend.shop.members.find((one) => one.id === id)!
const balance = (id: number) => (member(id).principal + member(id).gift) / 100
const countOf = (kind: string) => backend.shop.documents.filter((one) => one.kind === kind && one.state === 2).length

async function open(id: number) {
  host.client = { id, clientName: member(id).clientName, balance: balance(id).toFixed(2) }
  host.isOpen = true
  payment.startAnew()
  form.preselect()
  await form.loadOffers()
  form.setKeyboardInputKey('rechargeAmount')
}
async function type(text: string) {
  form.currentInputValue.value = text
  await pass()
}
/** Key by key, over what was filled in. */
async function press(keys: string) {
  for (const key of keys) form.currentInputValue.value += key
  await pass()
}
async function typeGift(text: string) {
  form.setKeyboardInputKey('promotionalAmount')
  await press(text)
  form.setKeyboardInputKey('rechargeAmount')
}
async function confirm() {
  payment.submitRecharge()
  await pass()
  payment.confirmSubmitRecharge()
  await pass()
}
const pay = (method: string) => {
  const { id, name, settlementMethod } = backend.shop.accounts.find((one) => one.settlementMethod === method)!
  form.rechargeForm.paymentList = [{ id, name, settlementMethod }]
}
const scan = async (digit: number) => {
  void payment.scanPayCodeHandler(`13${'0'.repeat(15)}${digit}`)
  await pass()
}

beforeEach(async () => {
  vi.useFakeTimers()
  backend = signedIn()
  said.length = 0
  recharged.mockReset()
  agrees.mockReset().mockResolvedValue(false)
  vi.spyOn(messages, 'confirmed').mockImplementation(agrees)
  hearMessages((text) => said.push(text))
  await appStore.dispatch('user/GetUserLoginInfo')
  await loadBaseData()
  mount()
})
afterEach(() => {
  scope.stop()
  localStorage.clear()
  lateRecharges.value = []
  vi.useRealTimers()
})

test('offers are named by what they bring, and stand for all amounts from theirs on', () => {
  const offers = listOffers([
    { id: 2, rechargeAmount: 200, giftScore: 50 },
    {
      id: 1,
      rechargeAmount: 100,
      giftAmountStatus: 1,
      giftAmount: 10,
      giftScoreStatus: 1,
      giftScore: 50,
      giftCouponStatus: 1,
      giftCoupon: 1,
      couponList: [
        { id: 1, couponName: 'A', shareTitle: 'A' },
        { id: 2, couponName: 'B', shareTitle: 'B', couponStatus: 2 }
      ]
    }
  ])
  expect(offers.map(({ label }) => label)).toEqual(['不参与活动', '充100送10+50积分+A优惠券', '充200'])
  const found = [50, 100, 150, 200, 300].map((amount) => offerFor(offers, amount)?.id)
  expect(found).toEqual([undefined, 1, 1, 2, 2])
  expect(listOffers([])).toEqual([])
})

test('an amount brings its offer, and cash brings both into the books', async () => {
  const before = { balance: balance(101), points: member(101).points }
  await open(101)
  await type('520')
  expect(form.rechargeForm).toMatchObject({ selectActivity: 3, promotionalAmount: 60, giftPoint: 1, giftCoupon: 1 })
  form.currentInputValue.value = '500'
  payment.submitRecharge()
  await pass(150)
  expect(said).toEqual(['充值活动信息变更，请确认后提交'])
  await pass()
  await confirm()
  expect(balance(101)).toBe(before.balance + 560)
  // 50 for the amount, 600 from the offer.
  expect(member(101).points).toBe(before.points + 650)
  expect(backend.shop.coupons.filter(({ couponId, memberId }) => couponId === 7 && memberId === 101)).toHaveLength(1)
  expect(recharged).toHaveBeenCalledExactlyOnceWith((before.balance + 560).toFixed(2))
  expect([host.isOpen, payment.successPopupVisible.value, form.rechargeForm.rechargeAmount]).toEqual([false, true, ''])

  // Who has the coupon gets no other.
  await open(103)
  await type('500')
  Object.assign(form.rechargeForm, { giftCoupon: 0, businessUserId: 3 })
  await confirm()
  expect(backend.shop.documents.at(-1)).toMatchObject({ kind: 'recharge', salerId: 3, points: 600, coupons: [] })
})

test.each<[string, (() => Promise<unknown>)[], object]>([
  ['goes with all it brought', [() => type('500'), () => type('5')], { selectActivity: '', promotionalAmount: '' }],
  ['stays where it is reached', [() => type('500'), () => type('100')], { selectActivity: 1, promotionalAmount: 10 }],
  [
    'leaves a gift typed by hand',
    [() => type('500'), () => typeGift('80'), () => type('99.99')],
    { selectActivity: '', promotionalAmount: '80', giftPoint: 0, giftCoupon: 0 }
  ],
  [
    'stays if it was picked by hand',
    [async () => form.setRechargeActivity(3), () => press('5')],
    { selectActivity: 3, promotionalAmount: 60, giftPoint: 1, giftCoupon: 1 }
  ],
  [
    'comes back as somebody has changed it',
    [() => type('500'), async () => void (form.rechargeForm.giftCoupon = 0), () => type('5'), () => type('530')],
    { selectActivity: 3, promotionalAmount: 60, giftPoint: 1, giftCoupon: 0 }
  ]
])('when the amount is corrected, its offer %s', async (_, steps, left) => {
  await open(101)
  for (const step of steps) await step()
  expect(form.rechargeForm).toMatchObject(left)
})

test('an amount that is emptied and typed anew at once keeps the gift that was typed, and no offer that was picked', async () => {
  await open(101)
  const correct = (keys: string) => {
    const field = form.currentInputValue
    while (field.value) field.value = field.value.slice(0, -1)
    for (const key of keys) field.value += key
  }
  await press('500')
  await typeGift('80')
  correct('600')
  await pass()
  expect(form.rechargeForm).toMatchObject({ rechargeAmount: '600', selectActivity: 3, promotionalAmount: '80' })
  form.setRechargeActivity(3)
  correct('50')
  await pass()
  expect(form.rechargeForm).toMatchObject({ rechargeAmount: '50', selectActivity: '', promotionalAmount: '' })
  correct('')
  form.setKeyboardInputKey('promotionalAmount')
  await press('5')
  expect(form.rechargeForm).toMatchObject({ rechargeAmount: '', promotionalAmount: '5' })
})

test('whoever taps an amount and types means another one; .5 is half a yuan', async () => {
  await open(101)
  await press('300.50')
  await press('7')
  expect([form.rechargeForm.rechargeAmount, said]).toEqual(['300.50', ['最多输入两位小数']])
  form.setKeyboardInputKey('rechargeAmount')
  await press('60')
  expect(form.rechargeForm.rechargeAmount).toBe('60')
  form.setKeyboardInputKey('rechargeAmount')
  await press('75')
  expect(form.rechargeForm.rechargeAmount).toBe('75')
  form.setKeyboardInputKey('promotionalAmount')
  await press('.5')
  expect(form.rechargeForm.promotionalAmount).toBe('0.5')
})

test('a recharge without an answer has every balance asked for again, and is no success', async () => {
  const asks = vi.fn()
  scope.run(() => onScopeDispose(on('balancesChanged', asks)))
  backend.makeTrouble({ path: 'fastReceipt', lost: 'after' })
  await open(103)
  await type('50')
  pay('cash')
  await confirm()
  expect(asks).toHaveBeenCalledOnce()
  expect(recharged).not.toHaveBeenCalled()
})

const CONFIGS = 'getMemberCardChargeConfigList'
test('the offers are waited for, and matched with what was typed: a gift typed by hand stays', async () => {
  const opening = async (typed: string, gift?: string) => {
    payment.confirmPopupVisible.value = false
    backend.makeTrouble({ path: CONFIGS, answersLate: 3000 })
    void open(101)
    await pass(0)
    form.setKeyboardInputKey('rechargeAmount')
    await type(typed)
    form.setKeyboardInputKey('promotionalAmount')
    if (gift) await type(gift)
    pay('cash')
    payment.submitRecharge()
    await pass(500)
    expect(payment.confirmPopupVisible.value).toBe(false)
    await pass(3000)
    expect(payment.confirmPopupVisible.value).toBe(true)
  }
  await opening('520')
  expect(form.rechargeForm).toMatchObject({ selectActivity: 3, promotionalAmount: 60, giftPoint: 1, giftCoupon: 1 })
  form.resetRechargeForm()
  await opening('520', '80')
  expect(form.rechargeForm).toMatchObject({ selectActivity: 3, promotionalAmount: '80', giftPoint: 1, giftCoupon: 1 })
  // What was switched off isn't given because the amount was corrected, unless that brings another offer.
  form.rechargeForm.giftCoupon = 0
  form.setKeyboardInputKey('rechargeAmount')
  await type('530')
  expect(form.rechargeForm).toMatchObject({ promotionalAmount: '80', giftCoupon: 0 })
})

test('refused offers are asked for once more, and no gift is left out unasked', async () => {
  const before = balance(101)
  const recharge = async (refusals: number) => {
    backend.makeTrouble({ path: CONFIGS, refusal: 'deleted', times: refusals })
    await open(101)
    await type('500')
    pay('cash')
    await confirm()
  }
  await recharge(1)
  expect(said).toEqual(['充值活动获取失败：找不到单据信息'])
  expect([agrees.mock.calls.length, balance(101)]).toEqual([0, before + 560])
  await recharge(2)
  expect(agrees).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ message: expect.stringContaining('没有活动赠送的金额、积分和优惠券') })
  )
  expect(balance(101)).toBe(before + 560)
  agrees.mockResolvedValue(true)
  await recharge(2)
  expect(balance(101)).toBe(before + 560 + 500)
})

test('the new balance is the one in the books, also after what another window has booked', async () => {
  await open(103)
  const before = balance(103)
  member(103).principal += 5000
  await type('50')
  pay('cash')
  await confirm()
  const figures = scope.run(() => useRechargedFigures(() => payment.done.value))!
  expect(figures.value).toMatchObject({ balance: '' })
  await pass()
  const texts = [before + 50, before + 100].map((amount) => amount.toFixed(2))
  expect(figures.value).toMatchObject({ beforeAmount: texts[0], rechargeAmount: '50.00', balance: texts[1] })
})

test('digits are the recharge’s amount, whatever was tapped before but the account’s own field', async () => {
  await open(101)
  const key = (text: string) => void (form.currentInputValue.value += text)
  form.setKeyboardInputKey('')
  pay('cash')
  key('8')
  key('0')
  expect([form.rechargeForm.rechargeAmount, form.payLines.payAmountList.value[0]!.amount]).toEqual(['80', '80.00'])
  form.setRechargeActivity(3)
  expect(form.rechargeForm).toMatchObject({ rechargeAmount: 500, promotionalAmount: 60 })
  key('7')
  key('5')
  expect(form.rechargeForm.rechargeAmount).toBe('75')
  form.payLines.setKeyboardInputKey(0)
  expect(form.typedField.value).toBeUndefined()
})

test('what a scanner has typed is undone: the amount has its offer, and the account is the one chosen since', async () => {
  await open(101)
  for (const key of '500') form.currentInputValue.value += key
  const putBack = form.remember()
  for (const key of '6901') form.currentInputValue.value += key
  pay('cash')
  putBack()
  await pass()
  expect(form.rechargeForm).toMatchObject({ rechargeAmount: '500', promotionalAmount: 60 })
  expect(form.rechargeForm.paymentList).toMatchObject([{ settlementMethod: 'cash' }])
})

test.each([
  [1, 1, '充值成功'],
  [2, 8, '充值成功'],
  [3, 10, '顾客付款失败，请重新扫描顾客的付款码。'],
  [4, 61, '支付超时，请顾客刷新付款码后重新收款。']
])('a phone whose code ends in %s decides within %s seconds', async (digit, seconds, end) => {
  const before = balance(103)
  await open(103)
  await type('50')
  pay('onlinePay')
  await confirm()
  expect(payment.phone.scanPayPopupVisible.value).toBe(true)
  await scan(digit)
  // A second code meanwhile is nobody's.
  await scan(1)
  await pass(seconds * 1000 + 5000)
  const isPaid = end === '充值成功'
  expect(payment.successPopupVisible.value).toBe(isPaid)
  expect(balance(103)).toBe(before + (isPaid ? 50 : 0))
  expect(said).toEqual(isPaid ? [] : [end])
  if (isPaid) return
  await scan(1)
  expect(balance(103)).toBe(before + 50)
  expect(agrees).not.toHaveBeenCalled()
})

test.each(['cash', 'onlinePay'])('a recharge whose answer was lost is not booked again unasked: %s', async (method) => {
  const before = countOf('recharge')
  const recharge = async () => {
    await open(103)
    await type('50')
    pay(method)
    await confirm()
    if (method === 'onlinePay') await scan(1)
  }
  // A recharge that was refused needs no question.
  backend.makeTrouble({ path: 'fastReceipt', refusal: 'deleted' })
  await recharge()
  backend.makeTrouble({ path: 'fastReceipt', lost: 'after' })
  await recharge()
  expect(agrees).not.toHaveBeenCalled()
  expect(said.at(-1)).toContain('没有收到充值结果')
  mount()
  await recharge()
  expect(agrees).toHaveBeenCalledOnce()
  expect(countOf('recharge')).toBe(before + 1)
  agrees.mockResolvedValue(true)
  await recharge()
  expect(countOf('recharge')).toBe(before + 2)
})

test('a recharge that is saved but not completed is not offered again', async () => {
  const { ask } = backend
  backend.ask = async (request: RequestDescription) => {
    const reply = (await ask(request)) as { object?: { fastReceiptVO?: object } }
    Object.assign(reply.object?.fastReceiptVO ?? {}, { receiptSn: 'SK7', state: 1 })
    return reply
  }
  await open(103)
  await type('50')
  pay('cash')
  await confirm()
  expect(said).toEqual([expect.stringContaining('充值单SK7已保存')])
  expect([host.isOpen, payment.confirmPopupVisible.value, recharged.mock.calls]).toEqual([false, false, []])
})

test('a customer who pays after the screen was closed is not forgotten', async () => {
  const before = balance(103)
  await open(103)
  await type('50')
  pay('onlinePay')
  await confirm()
  await scan(2)
  mount()
  await pass(10_000)
  expect(lateRecharges.value).toMatchObject([{ clientName: '张敏', balance: (before + 50).toFixed(2) }])
  expect([said, balance(103)]).toEqual([[], before + 50])
})

test('a customer who pays late is told so, and the recharge begun since stays', async () => {
  const before = [balance(103), balance(101)]
  await open(103)
  await type('50')
  pay('onlinePay')
  await confirm()
  await scan(2)
  payment.phone.close()
  host.isOpen = false
  await open(101)
  await press('300')
  await pass(10_000)
  expect(lateRecharges.value).toMatchObject([{ clientName: '张敏', rechargeAmount: '50.00' }])
  expect([host.isOpen, form.rechargeForm.rechargeAmount]).toEqual([true, '300'])
  pay('cash')
  await confirm()
  expect([balance(103), balance(101)]).toEqual([before[0]! + 50, before[1]! + 330])
})

test('a phone whose popup was closed holds up no cash, after a question; its late payment is told as one too many', async () => {
  const before = balance(103)
  agrees.mockResolvedValue(true)
  await open(103)
  await type('50')
  pay('onlinePay')
  await confirm()
  await scan(2)
  payment.phone.close()
  pay('cash')
  await confirm()
  expect(agrees).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title: '顾客可能仍在付款' }))
  expect([balance(103), payment.successPopupVisible.value]).toEqual([before + 50, true])
  await pass(10_000)
  expect(said.at(-1)).toMatch(/重复收到.*退还￥50.00/)
})

test('who pays after the popup was closed is told of over any page, and the popup of another page that had no answer hears nothing', async () => {
  agrees.mockResolvedValue(true)
  const begin = async (method: string) => {
    await open(103)
    await type('50')
    pay(method)
    await confirm()
  }
  await begin('onlinePay')
  await scan(2)
  payment.phone.close()
  host.isOpen = false
  await pass(10_000)
  expect([payment.successPopupVisible.value, lateRecharges.value.length]).toEqual([false, 1])

  backend.makeTrouble({ path: 'fastReceipt', lost: 'after' })
  await begin('onlinePay')
  await scan(1)
  // The first page stays alive behind the second.
  host.isOpen = false
  const [background, pageBehind] = [payment, scope]
  scope = effectScope()
  mount()
  await begin('cash')
  expect([background.successPopupVisible.value, payment.successPopupVisible.value]).toEqual([false, true])
  pageBehind.stop()
})

test('a payment code without an answer is remembered when its popup is opened again: the phone may have paid as well', async () => {
  agrees.mockResolvedValue(true)
  backend.makeTrouble({ path: 'fastReceipt', lost: 'after' })
  await open(103)
  await type('50')
  pay('onlinePay')
  await confirm()
  await scan(1)
  payment.phone.close()
  host.isOpen = false
  for (const id of [101, 103]) {
    said.length = 0
    await open(id)
    await type('50')
    pay('cash')
    await confirm()
    expect(said.filter((text) => text.includes('可能重复收到'))).toHaveLength(id === 103 ? 1 : 0)
  }
  expect(agrees).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title: '顾客可能已经付款' }))
})
