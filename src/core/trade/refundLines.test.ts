import { describe, expect, it } from 'vitest'
import type { SettlementMethod } from './paymentKinds'
import {
  addRefundLine,
  balanceLine,
  chooseRefundAccount,
  keepRefundAccounts,
  maxOnlineRefund,
  openRefundLines,
  type RefundDue,
  type RefundLine,
  refundFault,
  removeRefundLine,
  settledLines,
  typeRefundAmount
} from './refundLines'

const account = (id: number, settlementMethod: SettlementMethod, name: string) => ({ id, settlementMethod, name })
const cash = account(1, 'cash', '现金')
const phone = account(2, 'onlinePay', '岚禾支付')
const credit = account(3, 'keepAccount', '挂账')
const till = account(4, 'cash', '钱箱')
const balance = account(5, 'balance', '余额支付')
const accounts = [cash, phone, credit, till, balance]
const paid = (...lines: [{ id: number }, number][]) => lines.map(([{ id }, amount]) => ({ accountId: id, amount }))
const back = (totalAmount: number, maxOnlinePayAmount = 0): RefundDue => ({
  totalAmount,
  maxOnlinePayAmount,
  isRefund: true
})
const due = (totalAmount: number): RefundDue => ({ totalAmount, maxOnlinePayAmount: 0, isRefund: false })
const shown = (lines: RefundLine[]) => lines.map(({ name, amount }) => `${name ?? ''} ${amount}`)

describe('the accounts that a return opens with', () => {
  it.each([
    [
      'by phone what is left there, the rest in cash',
      back(60, 50),
      paid([phone, 80], [cash, 40]),
      ['岚禾支付 50', '现金 10.00']
    ],
    ['nothing left by phone', back(60), paid([phone, 80], [cash, 40]), ['现金 60.00']],
    ['in cash and on account', back(120), paid([cash, 100], [credit, 20]), ['现金 120.00', '挂账 0.00']],
    ['twice in cash', back(50), paid([cash, 30], [till, 20]), ['现金 50.00', ' ']],
    ['principal and gift money', back(50), paid([balance, 30], [balance, 20]), ['余额支付 50.00', ' ']],
    ['accounts that are gone', back(50), [{ accountId: 9, amount: 50 }], ['现金 50.00']],
    ['the customer pays', due(40), [], ['现金 40.00']]
  ])('%s', (_name, amounts, payments, lines) =>
    expect(shown(openRefundLines(accounts, payments, 1, amounts))).toEqual(lines)
  )

  it('the customer pays by phone, when that is how this till starts', () =>
    expect(shown(openRefundLines(accounts, [], 2, due(40)))).toEqual(['岚禾支付 40.00']))

  it('as much goes back by phone as came in and is still there', () => {
    const sale = { barpayAmount: 80, barpayRefundAmount: 30 }
    expect([back(60), back(20), due(60)].map((one) => maxOnlineRefund(sale, one))).toEqual([50, 20, 0])
  })
})

describe('a return split over two accounts', () => {
  const both = openRefundLines(accounts, paid([phone, 80], [cash, 40]), 1, back(60, 50))
  const typed = (lines: RefundLine[], index: number, text: string, amounts: RefundDue) => {
    const result = typeRefundAmount(lines, index, text, amounts)
    return [...shown(result.lines), ...result.messages]
  }
  const single = openRefundLines(accounts, [], 1, back(100))

  it.each([
    ['the other takes the rest', both, 1, '5', back(60, 50), ['岚禾支付 55.00', '现金 5']],
    [
      'no more than can go back',
      both,
      0,
      '55',
      back(60, 50),
      ['岚禾支付 50', '现金 10.00', '岚禾支付退款金额不得大于50.00']
    ],
    ['no more than is due', single, 0, '120', back(100), ['现金 100', '结算金额不能大于总金额']],
    ['one account takes all', addRefundLine(single, back(100)), 0, '60', back(100), ['现金 100.00', ' ']]
  ])('%s', (_name, lines, index, text, amounts, expected) =>
    expect(typed(lines, index, text, amounts)).toEqual(expected)
  )

  it('a second account comes and goes', () => {
    const two = chooseRefundAccount(addRefundLine(single, back(100)), 1, credit, back(100))
    const split = typeRefundAmount(two, 0, '60', back(100)).lines
    expect(shown(split)).toEqual(['现金 60', '挂账 40.00'])
    expect(shown(removeRefundLine(split, 0, back(100)))).toEqual(['挂账 100.00'])
  })

  it('what can’t go back by phone goes over the account that is chosen instead', () =>
    expect(shown(chooseRefundAccount(openRefundLines(accounts, [], 2, back(60)), 0, cash, back(60)))).toEqual([
      '现金 60.00'
    ]))

  it('another shop has other accounts', () =>
    expect(shown(keepRefundAccounts(both, [cash, credit], 3, back(60, 50)))).toEqual(['挂账 60.00', '现金 0.00']))
})

it.each([
  ['too little', back(100), [[cash, 60]], '退款金额和订单金额不一致，请检查'],
  ['too little comes in', due(100), [[cash, 60]], '收款金额和订单金额不一致，请检查'],
  ['no account', due(100), [[undefined, 100]], '请选择结算账户'],
  [
    'cash twice',
    due(100),
    [
      [cash, 60],
      [till, 40]
    ],
    '不能重复选择“现金”收款方式'
  ],
  [
    'a second one without money',
    due(100),
    [
      [cash, 100],
      [till, 0]
    ],
    undefined
  ],
  ['nothing due', due(0), [[cash, 0]], undefined]
] as [string, RefundDue, [typeof cash | undefined, number][], string | undefined][])(
  '%s',
  (_name, amounts, given, fault) => {
    const lines = given.map(([one, amount]): RefundLine =>
      one ? { accountId: one.id, name: one.name, type: one.settlementMethod, amount } : { accountId: '', amount }
    )
    expect(refundFault(lines, amounts)).toBe(fault)
    if (!fault) expect(settledLines(lines)).toHaveLength(lines.length)
  }
)

it.each([
  ['one', ['20', ''], '20'],
  ['two', ['20', '30.5'], '50.50']
])('what goes over the balance, by %s of its accounts', (_name, amounts, amount) => {
  const lines = amounts.map(
    (text, id) => ({ accountId: id, amount: text, type: text ? 'balance' : 'cash' }) as RefundLine
  )
  expect(balanceLine(lines)?.amount).toBe(amount)
})
