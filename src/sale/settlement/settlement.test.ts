import { effectScope } from 'vue'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { appStore } from '@/core/store'
import type { PayingAccount } from '@/core/trade/payments'
import type { CartLine, SalesPromotionDTO } from '@/core/trade/types'
import { sentRecharges } from '@/payments/recharge/sentRecharges'
import { cartLine } from '@/test/carts'
import { sentSales } from '../payment/sentSales'
import { createSale, type Sale } from '../sale'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))

/** Replies by the end of the address; a function may answer later, or refuse. */
type Answer = object | ((body: never) => unknown)
let backend: Record<string, Answer>
let sent: { name: string; data: never }[]
const nameOf = (url: string) => /(\w+)\.ac/.exec(url)![1]!
const asked = (name: string) => sent.filter((one) => one.name === name)

const CASH = { id: 1, name: '现金', settlementMethod: 'cash' as const }
const SCAN = { id: 2, name: '扫码', settlementMethod: 'onlinePay' as const }
const BALANCE = { id: 3, name: '余额支付', settlementMethod: 'balance' as const }
const RULE = { point: 100, amount: 1, maxPoint: 500, maxAmount: 5 }
const TEN_OFF = { couponCode: 'T', couponName: '十元', promotionType: 'reduce', benifitAmount: 10, isCanUse: true }

let sale: Sale
let register = effectScope()
const settlement = () => sale.settlement
const company = (settings: Record<string, string | number>) =>
  appStore.commit('user/SET_COMPANY_CONFIG', {
    companyConfigList: Object.entries(settings).map(([configKey, configValue]) => ({ configKey, configValue }))
  } as never)

/** A shirt at 123.45, and a member with points, unless told otherwise. */
function ringUp(
  cart: CartLine[] = [cartLine({ goodsSn: 'A', price: '123.45' }, { clientPointState: 1 })],
  member: object | null = { id: 8 }
) {
  register = effectScope()
  sale = register.run(createSale)!
  sale.header.update({ depot: { val: 5, text: '仓库', storeId: 1 } })
  if (member) {
    sale.customer.clientDetail.value = member
    backend.clientGet = { objClient: member, clientPointRule: { offsetState: 1 } }
  } else sale.customer.clientText.value = '散客'
  sale.cart.change(() => cart)
}

/** Until the offers have come. */
async function settle() {
  await settlement().toSalesForm()
  await vi.waitFor(() => expect(settlement().calculation.gettingPromotion.value).toBe(false))
}

beforeEach(() => {
  appStore.commit('user/SET_USER_LOGIN_INFO', {
    userVO: { id: 2, realName: '小林', cid: 1 },
    accessResource: ['wholesaleOrderWipeZero', 'modifySaler']
  })
  appStore.commit('user/SET_ACCOUNT_LIST', [CASH, SCAN, BALANCE])
  appStore.commit('user/SET_USER_CONFIGS', [])
  company({})
  sent = []
  backend = {
    clientGet: () => {
      const { clientDetail, clientPointRule } = sale.customer
      const { balance, ...member } = clientDetail.value
      return {
        statusCode: 1,
        objClient: { ...member, balance: -Number(balance) },
        clientPointRule: clientPointRule.value
      }
    },
    clientAllowUseCoupon: { object: true },
    getGoodsApplyCoupon: { statusCode: 1, object: [TEN_OFF] },
    getBaseConfigInfo: { statusCode: 1, object: { id: 77 } },
    getOrderClientPointCashOffsetInfo: { statusCode: 1, object: RULE }
  }
  vi.mocked(httpRequest).mockImplementation(async ({ url, data }) => {
    sent.push({ name: nameOf(url), data: data as never })
    const answer = backend[nameOf(url)] ?? { statusCode: 1 }
    return (typeof answer === 'function' ? (answer as (data: unknown) => unknown)(data) : answer) as never
  })
  for (const say of ['showText', 'showFail', 'showAlert'] as const) vi.spyOn(messages, say).mockImplementation(() => {})
})
afterEach(() => {
  vi.useRealTimers()
  // What it would still ask for isn't the next test's.
  register.stop()
})

test('结算 takes the coupon that the backend offers, and points as far as they go', async () => {
  ringUp()
  await settle()
  const { amounts, coupons, points, accounts, payLines } = settlement()
  expect(sale.panels.isFormShown.value).toBe(true)
  expect(coupons.couponDesc.value).toBe('已选1张优惠券,共优惠10元')
  expect(amounts.finalTotalAmount.value).toBe('113.45')
  expect(accounts.payment.value).toEqual([CASH])
  expect(payLines.payAmountList.value).toMatchObject([{ payType: 'cash', amount: '113.45' }])

  points.handleScoreChange('250')
  expect(amounts.finalTotalAmount.value).toBe('111.45')
  points.scoreBlurHandler()
  expect(sale.header.orderDetail.value).toMatchObject({ score: 200, scoreAmount: 2, asAmountPromotionId: 77 })
  expect(payLines.payAmountList.value).toMatchObject([{ amount: '111.45' }])
})

test.each([
  ['an empty cart', () => sale.cart.clear(), '请选择商品'],
  ['no warehouse', () => sale.header.update({ depot: null }), '请选择仓库'],
  ['nobody to sell to', () => void (sale.customer.clientDetail.value = {}), '请选择会员'],
  ['a sale being held', () => sale.panels.lock('正在挂单'), '正在挂单']
])('结算 refuses %s', async (_, spoil, message) => {
  ringUp()
  spoil()
  await settlement().toSalesForm()
  expect(messages.showText).toHaveBeenCalledWith(message)
  expect(sale.panels.isFormShown.value).toBe(false)
})

