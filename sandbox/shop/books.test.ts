import { afterEach, expect, test, vi } from 'vitest'
import { askTrade, countStock, hold, recharge, settle, settleByScan, transfer, undo, type Order } from './books.ts'
import { priced } from './history.ts'
import { stockOf } from './ledgers.ts'
import { newShop } from './seed.ts'
import type { Sale, Shop } from './types.ts'
import { removeRecord } from './usage.ts'

afterEach(() => void vi.useRealTimers())

const CASH = 1
const SCAN = 2
const BALANCE = 5
const tee = { goodsSn: 'T1001', colorId: 1, sizeId: 2 }
const cap = { goodsSn: 'H1024', colorId: 6, sizeId: 0 }

const line = (sku: typeof tee, price: number, quantity = 1) => ({
  ...priced(sku, quantity, price),
  back: false,
  gift: false
})

/** Two T-shirts and a hat for 207.00, without member. */
const order = (more: Partial<Order> = {}): Order => ({
  kind: 'sale',
  userId: 1,
  warehouse: '1-1',
  memberId: 0,
  salespeople: [],
  lines: [line(tee, 7900, 2), line(cap, 4900)],
  reductions: [],
  wipeZero: 0,
  payments: [{ accountId: CASH, amount: 20700 }],
  ...more
})

const state = ({ stock, members, coupons }: Shop) =>
  structuredClone({
    stock: [...stock].filter(([, { onHand, available }]) => onHand || available),
    members: members.map(({ points, principal, gift }) => ({ points, principal, gift })),
    coupons
  })

function shopWithBalance() {
  const shop = newShop()
  const money = { amount: 5000, gift: 1000, payments: [{ accountId: CASH, amount: 5000 }] }
  recharge(shop, { kind: 'recharge', memberId: 101, userId: 1, salerId: 1, ...money })
  return shop
}

test('a sale, its return and their undo leave everything as it was', () => {
  const shop = shopWithBalance()
  const before = state(shop)
  const member = shop.members[0]!
  const { points } = member

  // 207.00 less a coupon of 10, 300 points for 3 and 0.50 wiped: 193.50, of which the balance pays 55.
  const sale = settle(
    shop,
    order({
      memberId: 101,
      reductions: [
        { type: 100, amount: 1000, couponCodes: ['YH1011'] },
        { type: 2, amount: 300 }
      ],
      wipeZero: 50,
      payments: [
        { accountId: CASH, amount: 13850 },
        { accountId: BALANCE, amount: 5500 }
      ]
    })
  )
  expect(sale.due).toBe(19350)
  expect(sale.lines.reduce((sum, { paid }) => sum + paid, 0)).toBe(19350)
  expect(stockOf(shop, '1-1', tee)).toEqual({ onHand: -2, available: -2 })
  // The principal goes first; the highest level earns double.
  expect([member.principal, member.gift, member.points]).toEqual([0, 500, points + 2 * 193 - 300])
  expect(shop.coupons[0]!.usedBy).toBe(sale.sn)

  const bringBack = (quantity: number) => {
    const { id, paid, ...sold } = sale.lines[0]!
    const money = Math.round((paid * quantity) / 2)
    return settle(
      shop,
      order({
        kind: 'return',
        memberId: 101,
        saleSn: sale.sn,
        lines: [{ ...sold, quantity, trueAmount: money, back: true, saleLineId: id }],
        payments: [{ accountId: CASH, amount: -money }]
      })
    )
  }
  const back = bringBack(1)
  expect(sale.lines[0]!.returned).toBe(1)
  // Of the 300 points, as much as the T-shirt was of 207.00.
  expect(shop.pointRecords.at(-1)).toMatchObject({ sn: back.sn, points: 114 })
  expect(stockOf(shop, '1-1', tee).onHand).toBe(-1)
  expect(() => bringBack(2)).toThrow('退货数量不能大于可退数量')
  expect(() => undo(shop, sale.sn)).toThrow('退货单')

  undo(shop, back.sn)
  expect(sale.lines[0]!.returned).toBe(0)
  undo(shop, sale.sn)
  expect(state(shop)).toEqual(before)
  expect(() => undo(shop, sale.sn)).toThrow('单据已撤销')
})

