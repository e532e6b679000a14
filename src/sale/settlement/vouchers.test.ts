import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import type { RequestDescription } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { appStore } from '@/core/store'
import { getCertificateInfo } from '@/api/register'
import { couponRecord } from '@/core/trade/vouchers'
import { cartLine } from '@/test/carts'
import { signedIn } from '../../../sandbox/backend.ts'
import { createSale, type Sale } from '../sale'

let backend: ReturnType<typeof signedIn>
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) => backend.ask(request)
}))

const CASH = { id: 1, name: '现金', settlementMethod: 'cash' as const }
const DOUYIN = { id: 6, name: '抖音团购', settlementMethod: 'keepAccount' as const }

let sale: Sale
beforeEach(() => {
  backend = signedIn()
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, realName: '小林', cid: 1 }, accessResource: [] })
  appStore.commit('user/SET_ACCOUNT_LIST', [CASH, DOUYIN])
  vi.spyOn(messages, 'showText').mockImplementation(() => {})
  sale = effectScope().run(createSale)!
  sale.header.update({ depot: { val: 1, text: '春熙店仓', storeId: 1 } })
  sale.customer.clientText.value = '散客'
  sale.cart.change(() => [cartLine({ goodsSn: 'A', price: '200.00' })])
})

/** Some of three vouchers that take 10.10 off each and bring the shop 39.90. */
async function take(quantity: number) {
  const { object } = await getCertificateInfo({ comStoreId: 1, code: '100200300401' })
  sale.vouchers.applyCouponAccountFromVerify(object!)
  sale.settlement.updateDouYinCoupon([[object!.orderId, couponRecord(object!, { quantity, maxQuantity: 3 })]])
}

test('vouchers lower what is due, and the platform pays its part into an account that the cashier leaves alone', async () => {
  sale.header.update({ payment: [CASH, DOUYIN] })
  await take(2)
  const { amounts, payLines } = sale.settlement
  expect(amounts.finalTotalAmount.value).toBe('179.80')
  expect(payLines.payAmountList.value).toMatchObject([
    { accountId: 1, amount: '100.00' },
    { accountId: 6, amount: '79.80', isSystemManaged: true }
  ])
  expect(messages.showText).toHaveBeenCalledWith('抖音券账户金额已由券实收自动填充')
  expect(sale.vouchers.calcReceivedAmountByQuantity('7001', 3)).toBe(119.7)

  await take(1)
  expect(payLines.payAmountList.value).toMatchObject([{ amount: '150.00' }, { amount: '39.90' }])
  sale.vouchers.clearDouYinCoupons(true)
  expect(payLines.payAmountList.value).toMatchObject([{ accountId: 1, amount: '200.00' }])
})

test('where the shop has no account for them, it is known how much the vouchers have paid', async () => {
  appStore.commit('user/SET_ACCOUNT_LIST', [CASH, { ...DOUYIN, storeId: 2 }])
  await take(2)
  const { unbookedAmount } = sale.vouchers
  expect(unbookedAmount.value.toFixed(2)).toBe('79.80')
  // The list of accounts may come late.
  appStore.commit('user/SET_ACCOUNT_LIST', [CASH, { ...DOUYIN, storeId: '1' }])
  expect(unbookedAmount.value.toFixed(2)).toBe('0.00')
  expect(sale.settlement.payLines.payAmountList.value).toMatchObject([{ accountId: 6, amount: '79.80' }])
})

test('what the platform has redeemed stays with its customer, and bars 清空', async () => {
  await take(2)
  await sale.vouchers.handleVerifyCertificate()
  await take(3)
  expect(sale.vouchers.hasVerifiedCoupons()).toBe(true)
  await sale.life.clearAllData()
  expect(messages.showText).toHaveBeenCalledWith('存在已核销的抖音券，无法清空，请先收银或挂单')
  await sale.warehouse.setStorehouse(null)
  expect(sale.header.storehouse.value?.val).toBe(1)

  await sale.life.resetSaleData()
  // Nor do they pay for another customer's order.
  await sale.heldOrders.takeHeldOrder({ ordersSn: 'LS1' } as never)
  expect(messages.showText).toHaveBeenLastCalledWith('存在已核销的抖音券，无法取单，请先收银或撤销')
  expect(sale.vouchers.douYinPromotionQuantity.value).toBe(2)
  await sale.life.finish()
  expect(sale.vouchers.douYinPromotionQuantity.value).toBe(0)
  expect(sale.header.orderDetail.value.payment).toEqual([])
})

test('a voucher that the platform refuses stays as it was, and the cashier hears why', async () => {
  backend.shop.voucherOrders[0]!.certificates[0]!.expireTime = 1
  await take(1)
  await expect(sale.vouchers.handleVerifyCertificate()).rejects.toThrow('券已过期')
  expect(sale.vouchers.hasVerifiedCoupons()).toBe(false)
  backend.makeTrouble({ path: 'verifyCertificate', lost: 'before' })
  await expect(sale.vouchers.handleVerifyCertificate()).rejects.toThrow('核销结果为空')
})

test.each([
  ['lost', { lost: 'before' }],
  ['refused', { refusal: 'deleted' }]
] as const)('whether the shop takes vouchers was %s: its sale form asks again', async (_, trouble) => {
  const { douYinIsAuthorized, checkDouYinAuthorization } = sale.vouchers
  backend.makeTrouble({ path: 'getComStorePoiList', ...trouble })
  await checkDouYinAuthorization()
  expect(douYinIsAuthorized.value).toBe(false)
  await sale.settlement.toSalesForm()
  await vi.waitFor(() => expect(douYinIsAuthorized.value).toBe(true))
})

test('an account that vouchers fill is paid by no phone, even if it could be', async () => {
  const byPhone = { settlementMethod: 'onlinePay' as const }
  const [first, second] = [
    { ...DOUYIN, ...byPhone },
    { id: 2, name: '扫码', ...byPhone }
  ]
  appStore.commit('user/SET_ACCOUNT_LIST', [first, CASH, second])
  vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  await sale.vouchers.loadCouponAccountConfig()
  const { payment, header, settlement } = sale
  const booked = () => backend.shop.documents.at(-1)
  const line = cartLine({
    ...backend.shop.goods[0]!.skus[0]!,
    goodsSn: backend.shop.goods[0]!.goodsSn,
    price: '200.00'
  })

  sale.cart.change(() => [line])
  await take(1)
  header.update({ payment: [...header.orderDetail.value.payment, CASH] })
  await settlement.toSalesForm()
  payment.submitSalesForm()
  await vi.waitFor(() => expect(payment.confirmPopupVisible.value).toBe(true))
  payment.confirmSubmitSalesForm()
  await vi.waitFor(() =>
    expect(booked()).toMatchObject({ kind: 'sale', payments: [{ accountId: 6 }, { accountId: 1 }] })
  )

  sale.cart.change(() => [line])
  await payment.quickPayment(`13${'0'.repeat(15)}1`)
  expect(booked()).toMatchObject({ kind: 'sale', payments: [{ accountId: 2 }] })
})