describe('goods that miss their promotion', () => {
  const offFrom200: SalesPromotionDTO = {
    id: 4,
    promotionType: 400,
    salesPromotionConditionValue: 'reduce',
    salesPromotionCondition: 1,
    salesPromotionConditionConfig: 200,
    salesPromotionConditionDiscount: 30
  }
  const joined = () => sale.cart.cartList.value[0]!.skuList[0]!.promotionActivity?.id
  const cart = () => [cartLine({ goodsSn: 'A', promotionActivity: offFrom200 })]

  test.each<[string, boolean, number | undefined, boolean]>([
    ['leave it when the cashier wants new prices', true, undefined, false],
    ['stay as they are when sold directly', false, 4, true]
  ])('%s', async (_, answer, promotion, isDirectSale) => {
    vi.spyOn(messages, 'confirmed').mockResolvedValue(answer)
    ringUp(cart(), null)
    await settle()
    expect(joined()).toBe(promotion)
    expect(sale.cart.isDirectSale.value).toBe(isDirectSale)
    settlement().closeSalesForm()
    expect(sale.cart.isDirectSale.value).toBe(false)
  })

  test('stay when nobody can tell their new price', async () => {
    vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
    backend.getClientWithPrices = () => Promise.reject(new Error('no reply'))
    ringUp(cart(), null)
    await settle()
    expect(joined()).toBe(4)
    expect(sale.panels.isFormShown.value).toBe(true)
  })
})

test('取消 brings back cart and header, but not what the backend has made of the document', async () => {
  ringUp()
  sale.header.update({ remark: '送礼' })
  await settle()
  settlement().orderDiscount.setOrderDiscount(90)
  sale.header.update({ remark: '改过' })
  expect(settlement().amounts.orderTotals.value.totalTrueAmount).toBe('111.11')
  sale.header.setDocument({ id: 9, ordersSn: 'PF9', optimisticLockVersion: 2 })
  settlement().closeSalesForm()
  expect(settlement().amounts.orderTotals.value.totalTrueAmount).toBe('123.45')
  expect(sale.header.orderDetail.value).toMatchObject({
    discount: 100,
    remark: '送礼',
    id: 9,
    ordersSn: 'PF9',
    optimisticLockVersion: 2
  })
})

test('who shares the sale stays through 取消, and through another member, until the sale ends', async () => {
  ringUp()
  await settle()
  const salerInfo = JSON.stringify([
    { salerId: 5, salerName: '周婷', rate: 50 },
    { salerId: 2, salerName: '小林', rate: 50 }
  ])
  const shared = { saler: { id: 5, name: '周婷' }, salerInfo }
  sale.header.update(shared)
  settlement().closeSalesForm()
  expect(sale.header.orderDetail.value).toMatchObject(shared)
  vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  await sale.customerChoice.setClientDetail({ id: 8 })
  expect(sale.header.orderDetail.value).toMatchObject(shared)
  sale.life.goOnWith([cartLine()])
  expect(sale.header.orderDetail.value).toMatchObject({ saler: { id: 2 }, salerInfo: undefined })
})

test('取消 ends what was typed before the cart is back: nothing is wiped off that', async () => {
  ringUp()
  await settle()
  settlement().orderDiscount.setOrderDiscount(90)
  settlement().amountFields.setKeyboardInputKey('finalTotalAmount')
  settlement().amountFields.keyboardValue.value = '100'
  expect(sale.header.orderDetail.value.wipeZero).not.toBe('')
  settlement().closeSalesForm()
  expect(sale.header.orderDetail.value.wipeZero).toBe('')
})

test('a whole-order discount comes on top of what each piece has at 结算, and leaves typed prices as they were', async () => {
  ringUp([cartLine({ price: '999.00', discount: 88.89, truePrice: '888.00' })], null)
  await settle()
  const first = () => sale.cart.cartList.value[0]!.skuList[0]!
  settlement().orderDiscount.setOrderDiscount('80')
  settlement().orderDiscount.setOrderDiscount('90')
  expect(first()).toMatchObject({ discount: '80.00', truePrice: '799.20' })
  for (const none of ['', '100']) {
    settlement().orderDiscount.setOrderDiscount('90')
    settlement().orderDiscount.setOrderDiscount(none)
    expect(first()).toMatchObject({ discount: 88.89, truePrice: '888.00' })
  }
})

