import { expect, test } from 'vitest'
import { type BalanceTerms, returnBalanceUse } from './balance'
import type { FreeLine, ReturnedLine } from './returnGoods'
import { exchangedLineFields, freeLineFields, returnRequest, type ReturnToSave } from './returnRequest'

const requestOf = (trueAmount: string, terms: BalanceTerms = {}, lines: ReturnToSave['lines'] = []) =>
  returnRequest({
    header: {},
    lines,
    summary: { quantity: 1, trueAmount, refundStatus: Number(trueAmount) > 0 },
    settlement: { refundAccountList: [], reasonType: 5, remark: '', balanceUse: returnBalanceUse(trueAmount, terms) },
    saler: {},
    clientId: 7,
    storehouse: { val: 1 }
  })

test.each([
  ['nothing where money goes back', '30.00', undefined],
  ['what the customer has to pay', '-30.00', 30]
])('a return takes from the balance %s', (_name, trueAmount, taken) => {
  const { ordersUesBalance } = requestOf(trueAmount)
  expect(ordersUesBalance && JSON.parse(ordersUesBalance).balance).toBe(taken)
})

test('an exchange names each piece with its way and its price, and what the balance pays of it', () => {
  const [packetNumber, isReplenish] = [1, 1] as const
  // oxfmt-ignore
  const coat = { goodsSn: 'C1', colorId: 1, sizeId: 2, type: 2, quantity: 2, price: '100.00', truePrice: '80.00', amount: '200.00', trueAmount: '160.00', isReplenish, packetNumber }
  // oxfmt-ignore
  const shirts = { goodsSn: 'T1', colorId: 3, sizeId: 4, type: 1, quantity: 3, price: '90.00', truePrice: '67.50', discount: '75.00', amount: '270.00', trueAmount: '202.50', isReplenish, packetNumber } satisfies FreeLine
  const sold = { ...coat, id: 9, discount: 100, originNum: 2, maxRefundNumber: 2 } as ReturnedLine
  const terms = { status: 1, trueBalance: 50, capitalBalance: 30, priorityBalanceType: 1 }
  const { order, goods, ordersUesBalance } = requestOf('-42.50', terms, [sold, shirts].map(exchangedLineFields))
  expect(JSON.parse(goods)).toEqual([
    { ...coat, id: 9, discount: '80.00', remark: '', showOrder: 0 },
    { ...shirts, remark: '', showOrder: 1 }
  ])
  expect(freeLineFields(shirts)).toEqual(shirts)
  expect(JSON.parse(order)).toMatchObject({ totalAmount: '-70.00', trueTotalAmount: '-42.50', depotId: 1, clientId: 7 })
  const parts = { capitalBalance: '30.00', giftBalance: '12.50', noGiftBalanceStatus: false }
  expect(JSON.parse(ordersUesBalance!)).toEqual({ balance: 42.5, ...parts })
})
