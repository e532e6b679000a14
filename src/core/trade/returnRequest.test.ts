import { expect, test } from 'vitest'
import { returnBalanceUse } from './balance'
import { returnRequest } from './returnRequest'

test.each([
  ['nothing where money goes back', '30.00', true, undefined],
  ['what the customer has to pay', '-30.00', false, 30]
])('a return takes from the balance %s', (_name, trueAmount, refundStatus, taken) => {
  const { ordersUesBalance } = returnRequest({
    header: {},
    lines: [],
    summary: { quantity: 1, trueAmount, refundStatus },
    settlement: { refundAccountList: [], reasonType: 5, remark: '', balanceUse: returnBalanceUse(trueAmount, {}) },
    saler: {},
    clientId: 7,
    storehouse: { val: 1 }
  })
  expect(ordersUesBalance && JSON.parse(ordersUesBalance).balance).toBe(taken)
})