describe('late replies', () => {
  test('of a form that was closed and opened again change nothing', async () => {
    const late: (() => void)[] = []
    backend.getGoodsApplyCoupon = () =>
      new Promise((resolve) =>
        late.push(() => resolve({ statusCode: 1, object: [{ ...TEN_OFF, couponCode: `${late.length}` }] }))
      )
    ringUp()
    await settlement().toSalesForm()
    await vi.waitFor(() => expect(late).toHaveLength(1))
    settlement().closeSalesForm()
    await settlement().toSalesForm()
    await vi.waitFor(() => expect(late).toHaveLength(2))
    late[0]!()
    await new Promise((resolve) => setTimeout(resolve))
    expect(settlement().coupons.couponList.value).toEqual([])
    expect(settlement().calculation.promotionCalcStatus.value).toBe('loading')
    late[1]!()
    await vi.waitFor(() => expect(settlement().calculation.promotionCalcStatus.value).toBe('success'))
    expect(settlement().coupons.couponList.value).toHaveLength(1)
    expect(asked('getOrderClientPointCashOffsetInfo')).toHaveLength(1)
  })

  test('of an order that got another discount leave the new offers to come', async () => {
    const late: (() => void)[] = []
    backend.getGoodsApplyCoupon = () =>
      new Promise((resolve) => late.push(() => resolve({ statusCode: 1, object: [TEN_OFF] })))
    ringUp()
    await settlement().toSalesForm()
    await vi.waitFor(() => expect(late).toHaveLength(1))
    settlement().orderDiscount.setOrderDiscount(90)
    await vi.waitFor(() => expect(late).toHaveLength(2))
    late[0]!()
    const { promotionCalcStatus, gettingPromotion } = settlement().calculation
    await vi.waitFor(() => expect(promotionCalcStatus.value).toBe('success'))
    expect(gettingPromotion.value).toBe(true)
    expect(settlement().amounts.finalTotalAmount.value).toBe('111.11')
    late[1]!()
    await vi.waitFor(() => expect(gettingPromotion.value).toBe(false))
    expect(settlement().amounts.finalTotalAmount.value).toBe('101.11')
  })

  test('that fail are told of, though a coupon was chosen meanwhile', async () => {
    ringUp()
    await settle()
    let fail = () => {}
    backend.getGoodsApplyCoupon = () => new Promise((_, reject) => (fail = () => reject(new Error('timeout'))))
    settlement().orderDiscount.setOrderDiscount(50)
    await new Promise((resolve) => setTimeout(resolve))
    settlement().updateCoupon([TEN_OFF])
    fail()
    await vi.waitFor(() => expect(settlement().calculation.gettingPromotion.value).toBe(false))
    expect(settlement().calculation.promotionCalcStatus.value).toBe('failed')
  })

  test('a coupon is gone once the cart has changed', async () => {
    ringUp()
    await settle()
    settlement().closeSalesForm()
    expect(settlement().amounts.finalTotalAmount.value).toBe('113.45')
    sale.cart.change((list) => [...list, cartLine()])
    expect(settlement().amounts.finalTotalAmount.value).toBe('223.45')
  })
})

describe('coupons that a hand has touched', () => {
  const FIVE_OFF = { ...TEN_OFF, couponCode: 'F', benifitAmount: 5 }
  const due = () => settlement().amounts.finalTotalAmount.value
  const reload = () => settlement().refreshClientInfo()
  beforeEach(async () => {
    backend.getGoodsApplyCoupon = { statusCode: 1, object: [TEN_OFF, FIVE_OFF] }
    ringUp()
    await settle()
  })

  test('stay dropped or chosen, whatever is asked anew, for this sale and its member', async () => {
    settlement().updateCoupon([])
    await reload()
    expect(due()).toBe('123.45')
    settlement().updateCoupon([FIVE_OFF])
    settlement().orderDiscount.setOrderDiscount(50)
    await reload()
    expect(due()).toBe('56.73')
    settlement().closeSalesForm()
    await settle()
    expect(due()).toBe('118.45')
    settlement().closeSalesForm()
    await sale.life.finish()
    sale.customer.clientDetail.value = { id: 8 }
    sale.cart.change(() => [cartLine()])
    await settle()
    expect(due()).toBe('90.00')
  })

  test('that are not allowed any more are told of, and come back when they are', async () => {
    settlement().updateCoupon([FIVE_OFF])
    backend.getGoodsApplyCoupon = { statusCode: 1, object: [TEN_OFF] }
    await reload()
    expect(due()).toBe('123.45')
    expect(messages.showText).toHaveBeenCalledWith('已选的优惠券不能用于现在的订单，请核对优惠券')
    backend.getGoodsApplyCoupon = { statusCode: 1, object: [TEN_OFF, FIVE_OFF] }
    await reload()
    expect(due()).toBe('118.45')
  })

  test('go on counting at the register while the cart changes', async () => {
    settlement().updateCoupon([FIVE_OFF])
    settlement().closeSalesForm()
    sale.cart.change((list) => [...list, cartLine()])
    await sale.customerChoice.isSaleKnown()
    expect(due()).toBe('218.45')
  })

  test('count at the register again when the form was left because its offers had failed', async () => {
    settlement().updateCoupon([FIVE_OFF])
    backend.clientAllowUseCoupon = { statusCode: 0, content: '系统繁忙' }
    await reload()
    expect(due()).toBe('123.45')
    backend.clientAllowUseCoupon = { object: true }
    settlement().closeSalesForm()
    await sale.customerChoice.isSaleKnown()
    expect(due()).toBe('118.45')
  })

  test('are what the cashier goes for when goods are added for one of them', async () => {
    const far = { ...FIVE_OFF, couponCode: 'far', isCanUse: false, shortage: 50, benifitAmount: 30 }
    settlement().updateCoupon([far], true)
    expect([sale.panels.isFormShown.value, due()]).toEqual([false, '113.45'])
    backend.getGoodsApplyCoupon = { statusCode: 1, object: [TEN_OFF, { ...far, isCanUse: true, shortage: 0 }] }
    sale.cart.change((list) => [...list, cartLine()])
    await settle()
    expect(due()).toBe('193.45')
    // For another one there are never enough.
    settlement().updateCoupon([{ ...far, couponCode: 'further' }], true)
    await settle()
    expect(due()).toBe('193.45')
    settlement().closeSalesForm()
    backend.getGoodsApplyCoupon = { statusCode: 1, object: [TEN_OFF, far] }
    sale.cart.change((list) => list.slice(0, 1))
    await settle()
    expect(due()).toBe('113.45')
  })

  test('are none of those that the cashier gave up for another one before there were enough goods', async () => {
    const short = (coupon: typeof TEN_OFF) => ({ ...coupon, isCanUse: false, shortage: 50 })
    backend.getGoodsApplyCoupon = { statusCode: 1, object: [short(FIVE_OFF), short(TEN_OFF)] }
    await reload()
    settlement().updateCoupon([short(FIVE_OFF)], true)
    await settle()
    settlement().updateCoupon([{ ...short(TEN_OFF), couponCode: 'further' }], true)
    backend.getGoodsApplyCoupon = { statusCode: 1, object: [TEN_OFF, FIVE_OFF] }
    sale.cart.change((list) => [...list, cartLine()])
    await settle()
    expect(due()).toBe('213.45')
  })
})

