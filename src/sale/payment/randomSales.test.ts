import { AsyncLocalStorage } from 'node:async_hooks'
import { pick } from 'es-toolkit'
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import type { RequestDescription } from '@/core/base/request'
import { loadBaseData } from '@/core/session/baseData'
import { appStore } from '@/core/store'
import type { CartLine } from '@/core/trade/types'
import { randomNumbers } from '@/core/trade/testCarts'
import { signedIn } from '../../../sandbox/backend.ts'
import type { Trouble } from '../../../sandbox/trouble.ts'
import { followSent } from '@/payments/sentList'
import { renewWindow } from '@/payments/windows'
import { createSale, type Sale } from '../sale'
import { sentSales } from './sentSales'

/*
 * Customers by dice, a bad network, and a cashier who taps twice, reloads and closes popups: at the end the shop's books
 * hold just what each of them bought. RANDOM_SALES=2000 serves more customers, RANDOM_SEED=7 others.
 */
const CUSTOMERS = Number(process.env.RANDOM_SALES ?? 100)
const random = randomNumbers(Number(process.env.RANDOM_SEED ?? 1))
const whole = (below: number) => Math.floor(random() * below)
const oneIn = (times: number) => whole(times) === 0
const oneOf = <T>(list: readonly T[]) => list[whole(list.length)]!

// ---- A page, and the world that goes on without it

/** What a page has begun ends with it: after a reload no reply reaches it and no timer of its own goes off. */
interface Page {
  isOpen: boolean
}
const running = new AsyncLocalStorage<Page | undefined>()
let backend: ReturnType<typeof signedIn>

vi.mock('@/core/base/log')
vi.mock('@/devices/printing/usePrint', () => ({ usePrint: () => ({ gotoPrint: async () => {} }) }))
vi.mock('@/core/base/request', async (original) => ({
  ...(await original<object>()),
  httpRequest(request: RequestDescription) {
    const page = running.getStore()
    const answer = running.run(undefined, () => backend.ask(request))
    return new Promise((resolve, reject) => {
      const arrives = (tell: (what: never) => void) => (what: unknown) => page?.isOpen !== false && tell(what as never)
      answer.then(arrives(resolve), arrives(reject))
    })
  }
}))

function tieTimersToPages() {
  for (const name of ['setTimeout', 'setInterval'] as const) {
    const start = globalThis[name] as unknown as (callback: () => void, ms?: number) => never
    vi.stubGlobal(name, (callback: () => void, ms?: number) => {
      const page = running.getStore()
      return start(() => void (page?.isOpen !== false && running.run(page, callback)), ms)
    })
  }
}

let page: Page | undefined
let scope: EffectScope | undefined
let sale: Sale
const atTheTill = <T>(work: () => T) => running.run(page, work)

class Reloaded extends Error {}
let reloadAt = Infinity

/** Time goes by; the page may be reloaded meanwhile. */
async function pass(ms: number) {
  const left = reloadAt - Date.now()
  await vi.advanceTimersByTimeAsync(Math.max(0, Math.min(ms, left)))
  if (left > ms) return
  await open()
  throw new Reloaded()
}
/** What somebody waits for. */
async function during<T>(work: Promise<T>): Promise<T> {
  let isOver = false
  const end = () => void (isOver = true)
  work.then(end, end)
  while (!isOver) await pass(100)
  return work
}

/** A new register over the same storage. */
async function open() {
  reloadAt = Infinity
  scope?.stop()
  if (page) page.isOpen = false
  page = { isOpen: true }
  scope = effectScope()
  renewWindow()
  sale = atTheTill(() => scope!.run(createSale)!)
  atTheTill(() => void followSent())
  await during(atTheTill(() => sale.life.init()))
}

// ---- The cashier

