import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import type { OrderListRow } from '@/api/documents'
import * as messages from '@/core/base/messages'
import type { RequestDescription } from '@/core/base/backend/request'
import { money } from '@/core/base/money'
import { isSameSku } from '@/core/trade/cart'
import { followSent } from '@/payments/sentList'
import { answerToPage } from '@/test/pages'
import {
  atTheTill,
  backend,
  confirmTwice,
  fillIn,
  latestStory,
  oneIn,
  oneOf,
  openTestPage,
  openShop,
  over,
  scanPhone,
  standing,
  story,
  whole
} from '@/test/returns'
import { undo } from '../../../sandbox/shop/books.ts'
import { moneyLeft } from '../../../sandbox/shop/returnable.ts'
import type { Sale } from '../../../sandbox/shop/types.ts'
import { useOrderRefund } from './useOrderRefund'

/*
 * Goods come back by dice, over a bad network and a cashier who taps twice: nothing goes back twice, and an undo of all
 * of it leaves the shop as it was. RANDOM_RETURNS=2000 takes more back, RANDOM_SEED=7 others.
 */
const RETURNS = Number(process.env.RANDOM_RETURNS ?? 100)

vi.mock('@/core/base/log')
vi.mock('@/core/base/kept/windows', async () => (await import('@/test/pages')).pageWindows)
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) => answerToPage(() => backend.ask(request))
}))

const isSale = (one: { kind: string; state: number }): one is Sale => one.kind === 'sale' && one.state === 2
const returnsOf = ({ sn }: Sale) =>
  backend.shop.documents.filter((one): one is Sale => one.kind === 'return' && one.state === 2 && one.saleSn === sn)

const rowOf = ({ sn, time, memberId, warehouse }: Sale) => {
  const [houseStoreId, depotId] = warehouse.split('-').map(Number)
  return { ordersSn: sn, businessTime: time, clientId: memberId, houseStoreId, depotId } as OrderListRow
}
const piecesIn = (lines: readonly { quantity: number }[]) => lines.reduce((count, { quantity }) => count + quantity, 0)
/** Documents that hold something else than what left the editor with them. */
const misbooked: string[] = []

