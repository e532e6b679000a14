import { expect, test } from 'vitest'
import { capBalanceByDouYinReceived, returnBalanceUse, splitBalance, usableBalance } from './balance'

test.each([
  [100, 30, { balance: 90, trueBalance: 95 }, { balance: 70, trueBalance: 70 }],
  [
    100,
    30,
    { balance: '50.00', trueBalance: 95, notGiftBalance: '' },
    { balance: 50, trueBalance: 50, notGiftBalance: '' }
  ],
  [100, 30, { trueNotGiftBalance: 80, notGiftBalance: 20 }, { trueNotGiftBalance: 20, notGiftBalance: 20 }],
  ['100.00', 100, { balance: 90, trueBalance: 60 }, { balance: 0, trueBalance: 0 }],
  [80, 100, { balance: 90 }, { balance: 0 }],
  [100, 0, { balance: 190 }, { balance: 190 }]
])('%s due, %s by voucher: %j becomes %j', (due, received, info, capped) => {
  expect(capBalanceByDouYinReceived({ status: 1, ...info }, due, received)).toEqual({ status: 1, ...capped })
})

const terms = { status: 1, trueBalance: '80.005', trueNotGiftBalance: 60, capitalBalance: 60, giftBalance: 20 }

test.each([
  ['principal first', { priorityBalanceType: 1 }, 50, 0],
  ['then gift money', { priorityBalanceType: 1, capitalBalance: 35.5 }, 35.5, 14.5],
  ['gift money first', { priorityBalanceType: 2 }, 30, 20],
  ['gift money is enough', { priorityBalanceType: 2, giftBalance: 200 }, 0, 50],
  ['no gift money', { priorityBalanceType: 2, noUseGiftBalance: true }, 50, 0],
  ['no order of use', {}, 50, 0]
])('50 from the balance, %s', (_, special, deductCapitalBalance, deductGiftBalance) => {
  expect(splitBalance('50', { ...terms, ...special })).toEqual({ deductCapitalBalance, deductGiftBalance })
})

test('the most that the balance may pay', () => {
  const most = (special: object) => usableBalance({ ...terms, ...special }).toNumber()
  expect([most({}), most({ noUseGiftBalance: true }), most({ status: 0 }), most({ trueBalance: null })]).toEqual([
    80.01, 60, 0, 0
  ])
})

test.each([
  ['principal first', { capitalBalance: 30 }, ['80.01', '30.00', '20.00']],
  ['no gift money', { noUseGiftBalance: true }, ['60.00', '50.00', '0.00']],
  ['closed for this return', { status: 0 }, ['80.01', '0.00', '0.00']],
  ['none left', { trueBalance: 0 }, ['0.00', '0.00', '0.00']]
])('50 due for an exchange, %s', (_, special, figures) => {
  const use = returnBalanceUse('-50.00', { ...terms, priorityBalanceType: 1, ...special })
  expect([use.calcBalance, use.deductCapitalBalance, use.deductGiftBalance]).toEqual(figures)
})