test('the company lets no coupon join points: whatever is asked anew, points that are used keep them out', async () => {
  company({ notUsePointsWithCoupons: 1 })
  ringUp()
  await settle()
  settlement().updateCoupon([])
  await vi.waitFor(() => expect(settlement().points.maxScore.value).toBe(500))
  settlement().points.handleScoreChange('500')
  settlement().orderDiscount.setOrderDiscount(100)
  await settlement().refreshClientInfo()
  expect(settlement().amounts.finalTotalAmount.value).toBe('118.45')
  expect(settlement().coupons.selectedCoupon.value).toEqual([])
})

test('that coupons were refused is no answer: it is told, asked again, and then the cashier decides', async () => {
  vi.useFakeTimers()
  const confirmed = vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  backend.clientAllowUseCoupon = { statusCode: 0, content: '系统繁忙' }
  ringUp()
  sale.header.update({ score: 100, scoreAmount: 1 })
  await settlement().toSalesForm()
  const { calculation, amounts } = settlement()
  await vi.waitFor(() => expect(calculation.promotionCalcStatus.value).toBe('failed'))
  expect(messages.showFail).toHaveBeenCalledWith('优惠计算失败，请点击「重新计算优惠」')
  expect([amounts.finalTotalAmount.value, confirmed.mock.calls]).toEqual(['123.45', []])
  calculation.retryLoadPromotion()
  await vi.advanceTimersByTimeAsync(300)
  await vi.waitFor(() => expect(confirmed).toHaveBeenCalledOnce())
  expect(calculation.promotionCalcStatus.value).toBe('success')
})

test.each([
  ['another try', () => settlement().calculation.retryLoadPromotion()],
  ['整单折扣', () => settlement().orderDiscount.setOrderDiscount(100)],
  ['a look at another page', () => settlement().refreshClientInfo(false)]
])('coupons, and points that nobody could value, count again after %s', async (_, ask) => {
  vi.useFakeTimers()
  backend.getOrderClientPointCashOffsetInfo = { statusCode: 0, content: '系统繁忙' }
  ringUp()
  sale.header.update({ score: 100, scoreAmount: 1 })
  await settlement().toSalesForm()
  const { calculation, amounts } = settlement()
  await vi.waitFor(() => expect(calculation.promotionCalcStatus.value).toBe('failed'))
  backend.getOrderClientPointCashOffsetInfo = { statusCode: 1, object: RULE }
  void ask()
  await vi.advanceTimersByTimeAsync(300)
  await vi.waitFor(() => expect(calculation.promotionCalcStatus.value).toBe('success'))
  expect(amounts.finalTotalAmount.value).toBe('112.45')
})

test('what points are worth says nothing of coupons that have failed beside it', async () => {
  ringUp()
  await settle()
  let [value, fail] = [() => {}, () => {}]
  backend.getOrderClientPointCashOffsetInfo = () =>
    new Promise((resolve) => (value = () => resolve({ statusCode: 1, object: RULE })))
  backend.getGoodsApplyCoupon = () => new Promise((_, reject) => (fail = () => reject(new Error('timeout'))))
  settlement().orderDiscount.setOrderDiscount(90)
  const looked = settlement().refreshClientInfo(false)
  await vi.waitFor(() => expect(asked('getOrderClientPointCashOffsetInfo')).toHaveLength(2))
  fail()
  const { promotionCalcStatus } = settlement().calculation
  await vi.waitFor(() => expect(promotionCalcStatus.value).toBe('failed'))
  value()
  await looked
  expect(promotionCalcStatus.value).toBe('failed')
})

test('points that another request has left out meanwhile count again, and go on keeping coupons out', async () => {
  company({ notUsePointsWithCoupons: 1 })
  ringUp()
  sale.header.update({ score: 200, scoreAmount: 2 })
  await settle()
  let answer = () => {}
  backend.getGoodsApplyCoupon = () =>
    new Promise((resolve) => (answer = () => resolve({ statusCode: 1, object: [TEN_OFF] })))
  settlement().orderDiscount.setOrderDiscount(100)
  await vi.waitFor(() => expect(asked('getGoodsApplyCoupon')).toHaveLength(2))
  backend.getOrderClientPointCashOffsetInfo = { statusCode: 0, content: '系统繁忙' }
  await settlement().refreshClientInfo(false)
  const { promotionCalcStatus } = settlement().calculation
  expect(promotionCalcStatus.value).toBe('failed')
  backend.getOrderClientPointCashOffsetInfo = { statusCode: 1, object: RULE }
  backend.getGoodsApplyCoupon = { statusCode: 1, object: [TEN_OFF] }
  answer()
  await vi.waitFor(() => expect(promotionCalcStatus.value).toBe('success'))
  expect(settlement().amounts.finalTotalAmount.value).toBe('121.45')
})

