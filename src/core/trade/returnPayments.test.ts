import { describe, expect, it } from 'vitest'
import type { SettlementMethod } from './paymentKinds'
import { returnPayments } from './returnPayments'

const account = (type: SettlementMethod, amount: string) => ({ type, amount, accountId: type, name: type })
const cash = (amount: string) => account('cash', amount)
const phone = (amount: string) => account('onlinePay', amount)
const balance = (amount: string) => account('balance', amount)

describe('the payments of a return', () => {
  it.each([
    ['back in cash', '30.00', [cash('30.00')], [['cash', 30]], '30.00'],
    ['back on the balance', '30.00', [balance('30')], [['balance', 0]], '0.00'],
    [
      'back by phone, which stands first',
      '60.00',
      [cash('10'), phone('50')],
      [
        ['onlinePay', 50],
        ['cash', 10]
      ],
      '60.00'
    ],
    ['in cash and from the balance', '-50.00', [balance('20'), cash('30')], [['cash', -30]], '-30.00'],
    ['from the balance, nothing in cash', '-50.00', [cash('0.00'), balance('50')], [['cash', 0]], '0.00'],
    ['from the balance, over two accounts', '-50.00', [balance('20'), balance('30')], [['balance', 0]], '0.00'],
    ['back on the balance, over two accounts', '50.00', [balance('20'), balance('30')], [['balance', 0]], '0.00'],
    ['an even exchange', '0.00', [cash('0.00')], [['cash', 0]], '0.00']
  ])('%s', (_name, trueAmount, lines, pays, alreadyPaid) => {
    const summary = { quantity: 1, trueAmount, refundStatus: Number(trueAmount) > 0 }
    const result = returnPayments(lines, summary)
    expect(result.saleCombinedPays.map(({ accountId, amount }) => [accountId, amount])).toEqual(pays)
    expect(result).toMatchObject({ alreadyPaid, accountId: pays[0]![0] })
  })
  it.each([
    ['phone and cash', '60.00', [cash('10'), phone('50')], true],
    ['nothing goes over the phone, but it is listed', '0.00', [phone('0.00')], true],
    ['the first of two empty lines', '0.00', [phone('0.00'), cash('0.00')], true],
    ['an empty phone line beside another', '30.00', [phone('0.00'), cash('30')], false],
    ['cash', '30.00', [cash('30.00')], false]
  ])('the reason for money back by phone is told: %s', (_name, trueAmount, lines, isByPhone) => {
    const summary = { quantity: 1, trueAmount, refundStatus: Number(trueAmount) > 0 }
    expect(returnPayments(lines, summary).isByPhone).toBe(isByPhone)
  })
})
