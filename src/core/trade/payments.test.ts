import { describe, expect, test } from 'vitest'
import type { BalanceTerms } from './balance'
import {
  activateLine,
  changeAmount,
  dealAmount,
  isClosed,
  type PayAmountLine,
  type PayingAccount,
  phoneLine,
  rebuildLines,
  setDeductAmount,
  typeAmount
} from './payments'

const cash: PayingAccount = { id: 1, name: '现金', settlementMethod: 'cash' }
const scan: PayingAccount = { id: 2, name: '扫码', settlementMethod: 'onlinePay' }
const balance: PayingAccount = { id: 3, name: '余额', settlementMethod: 'balance' }
const voucher: PayingAccount = { ...scan, id: 4, name: '抖音', isSystemManaged: true, lockedAmount: 30 }
const upTo30: BalanceTerms = { status: 1, trueBalance: 30, trueNotGiftBalance: 20, capitalBalance: 20, giftBalance: 10 }

const amounts = (lines: PayAmountLine[]) => lines.map(({ amount }) => amount)

/** Presses keys one by one, as the keyboard does. */
function press(lines: PayAmountLine[], index: number, keys: string, terms?: BalanceTerms) {
  const messages: string[] = []
  let current = activateLine(lines, -1, index)
  for (const [at, key] of [...keys].entries()) {
    const held = current[index]!.amount
    const text = key === '<' ? held.slice(0, -1) : held + key
    const isSelected = !at && held !== ''
    const typed = typeAmount(current, { index, text, isSelected }, { totalAmount: 100, balance: terms }, '太多')
    if (typed.message) messages.push(typed.message)
    current = typed.lines
  }
  return { lines: current, amounts: amounts(current), messages }
}

describe('dealing 100 over accounts', () => {
  test.each<[string, PayingAccount[], BalanceTerms | undefined, string[]]>([
    ['the first takes it all', [cash, scan], undefined, ['100.00', '0.00']],
    ['vouchers hold their part', [voucher, cash], undefined, ['30.00', '70.00']],
    ['vouchers hold more than is due', [cash, { ...voucher, lockedAmount: 120 }], undefined, ['0.00', '120.00']],
    ['the balance takes what it may', [balance, cash], upTo30, ['30.00', '70.00']],
    ['nothing is left for the balance', [cash, balance], upTo30, ['100.00', '0.00']],
    ['a balance alone stays at its limit', [balance], upTo30, ['30.00']],
    ['a balance that may not pay', [balance, cash], { ...upTo30, status: 2 }, ['0.00', '100.00']],
    ['a balance without restriction', [balance, cash], undefined, ['100.00', '0.00']]
  ])('%s', (_, accounts, terms, dealt) => {
    expect(amounts(dealAmount(accounts, { totalAmount: 100, balance: terms }))).toEqual(dealt)
  })
})

test.each<[string, PayingAccount[], number, string, string[], string[]]>([
  ['cash alone may exceed: change', [cash], 0, '150', ['150'], []],
  ['any other line alone covers all', [scan], 0, '5', ['100.00'], []],
  ['a key too many changes nothing', [scan], 0, '<10', ['100.00'], ['太多', '最多支持两位小数']],
  ['scan takes what cash leaves', [cash, scan], 0, '60', ['60', '40'], []],
  ['in its shortest form', [cash, scan], 0, '59.5', ['59.5', '40.5'], []],
  ['cash beyond what is due leaves nothing', [cash, scan], 0, '120', ['120', '0'], []],
  ['scan beyond what is due is refused', [cash, scan], 1, '120', ['88', '12'], ['太多']],
  ['a third decimal is refused', [cash, scan], 0, '12.345', ['12.34', '87.66'], ['最多支持两位小数']],
  ['a deletion empties a selected field', [cash, scan], 0, '<', ['', '100'], []],
  ['a text is always a number', [cash, scan], 0, '.5.', ['0.5', '99.5'], []],
  ['vouchers stay as they are', [voucher, cash, scan], 1, '50', ['30.00', '50', '20'], []]
])('%s', (_, accounts, index, keys, typed, messages) => {
  const lines = dealAmount(accounts, { totalAmount: 100 })
  expect(press(lines, index, keys)).toMatchObject({ amounts: typed, messages })
})

test('a balance of at most 30 beside cash follows what is typed into either', () => {
  const lines = dealAmount([balance, cash], { totalAmount: 100, balance: upTo30 })
  expect(press(lines, 1, '80', upTo30).amounts).toEqual(['20', '80'])
  expect(press(lines, 1, '50', upTo30).amounts).toEqual(['30', '50'])
  expect(press(lines, 0, '25', upTo30).amounts).toEqual(['25', '75'])
  expect(press(lines, 0, '31', upTo30)).toMatchObject({
    amounts: ['3', '97'],
    messages: ['余额支付不可超出本单可用余额']
  })
})