test('coupons that another request has taken out by its failure are asked for again', async () => {
  ringUp()
  let [fail, value] = [() => {}, () => {}]
  backend.clientGet = () => new Promise((_, reject) => (fail = () => reject(new Error('timeout'))))
  backend.getOrderClientPointCashOffsetInfo = () =>
    new Promise((resolve) => (value = () => resolve({ statusCode: 1, object: RULE })))
  await settlement().toSalesForm()
  settlement().orderDiscount.setOrderDiscount(100)
  await vi.waitFor(() => expect(asked('getOrderClientPointCashOffsetInfo')).toHaveLength(1))
  fail()
  const { promotionCalcStatus } = settlement().calculation
  await vi.waitFor(() => expect(promotionCalcStatus.value).toBe('failed'))
  backend.getOrderClientPointCashOffsetInfo = { statusCode: 1, object: RULE }
  value()
  await vi.waitFor(() => expect(promotionCalcStatus.value).toBe('success'))
  expect(settlement().amounts.finalTotalAmount.value).toBe('113.45')
})

test('when offers fail, none counts and 收银 waits for another try', async () => {
  vi.useFakeTimers()
  backend.getOrderClientPointCashOffsetInfo = () => Promise.reject(new Error('timeout of 1000ms'))
  ringUp()
  await settlement().toSalesForm()
  const { calculation, amounts } = settlement()
  await vi.waitFor(() => expect(calculation.promotionCalcStatus.value).toBe('failed'))
  expect(messages.showFail).toHaveBeenCalledWith('优惠计算失败，请点击「重新计算优惠」')
  expect(amounts.finalTotalAmount.value).toBe('123.45')

  backend.getOrderClientPointCashOffsetInfo = { statusCode: 1, object: RULE }
  calculation.retryLoadPromotion()
  calculation.retryLoadPromotion()
  await vi.advanceTimersByTimeAsync(300)
  await vi.waitFor(() => expect(calculation.promotionCalcStatus.value).toBe('success'))
  expect(asked('getOrderClientPointCashOffsetInfo')).toHaveLength(2)
  expect(amounts.finalTotalAmount.value).toBe('113.45')
})

test('a walk-in pays the rounded sum at once, and what the cashier makes of it stays', async () => {
  const configValue = JSON.stringify({ enableWipeZero: 1, wipeZeroRule: 'floor', wipeZeroAccuracy: 'yuan' })
  appStore.commit('user/SET_USER_CONFIGS', [{ configKey: 'retailCashierConfig', configValue }])
  let answer: (reply: object) => void = () => {}
  backend.getBaseConfigInfo = () => new Promise((resolve) => (answer = resolve))
  ringUp(undefined, null)
  await settlement().toSalesForm()
  expect(settlement().amounts.finalTotalAmount.value).toBe('123.00')
  settlement().wipeZero.setWipeZeroValue('3.45')
  answer({ statusCode: 1 })
  await new Promise((resolve) => setTimeout(resolve))
  expect(settlement().amounts.finalTotalAmount.value).toBe('120.00')
})

test('that the points service is out is no news to a walk-in', async () => {
  ringUp(undefined, null)
  await settlement().toSalesForm()
  const url = expect.stringContaining('getBaseConfigInfo') as string
  const silent = expect.objectContaining({ url, muteNetworkError: true, ignoreError: true }) as never
  await vi.waitFor(() => expect(httpRequest).toHaveBeenCalledWith(silent))
})

