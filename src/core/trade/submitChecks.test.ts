import { expect, test } from 'vitest'
import { methodTraits, type SettlementMethod } from './paymentKinds'
import { whyNotSubmit } from './submitChecks'

const paid = (payType: SettlementMethod, amount: string, isSystemManaged = false) => ({
  accountId: payType,
  name: methodTraits(payType).name,
  payType,
  amount,
  isSystemManaged
})

test.each([
  ['no account', '0.00', [], '请选择收款方式'],
  ['no amount due', '', [paid('cash', '0')], '请输入实收金额'],
  ['less than nothing due', '-1.00', [paid('cash', '0')], '实收金额不能小于0'],
  ['a phone, and nothing due', '0.00', [paid('onlinePay', '0')], '使用扫码时实收合计金额须大于零'],
  ['more cash than is due, which gives change', '100.00', [paid('cash', '150')], undefined],
  ['more on account than is due', '100.00', [paid('keepAccount', '100.01')], '收款金额不能大于实收金额'],
  [
    'more from the balance than vouchers leave',
    '100.00',
    [paid('keepAccount', '30', true), paid('balance', '71')],
    '收款金额不能大于实收金额'
  ]
])('收银 with %s', (_name, finalTotalAmount, payAmountList, reason) => {
  expect(whyNotSubmit({ finalTotalAmount, payAmountList, saler: { id: 1 } })).toBe(reason)
})

test('收银 without a salesperson', () => {
  expect(whyNotSubmit({ finalTotalAmount: '1.00', payAmountList: [paid('cash', '1')] })).toBe('请选择销售员')
})