test('change is what is handed over beyond the amount that vouchers leave open', () => {
  const lines = press(dealAmount([voucher, cash], { totalAmount: 100 }), 1, '100').lines
  expect([20, 100, 150].map((totalAmount) => changeAmount(lines, totalAmount))).toEqual(['100.00', '30.00', '0.00'])
})

test('leaving a field makes an amount of it, and a zero makes room for typing', () => {
  const lines = press(dealAmount([cash, scan], { totalAmount: 100 }), 0, '100.').lines
  expect(amounts(activateLine(lines, 0, 1))).toEqual(['100.00', ''])
  expect(amounts(activateLine(activateLine(lines, 0, 1), 1, -1))).toEqual(['100.00', '0.00'])
})

describe('after accounts were chosen or dropped', () => {
  const dealt = dealAmount([cash, scan], { totalAmount: 100 })
  const split = press(dealt, 0, '60').lines
  const with70 = { ...cash, amount: 70 }
  const with30 = { ...scan, amount: 30 }
  test.each<[string, PayingAccount[], PayAmountLine[], string[]]>([
    ['a second account starts at nothing', [cash, scan], dealAmount([cash], { totalAmount: 100 }), ['100.00', '0.00']],
    ['what was typed stays', [scan, cash], split, ['40.00', '60.00']],
    ['what is left alone covers all', [scan], dealt, ['100.00']],
    ['vouchers lower what is open', [cash, voucher], dealAmount([cash], { totalAmount: 100 }), ['70.00', '30.00']],
    ['an order taken back brings its amounts', [with70, with30], [], ['70.00', '30.00']],
    ['and the change of its cash', [{ ...cash, amount: '150.00' }], [], ['150.00']],
    ['also when more is due now', [{ ...cash, amount: 20 }, with30], [], ['20.00', '30.00']],
    ['an account that brings none takes the rest', [{ ...cash, amount: 20 }, scan], [], ['20.00', '80.00']],
    ['what was typed since then counts', [with70, { ...scan, amount: 10 }], split, ['60.00', '40.00']]
  ])('%s', (_, accounts, before, amountsNow) => {
    expect(amounts(rebuildLines(accounts, { totalAmount: 100 }, before))).toEqual(amountsNow)
  })
})

/** Of the balance 30 may be used, and 20 without gift money. */
test.each<[string, PayingAccount[], string[], boolean, string[]]>([
  ['the other line takes what the balance no longer may', [balance, cash], ['30.00', '70.00'], true, ['20.00', '80']],
  ['also instead of what was typed', [balance, cash], ['30.00', '50'], true, ['20.00', '80']],
  ['a balance that is not cut leaves what was typed', [balance, cash], ['20.00', '50'], true, ['20.00', '50']],
  ['as does one that may take more again', [balance, cash], ['20.00', '80'], false, ['20.00', '80']],
  ['alone it takes all that it may', [balance], ['20.00'], false, ['30.00']]
])('不使用赠金: %s', (_, accounts, held, noUseGiftBalance, now) => {
  const toPay = { totalAmount: 100, balance: { ...upTo30, noUseGiftBalance } }
  const lines = dealAmount(accounts, toPay).map((line, index) => ({ ...line, amount: held[index]! }))
  expect(amounts(setDeductAmount(lines, toPay))).toEqual(now)
})

test('without gift money the balance is all principal', () => {
  const toPay = { totalAmount: 100, balance: { ...upTo30, noUseGiftBalance: true } }
  expect(dealAmount([balance], toPay)).toMatchObject([{ deductCapitalBalance: 20, deductGiftBalance: 0 }])
})

test('the cashier types neither into a locked line nor into a balance that may not pay', () => {
  const toPay = { totalAmount: 100, balance: { ...upTo30, status: 0 } }
  const closed = dealAmount([voucher, balance, cash], toPay).map((line) => isClosed(line, toPay))
  expect(closed).toEqual([true, true, false])
})

test('a code is asked for what the customer pays by phone, not for what vouchers hold on such an account', () => {
  const paidFor = (...accounts: PayingAccount[]) => phoneLine(dealAmount(accounts, { totalAmount: 100 }))
  expect(paidFor(voucher, cash)).toBeUndefined()
  expect(paidFor(voucher, scan)).toMatchObject({ accountId: 2, amount: '70.00' })
  expect(paidFor(cash, scan)).toMatchObject({ accountId: 2, amount: '0.00' })
})