describe('typing amounts', () => {
  const press = (key: string) => {
    const { amountFields, payLines } = settlement()
    const field = payLines.currentInputKey.value >= 0 ? payLines.keyboardValue : amountFields.keyboardValue
    field.value = key === '<' ? field.value.slice(0, -1) : field.value + key
  }
  const type = (keys: string) => [...keys].forEach(press)

  test('the received amount and small change follow each other', async () => {
    ringUp([cartLine({ price: '98.50' })], null)
    await settle()
    const { amountFields, amounts, payLines } = settlement()
    amountFields.setKeyboardInputKey('finalTotalAmount')
    type('<<<<<100')
    expect(amounts.finalTotalAmount.value).toBe('100')
    expect(Number(sale.header.orderDetail.value.wipeZero)).toBe(-1.5)
    payLines.setKeyboardInputKey(0)
    expect(amounts.finalTotalAmount.value).toBe('100.00')

    amountFields.setKeyboardInputKey('wipeZero')
    type('0.5')
    expect(amounts.finalTotalAmount.value).toBe('98.00')
    expect(payLines.payAmountList.value).toMatchObject([{ amount: '98.00' }])
  })

  test('who taps an amount or has pressed Enter means another one; ⌫ corrects what stands there', async () => {
    ringUp()
    await settle()
    const { amountFields, amounts, payLines } = settlement()
    const paid = () => payLines.payAmountList.value[0]!.amount
    // The first tap takes the selection away.
    payLines.setKeyboardInputKey(0)
    type('2005')
    expect(paid()).toBe('2005')
    payLines.setKeyboardInputKey(-1)
    payLines.setKeyboardInputKey(0)
    payLines.setKeyboardInputKey(0)
    type('<')
    expect(paid()).toBe('2005.0')
    type('12')
    expect(paid()).toBe('2005.01')
    payLines.setKeyboardInputKey(0)
    payLines.setKeyboardInputKey(0)
    type('.5')
    expect(paid()).toBe('0.5')
    payLines.end()
    expect(payLines.selectInputAccount.value).toBe(true)
    type('60')
    expect(paid()).toBe('60')
    amountFields.setKeyboardInputKey('finalTotalAmount')
    type('110')
    expect(amounts.finalTotalAmount.value).toBe('110')
    amountFields.setKeyboardInputKey('wipeZero')
    type('.5')
    expect(sale.header.orderDetail.value.wipeZero).toBe('0.5')
  })

  test.each<[string, PayingAccount[], string[], string[]]>([
    ['cash', [CASH], ['10'], ['100']],
    ['cash, while another takes the rest', [CASH, SCAN], ['10', '113.45'], ['100', '13.45']]
  ])('offers that arrive meanwhile leave %s as it is typed', async (_, payment, typed, after) => {
    let answer: (reply: object) => void = () => {}
    backend.getGoodsApplyCoupon = () => new Promise((resolve) => (answer = resolve))
    ringUp()
    sale.header.update({ payment })
    await settlement().toSalesForm()
    await vi.waitFor(() => expect(asked('getGoodsApplyCoupon')).toHaveLength(1))
    const { payLines, calculation } = settlement()
    const amounts = () => payLines.payAmountList.value.map(({ amount }) => amount)
    payLines.setKeyboardInputKey(0)
    type('10')
    expect(amounts()).toEqual(typed)
    answer({ statusCode: 1, object: [TEN_OFF] })
    await vi.waitFor(() => expect(calculation.promotionCalcStatus.value).toBe('success'))
    type('0')
    expect(amounts()).toEqual(after)
  })

  test('and the received amount, too', async () => {
    let answer: (reply: object) => void = () => {}
    backend.getGoodsApplyCoupon = () => new Promise((resolve) => (answer = resolve))
    ringUp()
    await settlement().toSalesForm()
    await vi.waitFor(() => expect(asked('getGoodsApplyCoupon')).toHaveLength(1))
    const { amountFields, amounts, calculation } = settlement()
    amountFields.setKeyboardInputKey('finalTotalAmount')
    type('<<<<<<11')
    answer({ statusCode: 1, object: [TEN_OFF] })
    await vi.waitFor(() => expect(calculation.promotionCalcStatus.value).toBe('success'))
    type('0')
    expect(amounts.finalTotalAmount.value).toBe('110')
    expect(Number(sale.header.orderDetail.value.wipeZero)).toBe(3.45)
  })

  test.each(['finalTotalAmount', 'wipeZero', 'cash'] as const)(
    'what a scanner has typed is undone, though offers have arrived meanwhile: %s',
    async (field) => {
      let answer: (reply: object) => void = () => {}
      backend.getGoodsApplyCoupon = () => new Promise((resolve) => (answer = resolve))
      ringUp()
      await settlement().toSalesForm()
      await vi.waitFor(() => expect(asked('getGoodsApplyCoupon')).toHaveLength(1))
      const { amountFields, amounts, calculation, payLines } = settlement()
      if (field === 'cash') payLines.setKeyboardInputKey(0)
      else amountFields.setKeyboardInputKey(field)
      const undo = [amountFields.remember(), payLines.remember()]
      type('69')
      answer({ statusCode: 1, object: [TEN_OFF] })
      await vi.waitFor(() => expect(calculation.promotionCalcStatus.value).toBe('success'))
      undo.forEach((putBack) => putBack())
      expect(amounts.finalTotalAmount.value).toBe('113.45')
      expect(payLines.payAmountList.value).toMatchObject([{ amount: '113.45' }])
    }
  )

  test.each([
    ['the vouchers’ own has come', { ...SCAN, isSystemManaged: true, lockedAmount: 20 }, ['93.45', '20.00']],
    ['another was chosen', SCAN, ['113.45', '0.00']]
  ])('nor does it stay on an account when %s', async (_, account, amounts) => {
    ringUp()
    await settle()
    const { payLines } = settlement()
    payLines.setKeyboardInputKey(0)
    const undo = payLines.remember()
    type('69')
    sale.header.update({ payment: [...sale.header.orderDetail.value.payment, account] })
    type('20')
    undo()
    expect(payLines.payAmountList.value.map(({ amount }) => amount)).toEqual(amounts)
  })

  test('the only account pays what is due again after its amount was deleted', async () => {
    ringUp()
    await settle()
    const { payLines, wipeZero } = settlement()
    payLines.setKeyboardInputKey(0)
    type('<')
    expect(payLines.payAmountList.value).toMatchObject([{ amount: '' }])
    for (const [value, due] of [
      ['0.45', '113.00'],
      ['3.45', '110.00']
    ] as const) {
      wipeZero.setWipeZeroValue(value)
      expect(payLines.payAmountList.value).toMatchObject([{ amount: due }])
    }
  })

  test('an emptied received amount is none, not 0', async () => {
    ringUp([cartLine({ price: '5.00' })], null)
    await settle()
    const { amountFields, amounts } = settlement()
    amountFields.setKeyboardInputKey('finalTotalAmount')
    type('<<<<')
    amountFields.setKeyboardInputKey('')
    expect(amounts.finalTotalAmount.value).toBe('')
  })
})

test.each([
  ['one account replaces the other', false, SCAN, [SCAN], undefined],
  ['two pay together', true, SCAN, [CASH, SCAN], undefined],
  ['but not two in cash', true, { ...CASH, id: 9, name: '抽屉' }, [CASH], '不能重复选择“现金”收款方式']
])('accounts: %s', async (_, isCombination, clicked, kept, message) => {
  appStore.commit('lhpay/onCheckOpenqBarpay', { isAppOpen: 1 } as never)
  ringUp(undefined, null)
  await settle()
  const { accounts } = settlement()
  accounts.isCombination.value = isCombination
  sale.header.update({ payment: [...accounts.payment.value, clicked] })
  accounts.paymentChange(clicked)
  expect(accounts.payment.value).toEqual(kept)
  if (message) expect(messages.showText).toHaveBeenCalledWith(message)
})

test('an account that was chosen is never replaced by the one that the cashier starts with', async () => {
  ringUp(undefined, null)
  sale.header.update({ payment: [SCAN] })
  await settle()
  expect(settlement().accounts.payment.value).toEqual([SCAN])
})