async function takeBack(sale: Sale) {
  const before = returnsOf(sale).length
  const booked = () => returnsOf(sale).length - before
  let scope = effectScope()
  let refund: ReturnType<typeof useOrderRefund>
  const inEditor = () => piecesIn([...refund.goods.returned.value, ...refund.goods.exchangeGoodsList.value])
  const saved = vi.fn((ordersSn: string) => {
    const document = returnsOf(sale).find(({ sn }) => sn === ordersSn)
    if (!document || piecesIn(document.lines) !== inEditor()) misbooked.push(`${ordersSn}\n${latestStory()}`)
  })
  vi.spyOn(messages, 'confirmed').mockImplementation(async ({ title = '', message }) => {
    story.push(`? ${title} ${String(message)}`)
    await new Promise((resolve) => setTimeout(resolve, 10_000))
    return title.startsWith('上次') || title.startsWith('顾客') ? !booked() : true
  })

  const takeAPiece = () => {
    const { goodsSn, name, retailPriceArea, skus } = oneOf(backend.shop.goods)
    const { colorId = 0, sizeId = 0 } = oneOf(skus)
    const price = money(retailPriceArea).toFixed(2)
    const picked = { goodsSn, name, retailPriceArea: price, colorId, sizeId, quantity: 1 + whole(2) }
    const others = refund.goods.exchangeGoodsList.value.filter((line) => !isSameSku(line, picked))
    atTheTill(() => refund.afterSelectGoods([...others, picked] as never))
  }
  async function choose() {
    await over(refund.open, refund)
    const { goods } = refund
    // For much of it the customer takes something dearer.
    const isExchange = !oneIn(3)
    atTheTill(() => {
      for (const line of goods.saleLines.value)
        if (oneIn(2)) goods.setReturnQuantity(line, whole(1 + Math.min(line.maxRefundNumber, isExchange ? 1 : 9)))
    })
    for (let pieces = isExchange ? 1 + whole(3) : 0; pieces > 0; pieces--) takeAPiece()
  }
  /** A new page, as after a reload. */
  async function reload() {
    scope.stop()
    openTestPage()
    scope = effectScope()
    const host = { row: () => rowOf(sale), closePopups: () => {}, unanswered: () => {}, saved }
    refund = atTheTill(() => scope.run(() => useOrderRefund(host)))!
    atTheTill(() => void followSent())
    await choose()
  }

  /** The cashier goes on while the phone may still pay. What was added then has to be there afterwards. */
  async function goOn() {
    const { saving, goods } = refund
    atTheTill(saving.phone.close)
    const sent = inEditor()
    const wasBooked = booked()
    const way = whole(5)
    story.push(`goes on: ${way}`)
    if (way === 0) return reload()
    if (way === 1) {
      atTheTill(refund.reset)
      return choose()
    }
    if (way === 2) atTheTill(() => void saving.confirm())
    if (way > 2) takeAPiece()
    const added = inEditor() - sent
    await vi.advanceTimersByTimeAsync(12_000)
    const isTakenOut = booked() > wasBooked && !saved.mock.calls.length && added > 0
    if (isTakenOut && inEditor() !== added) misbooked.push(`${sale.sn}: ${inEditor()} for ${added}\n${latestStory()}`)
    if (isTakenOut) expect(piecesIn(goods.returned.value)).toBe(0)
  }

  await reload()
  for (let tries = 0; tries < 12 && !saved.mock.calls.length && !booked(); tries++) {
    const { goods, document, saving } = refund!
    if (!document.refundSummary.value.quantity) break
    if (!(await fillIn(refund!, goods.sale.value))) continue
    await confirmTwice(refund!)
    if (!saving.phone.scanPayPopupVisible.value) continue
    const payment = scanPhone(refund!)
    if (oneIn(2)) {
      await vi.advanceTimersByTimeAsync(whole(7000))
      if (saving.phone.paying.value) await goOn()
      continue
    }
    await over(() => payment, refund!)
    atTheTill(saving.phone.close)
  }
  // Customers who pay late have paid by now.
  await vi.advanceTimersByTimeAsync(70_000)
  scope.stop()
  expect(booked(), `${sale.sn}\n${latestStory()}`).toBeLessThanOrEqual(1)
  if (saved.mock.calls.length) expect(booked()).toBe(1)
  return booked()
}

/** Nothing may be sold that isn't there: the till has to know before the backend says so. */
const soldOut: string[] = []
const hear = (text: string) => void (text === '商品库存不足' && soldOut.push(latestStory()))
beforeEach(() => openShop(hear, { saleNegativeStore: '2' }))

test(
  `${RETURNS} returns and exchanges give back what was paid, once`,
  async () => {
    const { shop } = backend
    const before = standing()
    const sales = shop.documents
      .filter(isSale)
      .filter((sale) => !returnsOf(sale).length)
      .slice(-80)
    let booked = 0
    for (let count = 0; count < RETURNS; count++) booked += (await takeBack(oneOf(sales))) ?? 0
    expect([misbooked, soldOut]).toEqual([[], []])
    expect(booked).toBeGreaterThan(Math.min(RETURNS / 3, sales.length))

    for (const sale of sales)
      for (const line of sale.lines) {
        const back = returnsOf(sale).flatMap(({ lines }) => lines.filter(({ saleLineId }) => saleLineId === line.id))
        expect(back.reduce((pieces, { quantity }) => pieces + quantity, 0)).toBe(line.returned)
        expect(line.returned).toBeLessThanOrEqual(line.quantity)
        const left = moneyLeft(shop, sale, line)
        expect(left, `${sale.sn} ${line.goodsSn}`).toBeGreaterThanOrEqual(0)
        if (line.returned === line.quantity) expect(left).toBe(0)
      }
    for (const { sn } of sales.flatMap(returnsOf).reverse()) undo(shop, sn)
    expect(standing()).toEqual(before)
  },
  60_000 + RETURNS * 500
)
