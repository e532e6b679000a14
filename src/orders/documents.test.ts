import { expect, test } from 'vitest'
import type { ConsumeBackRecord, LinkedOrder, OrderLine, OrderListRow } from '@/api/documents'
import { amountOf } from '@/core/trade/documentAmounts'
import { paymentKinds } from '@/core/trade/paymentKinds'
import { returnSummary, saleSummary } from './detail/lines'
import { rebateInfo } from './detail/rebate'
import { settlementTexts } from './detail/settlementTexts'
import { accountsOf } from './saleColumns'

const cash = (amount: number) => ({ accountId: 1, accountName: '现金', amount, type: 'cash' })
test.each([
  [{ finalAmount: 100, alreadyPaid: 60, saleCombinedPays: [cash(60)], sourceTerminal: 2 }, '现金：60 余额支付：40'],
  [{ finalAmount: 58, alreadyPaid: 0, accountName: '余额支付', sourceTerminal: 2 }, '余额支付：58'],
  [{ finalAmount: -30, alreadyPaid: -30, itemType: 2, saleCombinedPays: [cash(-30), cash(0)] }, '现金：30'],
  [{ finalAmount: -80, alreadyPaid: -80, itemType: 2, accountName: '现金' }, '现金：0'],
  [{ finalAmount: 0, alreadyPaid: 0 }, '']
])('how %o was settled: %s', (document, texts) => expect(settlementTexts(document).join(' ')).toBe(texts))

const row = (more: Partial<OrderListRow>) => ({ businessType: '销售单', sourceTerminal: 2, ...more }) as OrderListRow
const back = { businessType: '销售退货单', accountNames: '现金' }
test.each([
  [{ trueTotalAmount: 100, alreadyPaid: 60, accountNames: '现金' }, '100.00', '现金+余额支付'],
  [{ trueTotalAmount: 100, alreadyPaid: 60, accountNames: '现金', sourceTerminal: 1 }, '100.00', '现金'],
  [{ trueTotalAmount: 100, alreadyPaid: 0, accountNames: '余额支付' }, '100.00', '余额支付'],
  [{ ...back, trueTotalAmount: 120.5, alreadyPaid: 120.5 }, '-120.50', '现金'],
  [{ ...back, trueTotalAmount: -120.5, alreadyPaid: -20.5 }, '120.50', '现金+余额支付']
])('%o is listed with %s and %s', (more, amount, accounts) => {
  expect([amountOf(row(more)), accountsOf(row(more))]).toEqual([amount, accounts])
})

test('payments are named once each, in their order; a text that can’t be read names none', () => {
  const kinds = ['cash', 'onlinePay', 'cash'].map((payType) => ({ payType }))
  expect([JSON.stringify(kinds), '{', undefined, '{}'].map(paymentKinds)).toEqual(['现金+扫码', '', '', ''])
})

test.each<[ConsumeBackRecord | undefined, Partial<ReturnType<typeof rebateInfo>>]>([
  [undefined, { hasCashBack: false, balanceStatusText: '', showDestroyVoidCouponOption: false }],
  [
    { discountAmount: '5', consumeBackBalanceStatus: 1 },
    { hasCashBack: true, showDestroyRecoverCashbackOption: true, balanceStatusText: '' }
  ],
  [
    { giftAmount: 2, consumeBackBalanceStatus: 0 },
    { hasCashBack: true, showDestroyRecoverCashbackOption: false, balanceStatusText: '已撤销' }
  ],
  [
    { awardCoupon: '[1,2,3]', consumeBackCouponUserList: [{ couponCode: 'FQ1' }] },
    { awardCouponCount: 3, revokedCouponCount: 2, showDestroyVoidCouponOption: true }
  ],
  [{ awardCoupon: 'not a list' }, { hasAwardCoupon: false, revokedCouponCount: 0 }]
])('of %o is left %o', (record, expected) => expect(rebateInfo(record)).toMatchObject(expected))

test('what came back is summed up apart from what was taken instead', () => {
  const line = (type: number, quantity: number, trueAmount: number) => ({ type, quantity, trueAmount }) as OrderLine
  const lines = [line(2, 2, 100.1), line(2, 1, 0.2), line(1, 1, 60)]
  const summed = (list: OrderLine[]) =>
    returnSummary({ frontType: 2, lstWholesaleOrdersDt: list } as LinkedOrder).filter((cell) => cell !== '')
  expect(summed(lines)).toEqual(['合计', ['退货合计', '销售合计'], ['3', '1'], ['100.30', '60.00']])
  expect(summed(lines.slice(0, 2))).toEqual(['合计', '退货合计', '3', '100.30'])
  expect(saleSummary(lines).filter(Boolean)).toEqual(['合计', '4', '160.30'])
})