test("the cashier doesn't start with another shop's account", async () => {
  appStore.commit('user/SET_ACCOUNT_LIST', [{ ...CASH, storeId: 4 }, SCAN] as never)
  ringUp(undefined, null)
  await settle()
  expect(settlement().accounts.payment.value).toEqual([])
})

test('收银 waits until it is known how far the balance may pay', async () => {
  company({ clientBalanceUseRestrict: 1 })
  const mayTake = (trueBalance: number) =>
    (backend.getClientOrdersAvailableBalance = { statusCode: 1, object: { status: 1, trueBalance } })
  mayTake(100)
  backend.getGoodsApplyCoupon = { statusCode: 1, object: [] }
  ringUp([cartLine()], { id: 8, balance: '500.00' })
  sale.header.update({ payment: [BALANCE] })
  await settle()
  await vi.waitFor(() => expect(settlement().payLines.payAmountList.value).toMatchObject([{ amount: '100.00' }]))
  mayTake(30)
  sale.header.update({ wipeZero: 10 })
  sale.payment.submitSalesForm()
  await vi.waitFor(() => expect(messages.showFail).toHaveBeenCalledWith('收款金额不足90.00元'))
  expect(asked('getGoodsListStoredCountNew')).toEqual([])
})

test('a balance that nobody could ask for is told as such, and asked for again by the next 收银; an older figure stays', async () => {
  company({ clientBalanceUseRestrict: 1 })
  const answer = (reply: object) => void (backend.getClientOrdersAvailableBalance = { statusCode: 1, ...reply })
  const refusal = { statusCode: 0, content: '系统繁忙' }
  answer(refusal)
  backend.getGoodsApplyCoupon = { statusCode: 1, object: [] }
  ringUp([cartLine()], { id: 8, balance: '-500.00' })
  sale.header.update({ payment: [BALANCE] })
  await settle()
  sale.payment.submitSalesForm()
  await vi.waitFor(() => expect(messages.showFail).toHaveBeenCalledExactlyOnceWith('会员余额查询失败，请重试'))
  answer({ object: { status: 1, balance: 100, trueBalance: 100 } })
  sale.payment.submitSalesForm()
  await vi.waitFor(() => expect(asked('getGoodsListStoredCountNew')).toHaveLength(1))

  answer(refusal)
  await settlement().runGetAvailableBalance()
  expect(settlement().balance.availableBalanceInfo.value.balance).toBe(100)
  const recharge = { recordId: 'r', about: ['8'], amount: '50.00' } as never
  await sentRecharges.send(
    recharge,
    async () => ({ statusCode: 1 }),
    () => ({ end: 'booked' })
  )
  await settlement().refreshClientInfo(false)
  await vi.waitFor(() => expect(settlement().balance.isKnown.value).toBe(false))
})

test('what was typed for cash stays when the balance that could pay becomes known', async () => {
  company({ clientBalanceUseRestrict: 1 })
  let answer: (reply: object) => void = () => {}
  backend.getClientOrdersAvailableBalance = () => new Promise((resolve) => (answer = resolve))
  ringUp([cartLine()])
  await settle()
  const { payLines, balance } = settlement()
  await vi.waitFor(() => expect(asked('getClientOrdersAvailableBalance').length).toBeGreaterThan(0))
  payLines.setKeyboardInputKey(0)
  for (const key of '200') payLines.keyboardValue.value += key
  answer({ statusCode: 1, object: { status: 1, balance: 30, trueBalance: 30 } })
  await vi.waitFor(() => expect(balance.availableBalanceInfo.value.balance).toBe(30))
  expect(payLines.payAmountList.value).toMatchObject([{ amount: '200' }])
})

test('the balance pays what the company allows, and its limit goes with the member', async () => {
  company({ clientBalanceUseRestrict: 1 })
  backend.getClientOrdersAvailableBalance = {
    statusCode: 1,
    object: { status: 1, balance: 30, trueBalance: 30, capitalBalance: 20, giftBalance: 30, priorityBalanceType: 2 }
  }
  backend.getGoodsApplyCoupon = { statusCode: 1, object: [] }
  ringUp([cartLine()])
  sale.header.update({ payment: [BALANCE, CASH] })
  await settle()
  const { payLines, balance } = settlement()
  await vi.waitFor(() =>
    expect(payLines.payAmountList.value).toMatchObject([
      { amount: '30.00', deductGiftBalance: 30 },
      { amount: '70.00' }
    ])
  )
  expect(settlement().ordersUesBalance()).toMatchObject({ balance: 30, giftBalance: 30, capitalBalance: 0 })
  settlement().closeSalesForm()
  sale.customer.clientDetail.value = { id: 9 }
  expect(balance.availableBalanceInfo.value).toEqual({ status: 1 })
})

test.each([
  ['a recharge that covers the payment', 80, true],
  ['one that is too small', 70, false]
])('a balance that is short waits for %s', async (_, newBalance, mayGoOn) => {
  ringUp()
  await settle()
  const { balanceSteps } = settlement()
  expect(await balanceSteps.rechargeFor(80)).toBe(false)
  expect(messages.showText).toHaveBeenCalledWith('无权限操作')

  appStore.commit('user/SET_USER_LOGIN_INFO', { accessResource: ['clientFinanceManReceipt'] } as never)
  const covered = balanceSteps.rechargeFor(80)
  await balanceSteps.rechargeFinishHandler(newBalance)
  expect(await covered).toBe(mayGoOn)
})

test('a balance password that is changed instead, or not given, ends the payment', async () => {
  ringUp()
  await settle()
  const { balanceSteps } = settlement()
  const answers = [
    balanceSteps.onBalanceVerifyConfirm,
    balanceSteps.onOpenBalanceChangePwd,
    settlement().closeSalesForm
  ]
  for (const [index, answer] of answers.entries()) {
    const verified = balanceSteps.verifyBalance(20)
    answer()
    expect(await verified).toBe(!index)
  }
})

