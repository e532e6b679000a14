import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import type { OrderListRow } from '@/api/documents'
import * as messages from '@/core/base/messages'
import type { RequestDescription } from '@/core/base/request'
import { money } from '@/core/base/money'
import { loadBaseData } from '@/core/session/baseData'
import { appStore } from '@/core/store'
import { returnBalanceUse } from '@/core/trade/balance'
import { balanceLine, maxOnlineRefund, openRefundLines, refundFault, settledLines } from '@/core/trade/refundLines'
import { randomNumbers } from '@/core/trade/testCarts'
import { signedIn } from '../../../sandbox/backend.ts'
import { undo } from '../../../sandbox/shop/books.ts'
import { moneyLeft } from '../../../sandbox/shop/returnable.ts'
import type { Sale } from '../../../sandbox/shop/types.ts'
import { useOrderRefund } from './useOrderRefund'

/*
 * Goods come back by dice, over a bad network and a cashier who taps twice: nothing goes back twice, and an undo of all
 * of it leaves the shop as it was. RANDOM_RETURNS=2000 takes more back, RANDOM_SEED=7 others.
 */
const RETURNS = Number(process.env.RANDOM_RETURNS ?? 100)
const random = randomNumbers(Number(process.env.RANDOM_SEED ?? 1))
const whole = (below: number) => Math.floor(random() * below)
const oneIn = (times: number) => whole(times) === 0
const oneOf = <T>(list: readonly T[]) => list[whole(list.length)]!

let backend: ReturnType<typeof signedIn>
vi.mock('@/core/base/log')
vi.mock('@/core/base/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) => backend.ask(request)
}))

const story: string[] = []
const isSale = (one: { kind: string; state: number }): one is Sale => one.kind === 'sale' && one.state === 2
const returnsOf = ({ sn }: Sale) =>
  backend.shop.documents.filter((one): one is Sale => one.kind === 'return' && one.state === 2 && one.saleSn === sn)

const rowOf = ({ sn, time, memberId, warehouse }: Sale) => {
  const [houseStoreId, depotId] = warehouse.split('-').map(Number)
  return { ordersSn: sn, businessTime: time, clientId: memberId, houseStoreId, depotId } as OrderListRow
}
/** Money and goods of the shop, whichever way they went. */
const standing = () =>
  JSON.stringify({
    stock: backend.shop.stock,
    members: backend.shop.members.map(({ points, principal, gift }) => [points, principal, gift])
  })

async function takeBack(sale: Sale) {
  const before = returnsOf(sale).length
  const booked = () => returnsOf(sale).length - before
  const saved = vi.fn()
  const scope = effectScope()
  const refund = scope.run(() =>
    useOrderRefund({ row: () => rowOf(sale), closeSettlement: () => {}, unanswered: () => {}, saved })
  )!
  vi.spyOn(messages, 'confirmed').mockImplementation(async ({ title = '', message }) => {
    story.push(`? ${title} ${String(message)}`)
    await new Promise((resolve) => setTimeout(resolve, 10_000))
    return title.startsWith('上次') || title.startsWith('顾客') ? !booked() : true
  })
  const { goods, document, saving } = refund
  const over = async (work: Promise<unknown>) => {
    let isOver = false
    void work.finally(() => void (isOver = true))
    while (!isOver) {
      await vi.advanceTimersByTimeAsync(500)
      if (saving.password.balanceVerifyVisible.value) saving.password.onBalanceVerifyConfirm()
    }
  }
  await over(refund.open())
  for (const line of goods.saleLines.value) if (oneIn(2)) goods.setReturnQuantity(line, whole(line.maxRefundNumber + 1))
  if (!document.refundSummary.value.quantity) return scope.stop()
  if (oneIn(2)) {
    const { goodsSn, name, retailPriceArea, skus } = oneOf(backend.shop.goods)
    const { colorId = 0, sizeId = 0 } = oneOf(skus)
    const price = money(retailPriceArea).toFixed(2)
    refund.afterSelectGoods([{ goodsSn, name, retailPriceArea: price, colorId, sizeId, quantity: 1 + whole(2) }])
  }

  for (let tries = 0; tries < 12 && !saved.mock.calls.length && !booked(); tries++) {
    const { trueAmount, refundStatus: isRefund } = document.summary.value
    const { saleCombinedPays, extraData = {} } = goods.sale.value!
    const part = { totalAmount: money(trueAmount).abs().toFixed(2), isRefund }
    const due = { ...part, maxOnlinePayAmount: maxOnlineRefund(extraData, part) }
    const accounts = document.refundOptions.value
    const byPhone = accounts.filter(({ settlementMethod }) => settlementMethod === 'onlinePay')
    const first = oneOf(oneIn(2) && !isRefund ? byPhone : accounts).id
    const lines = openRefundLines(accounts, (oneIn(2) && saleCombinedPays) || [], first, due)
    if (refundFault(lines, due)) continue
    await over(document.getAvailableBalance().catch(() => {}))
    document.settlementEvents.updateRefundData({
      refundAccountList: settledLines(lines),
      reasonType: 5,
      remark: '',
      balanceUse: returnBalanceUse(balanceLine(lines)?.amount, document.availableBalanceInfo.value)
    })
    if (oneIn(2)) backend.makeTrouble({ path: 'Reject', lost: oneIn(2) ? 'before' : 'after' })
    await over(Promise.all([saving.confirm(), oneIn(3) ? saving.confirm() : undefined]))
    if (!saving.phone.scanPayPopupVisible.value) continue
    const payment = saving.scanPayCodeHandler(`13${'0'.repeat(15)}${1 + whole(4)}`)
    if (oneIn(3)) {
      await vi.advanceTimersByTimeAsync(whole(9000))
      saving.phone.close()
    }
    await over(payment)
    saving.phone.close()
  }
  // Customers who pay late have paid by now.
  await vi.advanceTimersByTimeAsync(70_000)
  scope.stop()
  expect(booked(), `${sale.sn}\n${story.slice(-12).join('\n')}`).toBeLessThanOrEqual(1)
  if (saved.mock.calls.length) expect(booked()).toBe(1)
  return booked()
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  backend = signedIn()
  for (const say of ['showText', 'showFail', 'showSuccess', 'showAlert'] as const)
    vi.spyOn(messages, say).mockImplementation((text?: string) => void story.push(`${say} ${text}`))
  await appStore.dispatch('user/GetUserLoginInfo')
  await loadBaseData()
  return () => void vi.useRealTimers()
})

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
    expect(standing()).toBe(before)
  },
  60_000 + RETURNS * 500
)