test.each<[string, Partial<Order>]>([
  ['收款金额与应收金额不一致', { payments: [{ accountId: CASH, amount: 20699 }] }],
  ['会员余额不足', { memberId: 101, payments: [{ accountId: BALANCE, amount: 20700 }] }],
  ['优惠券不可用', { memberId: 102, reductions: [{ type: 100, amount: 0, couponCodes: ['YH1011'] }] }],
  ['已失效', { lines: [line({ ...tee, goodsSn: 'gone' }, 20700)] }],
  ['找不到单据信息', { sn: 'LS1' }]
])('refuses a sale and changes nothing: %s', (content, more) => {
  const shop = shopWithBalance()
  const before = state(shop)
  expect(() => settle(shop, order(more))).toThrow(content)
  expect(state(shop)).toEqual(before)
  expect(shop.documents).toHaveLength(1)
})

test('a held order moves nothing until it is sold, and only as it was last seen', () => {
  const shop = newShop()
  const held = hold(shop, order())
  expect(shop.movements).toEqual([])
  const { sn, version } = hold(shop, order({ sn: held.sn, version: held.version, remark: '裤脚改短' }))
  expect(() => settle(shop, order({ sn, version: held.version }))).toThrow('单据已被其他人修改')
  const sale = settle(shop, order({ sn, version }))
  expect([sale.sn, sale.state, shop.documents.length]).toEqual([held.sn, 2, 1])
})

test.each([
  ['1', 'success', 'success', 2],
  ['2', 'wait', 'success', 2],
  ['3', 'wait', 'fail', 1],
  ['4', 'wait', 'wait', 1]
])('a payment code that ends in %s: %s, then %s', (digit, first, then, documentState) => {
  vi.useFakeTimers()
  const shop = newShop()
  const scanned = order({ payments: [{ accountId: SCAN, amount: 20700 }] })
  const { document, trade } = settleByScan(shop, scanned, `13000000000000000${digit}`)
  expect(askTrade(shop, trade.sn).status).toBe(first)
  vi.advanceTimersByTime(10_000)
  expect(askTrade(shop, trade.sn).status).toBe(then)
  expect(document.state).toBe(documentState)
  expect(shop.movements).toHaveLength(documentState === 2 ? 2 : 0)
})

test('a stocktake sets, a transfer moves, and both can be undone', () => {
  const shop = newShop()
  const at = (warehouse: Sale['warehouse']) => stockOf(shop, warehouse, tee).onHand
  const head = { userId: 3, warehouse: '1-1' as const }
  countStock(shop, { ...head, kind: 'stocktake', whole: true, lines: [{ ...tee, counted: 9 }] })
  const moved = transfer(shop, { ...head, kind: 'transfer', to: '2-2', lines: [{ ...tee, quantity: 4 }] })
  expect([at('1-1'), at('2-2')]).toEqual([5, 4])
  const count = countStock(shop, { ...head, kind: 'stocktake', whole: true, lines: [{ ...cap, counted: 1 }] })
  expect(at('1-1')).toBe(0)
  undo(shop, count.sn)
  undo(shop, moved.sn)
  expect([at('1-1'), at('2-2')]).toEqual([9, 0])
})

test('what is in use stays', () => {
  const shop = newShop()
  expect(() => removeRecord(shop, 'colors', '1')).toThrow('已被使用')
  removeRecord(shop, 'colors', '20')
  expect(shop.colors.some(({ id }) => id === 20)).toBe(false)
  // One warehouse of two shops has a row for each.
  const [warehouse] = shop.warehouses
  shop.warehouses.push({ ...warehouse!, id: 77, storeId: 1 }, { ...warehouse!, id: 77, storeId: 2 })
  removeRecord(shop, 'warehouses', 77)
  expect(shop.warehouses.some(({ id }) => id === 77)).toBe(false)
})