describe('salespeople', () => {
  const list = [5, 6, 7].map((val) => ({ val, text: `店员${val}`, status: 1 }))
  const shares = (...ids: number[]) => JSON.stringify(ids.map((salerId) => ({ salerId, salerName: '', rate: 50 })))
  const chosen = () => settlement().salers.selectedSalers.value.map(({ id, rate }) => [id, rate])
  beforeEach(() => {
    appStore.commit('saler/getSaleSalerList', { optionList: list })
    company({ saleMultiSelectSaler: 1 })
    appStore.commit('user/SET_USER_CONFIGS', [{ configKey: 'wholesaleOrderMultiSelectSaler', configValue: 1 }])
  })

  test.each<[string, object, (number | string)[][]]>([
    ['the header names one', { saler: { id: 6, name: '' } }, [[6, 100]]],
    [
      'several share it',
      { salerInfo: shares(5, 7) },
      [
        [5, 50],
        [7, 50]
      ]
    ],
    ['one has left: the rest share alike', { salerInfo: shares(5, 4) }, [[5, 100]]],
    ['all have left: who is signed in', { salerInfo: shares(3, 4) }, [[2, 100]]],
    ['nobody can read it', { salerInfo: '{', saler: { id: 6, name: '' } }, [[6, 100]]]
  ])('%s', (_, header, expected) => {
    ringUp()
    sale.header.update(header)
    expect(chosen()).toEqual(expected)
    // Also for a colleague who chooses only one.
    appStore.commit('user/SET_USER_CONFIGS', [])
    expect(chosen()).toEqual(expected)
  })

  test('the next sale can start with those of this one', async () => {
    ringUp()
    sale.header.update({ saler: { id: 5, name: '甲' }, salerInfo: shares(5, 7) })
    await sale.customerChoice.saveLastSaler(sale.header.orderDetail.value)
    const { configKey, configValue } = asked('saveOrUpdateUserConfigNew')[0]!.data as Record<string, string>
    expect(configKey).toBe('lastSaleOrder.saler')
    expect(JSON.parse(configValue!)).toMatchObject({ val: 5, text: '甲', multiSalerInfo: [{ val: 5 }, { val: 7 }] })
  })

  test('where the company wants one, the first has sold it all', () => {
    company({})
    ringUp()
    sale.header.update({ salerInfo: shares(7, 5) })
    expect(chosen()).toEqual([[7, 100]])
  })
})

test('a preview of what the sale earns belongs to its member', async () => {
  backend.getConsumeBackResult = {
    statusCode: 1,
    object: {
      consumeBackAmountResult: {
        consumeAmount: 100,
        consumeBackAmount: 5,
        consumeBackPromotion: { type: 2, backPercentage: 5, orderAmountRoundingMethod: 'floor' },
        wholesaleOrdersDtVOList: [{ id: 1, goodsSn: 'A', colorId: 1, sizeId: 1, actualPayment: 113.45 }]
      }
    }
  }
  ringUp()
  await settle()
  const { rebate } = settlement()
  await vi.waitFor(() => expect(rebate.showRebateCashbackRow.value).toBe(true))
  expect(rebate.rebateCellCashbackHint.value).toBe('返现5.00')
  expect(rebate.rebateDetailRebateRuleDesc.value).toBe('消费金额*5%，向下取整')
  expect(rebate.rebatePopupGoodsList.value).toMatchObject([{ goodsSn: 'A', amount: '113.45', quantity: 1 }])
  expect(rebate.rebateAnswers()).toEqual({ consumeBackBalanceStatus: true })
  settlement().closeSalesForm()
  sale.customer.clientDetail.value = { id: 9 }
  expect(rebate.rebateAnswers()).toEqual({})
})

test('a refused preview takes nothing from the member: they earn what the backend makes of the sale', async () => {
  backend.getConsumeBackResult = { statusCode: 0, content: '系统繁忙' }
  ringUp()
  await settle()
  await vi.waitFor(() => expect(asked('getConsumeBackResult')).toHaveLength(1))
  await new Promise((resolve) => setTimeout(resolve))
  expect(settlement().rebate.rebateAnswers()).toEqual({ consumeBackBalanceStatus: true, consumeBackCouponStatus: true })
})

test('a sale that ends while its form still waits for money leaves no open payment to the next one', async () => {
  ringUp(undefined, null)
  await settle()
  const { confirmPopupVisible, phone } = sale.payment
  confirmPopupVisible.value = true
  phone.open()
  await sale.life.finish()
  expect([confirmPopupVisible.value, phone.scanPayPopupVisible.value]).toEqual([false, false])
})

test.each(['before', 'during'])('another sum than was agreed to, %s the last check, isn’t booked', async (when) => {
  backend.getGoodsListStoredCountNew = []
  vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  ringUp(undefined, null)
  await settle()
  const { confirmPopupVisible, confirmSubmitSalesForm, submitSalesForm } = sale.payment
  submitSalesForm()
  await vi.waitFor(() => expect(confirmPopupVisible.value).toBe(true))
  const change = () => sale.header.update({ wipeZero: '3.45' })
  if (when === 'before') change()
  else vi.spyOn(sentSales, 'mayBeSent').mockImplementationOnce(async () => (change(), true))
  confirmSubmitSalesForm()
  await vi.waitFor(() => expect(messages.showText).toHaveBeenCalledWith('收款金额有变化，请核对后重新收银'))
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect([confirmPopupVisible.value, asked('wholesaleOrdersApprovalConfirm')]).toEqual([false, []])
})
