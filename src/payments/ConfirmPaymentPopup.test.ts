import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import * as log from '@/core/base/log'
import * as messages from '@/core/base/messages'
import { appStore } from '@/core/store'
import { useRetailCashierConfig, type RetailCashierConfig } from '@/core/store/cashierConfig'
import type { PayAmountLine } from '@/core/trade/payments'
import LhPopup from '@/widgets/LhPopup.vue'
import ConfirmPaymentPopup from './ConfirmPaymentPopup.vue'
import type { SaleFormKeys } from '@/widgets/saleFormKeys'

const line = (payType: PayAmountLine['payType'], amount: string): PayAmountLine => ({
  payType,
  amount,
  name: payType,
  accountId: 1
})
const CASH = [line('cash', '60.00'), line('keepAccount', '40')]

const holdRights = (accessResource: string[]) =>
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 2, cid: 1 }, accessResource })
beforeEach(() => {
  holdRights(['userConfigEdit'])
  vi.spyOn(messages, 'showFail').mockImplementation(() => {})
  vi.spyOn(messages, 'showAlert').mockImplementation(() => {})
})

const config = (change: Partial<RetailCashierConfig> = {}) => ({
  ...useRetailCashierConfig().getRetailCashierConfig(),
  ...change
})

function open(payAmountList: PayAmountLine[], cashierConfig?: RetailCashierConfig, keys: SaleFormKeys = {}) {
  const provide = { salesFormsKeyDownEvent: keys, ...(cashierConfig && { cashierConfig: ref(cashierConfig) }) }
  return mount(ConfirmPaymentPopup, {
    props: { visible: true, payAmountList },
    global: { components: { 'lh-popup': LhPopup }, provide }
  })
}

test.each([
  ['cash', CASH, undefined, true],
  ['cash, at the register', CASH, config(), true],
  ['cash, never to be asked', CASH, config({ showSalePopup: 0 }), false],
  ['scan pay', [...CASH, line('onlinePay', '0.01')], config(), false],
  ['scan pay of nothing', [...CASH, line('onlinePay', '0.00')], config(), true]
])('money by %s', async (_, lines, settings, asks) => {
  const popup = open(lines, settings)
  await nextTick()
  expect(popup.findComponent(LhPopup).props('visible')).toBe(asks)
  expect(popup.emitted('confirm')?.length).toBe(asks ? undefined : 1)
  if (asks) expect(popup.find('.total').text()).toBe('合计金额100.00')
})

test('a failure to open is reported', () => {
  const report = vi.spyOn(log, 'setErrorAliLog').mockReturnValue()
  const cashierConfig = ref(undefined)
  mount(ConfirmPaymentPopup, {
    props: { visible: true, payAmountList: CASH },
    global: { components: { LhPopup }, provide: { cashierConfig } }
  })
  expect(report).toHaveBeenCalledWith('catchSubmitSales', {
    error: expect.stringContaining('showSalePopup'),
    submitProcess: { paymentList: CASH, cashierConfig: undefined, isHaveLhPay: false, finallyPopupVisible: false }
  })
})

test('who may not change the settings can only go on being asked', async () => {
  const popup = open(CASH, config())
  await nextTick()
  const confirm = () => popup.find('.van-button--primary').trigger('click')
  await popup.find('.van-checkbox').trigger('click')
  holdRights([])
  await confirm()
  expect(messages.showFail).toHaveBeenCalledWith('您的权限不足，请联系贵公司负责人授权')
  expect(popup.emitted()).not.toHaveProperty('confirm')

  holdRights(['userConfigEdit'])
  await confirm()
  expect(popup.emitted('edit')).toEqual([[config({ showSalePopup: 0 })]])
  expect(popup.emitted('confirm')).toHaveLength(1)
})

test('it has the keys while it is open, and leaves alone what the sale form takes back earlier', async () => {
  const submit = () => {}
  const submitAnew = () => {}
  const keys: SaleFormKeys = { Enter: submit }
  const popup = open(CASH, undefined, keys)
  keys.Enter!()
  expect(popup.emitted('confirm')).toHaveLength(1)
  keys.Barcode!('6901234567892')
  expect(messages.showAlert).not.toHaveBeenCalled()
  keys.Barcode!('134567890123456789')
  expect(messages.showAlert).toHaveBeenCalledOnce()

  await popup.setProps({ submitting: true })
  keys.Enter!()
  expect(popup.emitted('confirm')).toHaveLength(1)

  await popup.setProps({ visible: false })
  expect(keys).toEqual({ Enter: submit, Escape: undefined, Barcode: undefined })

  await popup.setProps({ visible: true })
  keys.Enter = submitAnew
  popup.unmount()
  expect(keys.Enter).toBe(submitAnew)
})