interface Customer {
  name: string
  /** Pieces rung up. */
  wants: number
  /** Went away while the phone still waited: pays for what was sent to it, or not at all. */
  mayGet?: number[]
  /** Booked without the till's knowing. Nobody looks unless the till asks. */
  isSeenInBooks?: boolean
}
let customer: Customer
/** What was said last, for whoever has to find out what went wrong. */
const story: string[] = []

const piecesOf = ({ name }: Customer) =>
  backend.shop.documents
    .flatMap((one) => (one.kind === 'sale' && one.state === 2 && one.remark === name ? one.lines : []))
    .reduce((count, { quantity }) => count + quantity, 0)
const piecesIn = (cart: CartLine[]) =>
  cart.flatMap(({ skuList }) => skuList).reduce((count, { quantity }) => count + quantity, 0)
const isSold = () => piecesOf(customer) >= customer.wants

/** Whoever is asked whether a sale was booked looks it up, long enough for a customer at the phone. */
async function answer({ title = '', message }: messages.Question) {
  story.push(`? ${title} ${String(message)}`)
  const isLost = title === '上次收银没有收到结果'
  await new Promise((resolve) => setTimeout(resolve, isLost ? 12_000 : 500 + whole(1500)))
  if (isLost) return !(customer.isSeenInBooks = isSold())
  if (title === '顾客可能仍在付款') return oneIn(2)
  return title === '提示' ? oneIn(2) : true
}

/** Impatient people tap twice. */
async function tap(button: () => unknown) {
  atTheTill(() => void button())
  if (!oneIn(3)) return
  await pass(whole(400))
  atTheTill(() => void button())
}

const TROUBLES: Trouble[] = [
  { answersLate: 3000 },
  { arrivesLate: 800 },
  { lost: 'before' },
  { lost: 'after' },
  { lost: 'after', answersLate: 2000 },
  { refusal: 'goods' }
]
const PATHS = ['approvalConfirm', 'barpay', 'barpay', 'queryTrade', 'StoredCount']

const paymentCode = () => `13${'0'.repeat(15)}${1 + whole(4)}`
const openPayments = () => sentSales.of(sale.identity.saleId.value)
const isBusy = () => sale.payment.submitting.value

async function ringUp() {
  if (oneIn(2)) await during(atTheTill(() => sale.member.setClientDetail({ id: oneOf(backend.shop.members).id })))
  atTheTill(() => sale.header.update({ remark: customer.name }))
  for (let count = 1 + whole(5); count > 0; count--) await addPiece()
}
async function addPiece() {
  const goods = oneOf(backend.shop.goods)
  const { colorId = 0, sizeId = 0 } = oneOf(goods.skus)
  const piece = { ...pick(goods, ['id', 'goodsSn', 'name', 'retailPriceArea']), goodId: goods.id, colorId, sizeId }
  const before = sale.cart.totalCount.value
  const arrival = atTheTill(() => sale.cartPrices.addSingleSkuToCart(piece).catch(() => {}))
  customer.wants += sale.cart.totalCount.value - before
  await during(arrival)
}

/** The customer's phone: confirmed, declined or forgotten; some cashiers don't wait for it. */
async function waitForPhone() {
  const { phone } = sale.payment
  const leaves = oneIn(3) ? Date.now() + whole(9000) : Infinity
  while (isBusy() && phone.paying.value) {
    await pass(500)
    if (Date.now() > leaves && phone.payresultCode.value === 'paying') break
  }
  if (phone.scanPayPopupVisible.value) atTheTill(phone.close)
}

const METHODS = ['cash', 'onlinePay', 'balance', 'keepAccount'] as const
async function payInForm() {
  await during(atTheTill(() => sale.settlement.toSalesForm()))
  const { settlement, payment, header } = sale
  while (settlement.calculation.gettingPromotion.value) await pass(100)
  const chosen = backend.shop.accounts.filter(({ settlementMethod }) => settlementMethod === oneOf(METHODS)).slice(0, 2)
  atTheTill(() => {
    header.update({ payment: chosen.map(({ id, name, settlementMethod }) => ({ id, name, settlementMethod })) })
    if (oneIn(2)) settlement.points.handleScoreChange(String(settlement.points.maxScore.value))
  })
  await tap(payment.submitSalesForm)
  for (let left = 40; left > 0 && !payment.confirmPopupVisible.value; left--) {
    await pass(250)
    atTheTill(() => {
      if (settlement.balanceSteps.balanceVerifyVisible.value) settlement.balanceSteps.onBalanceVerifyConfirm()
      settlement.balanceSteps.rechargePopupClosed()
    })
  }
  await tap(payment.confirmSubmitSalesForm)
  await pass(300)
  while (isBusy()) await pass(200)
  if (payment.phone.scanPayPopupVisible.value) {
    const code = paymentCode()
    await tap(() => payment.scanPayCodeHandler(code))
    await waitForPhone()
  }
  atTheTill(() => settlement.closeSalesForm())
}

async function payAtTheRegister() {
  const code = paymentCode()
  await tap(() => sale.payment.quickPayment(code))
  await waitForPhone()
}

async function tryToPay() {
  if (!oneIn(3)) backend.makeTrouble({ ...oneOf(TROUBLES), path: oneOf(PATHS) })
  if (oneIn(6)) reloadAt = Date.now() + whole(6000)
  await (oneIn(2) ? payInForm() : payAtTheRegister())
  while (isBusy()) await pass(200)
  await pass(whole(1000))
}

async function serve() {
  reloadAt = Infinity
  await ringUp()
  for (let tries = 0; tries < 40; tries++) {
    // Only a sale empties the till.
    if (sale.cart.isEmpty.value) return
    try {
      await tryToPay()
      if (sale.cart.isEmpty.value) return
      const waits = openPayments().some(({ tradeSn }) => tradeSn)
      if (waits && oneIn(4)) await addPiece()
      const hasEnough = waits && oneIn(4)
      if (hasEnough) {
        const got = piecesOf(customer)
        customer.mayGet = [got, ...openPayments().map((one) => got + piecesIn(one.cartList))]
      }
      if (hasEnough || customer.isSeenInBooks) return await during(atTheTill(() => sale.life.resetSaleData()))
    } catch (error) {
      if (!(error instanceof Reloaded)) throw error
      story.push('reload')
    }
  }
  throw new Error(`${customer.name} waits in vain\n${story.slice(-60).join('\n')}`)
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  tieTimersToPages()
  backend = signedIn()
  vi.spyOn(messages, 'confirmed').mockImplementation(answer)
  for (const say of ['showText', 'showFail', 'showSuccess', 'showAlert'] as const)
    vi.spyOn(messages, say).mockImplementation((text?: string) => void story.push(`${say} ${text}`))
  await appStore.dispatch('user/GetUserLoginInfo')
  await loadBaseData()
  await open()
})
afterEach(() => void vi.useRealTimers())

test(
  `${CUSTOMERS} customers pay once for what they get, whatever goes wrong`,
  async () => {
    const customers: Customer[] = []
    for (let number = 1; number <= CUSTOMERS; number++) {
      customer = { name: `顾客${number}`, wants: 0 }
      customers.push(customer)
      story.length = 0
      await serve()
      if (!customer.mayGet) expect(piecesOf(customer), `${customer.name}\n${story.join('\n')}`).toBe(customer.wants)
    }
    // Whoever pays late has paid by now.
    await vi.advanceTimersByTimeAsync(120_000)
    for (const one of customers) expect(one.mayGet ?? [one.wants], one.name).toContain(piecesOf(one))
    const { documents, trades } = backend.shop
    const stateOf = (sn: string) => documents.find((document) => document.sn === sn)?.state
    for (const { documentSn, status } of trades) if (status === 'success') expect(stateOf(documentSn)).toBe(2)
  },
  60_000 + CUSTOMERS * 1000
)
