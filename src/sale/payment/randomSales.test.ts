import { pick } from 'es-toolkit'
import { effectScope, type EffectScope, watch } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { barpayWholesaleOrders } from '@/api/register'
import type { RequestDescription } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { loadBaseData } from '@/core/session/baseData'
import { signOut } from '@/core/session/signOut'
import { appStore } from '@/core/store'
import type { CartLine } from '@/core/trade/types'
import { signedIn } from '../../../sandbox/backend.ts'
import { stockOf } from '../../../sandbox/shop/ledgers.ts'
import type { Sale as ShopSale, Trade, User } from '../../../sandbox/shop/types.ts'
import type { Trouble } from '../../../sandbox/trouble.ts'
import { deliverCode } from '@/devices/scanner/receivers'
import { followSent } from '@/payments/sentList'
import { useRegisterKeys } from '@/register/useRegisterKeys'
import {
  BAD_NETWORK,
  answerQuestions,
  answerToPage,
  dice,
  inPage,
  newPage,
  type TestPage,
  thinking,
  tieTimersToPages
} from '@/test/pages'
import { hearMessages } from '@/test/messages'
import { createSale, type Sale } from '../sale'
import { sentSales } from './sentSales'

/*
 * Customers by dice, a bad network, and a cashier who taps twice, reloads and closes popups: at the end the shop's books
 * hold just what each of them bought. RANDOM_SALES=2000 serves more customers, RANDOM_SEED=7 others.
 */
const CUSTOMERS = Number(process.env.RANDOM_SALES ?? 100)
const { whole, oneIn, oneOf } = dice(Number(process.env.RANDOM_SEED ?? 1))

// ---- A page, and the world that goes on without it

let backend: ReturnType<typeof signedIn>

vi.mock('@/core/base/log')
vi.mock('@/core/base/kept/windows', async () => (await import('@/test/pages')).pageWindows)
vi.mock('@/devices/printing/usePrint', () => ({ usePrint: () => ({ gotoPrint: async () => {} }) }))
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) =>
    answerToPage(
      () => {
        expectCouponsAsChosen(request)
        return paidAllTheSame(request) ?? backend.ask(request)
      },
      (reply) => {
        if (isSecondPayment(reply)) secondPayments.add(reply.object.tradeSn)
        known.add((reply as SentReply).object?.trade?.tradeSn)
      }
    )
}))
type SentReply = Awaited<ReturnType<typeof barpayWholesaleOrders>> & { object?: { trade?: { tradeSn?: string } } }
/** Trades that the till has heard of. */
const known = new Set<string | undefined>()

/** Some customers confirm on their phone although the same was paid in another way since. */
async function secondPayment({ sn: tradeSn, documentSn, amount }: Trade) {
  const isPaid = backend.shop.documents.some(
    (one) => one.sn === documentSn && one.kind === 'sale' && one.state === 2 && one.due === amount
  )
  return { statusCode: 1, object: { tradeSn, tradeStatus: isPaid ? 'success' : 'wait', isSecond: isPaid } }
}
function paidAllTheSame({ url, params }: RequestDescription) {
  const { tradeSn = '' } = (params ?? {}) as { tradeSn?: string }
  const trade = url.includes('queryTrade') && backend.shop.trades.find(({ sn }) => sn === tradeSn)
  return trade && trade.status === 'close' ? secondPayment(trade) : undefined
}
const isSecondPayment = (reply: unknown): reply is { object: { tradeSn: string } } =>
  Boolean((reply as { object?: { isSecond?: boolean } } | undefined)?.object?.isSecond)
/** Second payments that the till has heard of. */
const secondPayments = new Set<string>()

let page: TestPage | undefined
let scope: EffectScope | undefined
let sale: Sale
const atTheTill = <T>(work: () => T) => inPage(page, work)

/** The page was reloaded, or its user has signed out and in again: whatever was being done is over. */
class Interrupted extends Error {}
let interruptedAt = Infinity

/** Time goes by; the work may be interrupted meanwhile. */
async function pass(ms: number) {
  const left = interruptedAt - Date.now()
  await vi.advanceTimersByTimeAsync(Math.max(0, Math.min(ms, left)))
  if (left > ms) return
  interruptedAt = Infinity
  if (oneIn(2)) await open()
  else await signOutAndIn()
  throw new Interrupted()
}
/** What somebody waits for. */
async function during<T>(work: Promise<T>): Promise<T> {
  let isOver = false
  const end = () => void (isOver = true)
  work.then(end, end)
  while (!isOver) await pass(100)
  return work
}

/** A new page over the same storage. */
async function open() {
  scope?.stop()
  if (page) page.isOpen = false
  page = newPage()
  await openRegister()
}
async function openRegister() {
  interruptedAt = Infinity
  scope = effectScope()
  sale = atTheTill(() => scope!.run(createSale)!)
  const { paidSale } = sale.payment
  scope.run(() => {
    watch(paidSale, ({ ordersSn }) => void told.add(ordersSn), { flush: 'sync' })
    useRegisterKeys(sale)
    noteTaken()
  })
  atTheTill(() => void followSent())
  await during(atTheTill(() => sale.life.init()))
}

async function signIn(user: User) {
  backend = signedIn(backend.shop, user)
  await appStore.dispatch('user/GetUserLoginInfo')
  await loadBaseData()
}
/** A break, in which a colleague may use the till. */
async function signOutAndIn() {
  const [cashier] = backend.shop.users
  for (const user of oneIn(2) ? [{ ...cashier!, id: 77 }, cashier!] : [cashier!]) {
    story.push('signs out')
    await during(atTheTill(signOut))
    scope!.stop()
    await pass(whole(20_000))
    page!.isSignedIn = true
    await during(atTheTill(() => signIn(user)))
    await openRegister()
    if (user !== cashier) await sellAPiece()
  }
}

// ---- The cashier

interface Customer {
  name: string
  /** Pieces rung up. */
  wants: number
  /** Went away while the phone still waited: pays for what was sent to it, or not at all. */
  mayGet?: number[]
  /** Has heard that stock goes below zero. */
  knowsStock?: boolean
  /** Held without the till's knowing. */
  isOnList?: boolean
  /** What a hand has left chosen of their coupons, once it has touched them, and for which sale. */
  coupons?: { codes: string[]; saleId: string }
  /** Booked without the till's knowing. Nobody looks unless the till asks. */
  isSeenInBooks?: boolean
}
let customer: Customer
const customers: Customer[] = []
/** Of payments that came twice, or may have. */
const reports: string[] = []
/** Documents that the till has named as paid. */
const told = new Set<string>()
/** What was said last, for whoever has to find out what went wrong. */
const story: string[] = []

const piecesOf = ({ name }: Customer) =>
  backend.shop.documents
    .flatMap((one) => (one.kind === 'sale' && one.state === 2 && one.remark === name ? one.lines : []))
    .reduce((count, { quantity }) => count + quantity, 0)
const piecesIn = (cart: CartLine[]) =>
  cart.flatMap(({ skuList }) => skuList).reduce((count, { quantity }) => count + quantity, 0)
const isSold = () => piecesOf(customer) >= customer.wants

/** What a payment code has begun is on the list too, but nobody has put it there. */
const heldOrder = () =>
  backend.shop.documents.find(
    (one): one is ShopSale =>
      'remark' in one &&
      one.state === 1 &&
      one.remark === customer.name &&
      !backend.shop.trades.some(({ documentSn }) => documentSn === one.sn)
  )

/** Whoever is asked whether a sale was booked looks it up, long enough for a customer at the phone. */
async function answer({ title = '', message, backAgrees = false }: messages.Question) {
  story.push(`? ${title} ${String(message)}`)
  if (title === '上次挂单没有收到结果') return !(customer.isOnList = Boolean(heldOrder()))
  if (title === '负库存销售提醒') customer.knowsStock = true
  // At the phone, or into the books.
  const isLost = title === '上次收银没有收到结果' || title === '顾客可能已经付款'
  if (!(await thinking(isLost ? 12_000 : 500 + whole(1500)))) return backAgrees
  if (isLost) return !(customer.isSeenInBooks = isSold()) && !oneIn(5)
  if (title === '相同商品可能已经收款') return !oneIn(5)
  // Who doesn't want it any more may have paid for it.
  if (String(message).startsWith('存在未出售的单据') && oneIn(8)) {
    customer.mayGet = leavesWith()
    return false
  }
  if (title === '顾客可能仍在付款') return !oneIn(4)
  return title === '提示' ? oneIn(2) : true
}

/** Impatient people tap twice. */
async function tap(button: () => unknown) {
  atTheTill(() => void button())
  if (!oneIn(3)) return
  await pass(whole(400))
  atTheTill(() => void button())
}

const TROUBLES: Trouble[] = [...BAD_NETWORK, { refusal: 'goods' }]
const PATHS = ['approvalConfirm', 'barpay', 'barpay', 'queryTrade', 'StoredCount']

const paymentCode = (digit = 1 + whole(4)) => `13${'0'.repeat(15)}${digit}`
const openPayments = () => sentSales.of(sale.identity.saleId.value)
const isBusy = () => sale.payment.submitting.value

async function ringUp() {
  if (oneIn(2)) {
    const { id } = oneOf(backend.shop.members)
    for (const benifitAmount of [10, 15]) {
      const couponCode = `${customer.name}减${benifitAmount}`
      backend.shop.coupons.push({ ...backend.shop.coupons[0]!, couponCode, memberId: id, benifitAmount, minConsume: 0 })
    }
    await during(atTheTill(() => sale.customerChoice.setClientDetail({ id })))
  }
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

/** A colleague's customer, whatever is going on with the one here. */
async function sellAPiece() {
  const own = customer
  customer = { name: `同事的${customers.length}`, wants: 0 }
  customers.push(customer)
  expect(sale.cart.isEmpty.value, 'a sale of another window or user').toBe(true)
  atTheTill(() => sale.header.update({ remark: customer.name }))
  while (!customer.wants) await addPiece()
  for (let tries = 0; !sale.cart.isEmpty.value && tries < 20; tries++) {
    await during(atTheTill(() => sale.payment.quickPayment(paymentCode(1))))
    await pass(1000)
    if (customer.isSeenInBooks) await during(atTheTill(() => sale.life.resetSaleData()))
  }
  if (!sale.cart.isEmpty.value) throw new Error(`${customer.name} waits in vain\n${story.slice(-20).join('\n')}`)
  customer = own
}
async function sellBeside() {
  const here = { page, scope, sale, interruptedAt }
  scope = page = undefined
  await open()
  await sellAPiece()
  scope!.stop()
  page!.isOpen = false
  ;({ page, scope, sale, interruptedAt } = here)
}

/** The sale waits for another size. */
async function holdForAWhile() {
  if (oneIn(3)) backend.makeTrouble({ path: 'SaveDraft', ...oneOf([{ lost: 'before' }, { lost: 'after' }]) } as Trouble)
  const { ordersSn } = sale.header.orderDetail.value
  // What was chosen for a part that is booked by now doesn't hold for the rest.
  const isChosen = customer.coupons && sale.identity.isAtTill(customer.coupons.saleId)
  await during(atTheTill(() => sale.heldOrders.holdOrShowHeld()))
  const held =
    heldOrder() ?? backend.shop.documents.find((one): one is ShopSale => one.sn === ordersSn && one.state === 1)
  if (held) await takeFromList(held, isChosen)
}
/** What is on the list already isn't sold from the cart as well. */
async function takeFromList({ sn: ordersSn, memberId: clientId }: ShopSale, isChosen = false) {
  const isListed = sale.panels.mainContentType.value === 'draft'
  if (isListed || customer.isOnList) await during(atTheTill(() => sale.life.resetSaleData()))
  // One that has been there since an earlier try has what was chosen then.
  const isAsChosen = isChosen && !isListed && !customer.isOnList
  customer.isOnList = true
  if (sale.cart.isEmpty.value)
    await during(atTheTill(() => sale.heldOrders.takeHeldOrder({ ordersSn, clientId } as never)))
  customer.isOnList = sale.cart.isEmpty.value
  if (customer.coupons) customer.coupons.saleId = isAsChosen ? sale.identity.saleId.value : ''
  if (isListed) atTheTill(() => (sale.panels.mainContentType.value = 'goods'))
}

/** Impatient people press what is there while the till works. None of it may count. */
function pressOtherButtons() {
  if (!isBusy() || !oneIn(3)) return
  const buttons = [
    () => sale.settlement.cancelSalesForm(),
    () => sale.payment.submitSalesForm(),
    () => sale.heldOrders.holdOrShowHeld(),
    () => sale.life.clearAllData(),
    scanForTheNext
  ]
  atTheTill(() => void oneOf(buttons)())
}

/** Pieces of whoever comes next. */
let early = 0
function scanForTheNext() {
  // Early codes that a reloaded page had are gone with it.
  if (interruptedAt !== Infinity) return
  early++
  deliverCode(oneOf(oneOf(backend.shop.goods).skus).skuBarCode!)
}
/** Pieces that were scanned early are in the next cart, or have been named where there is none. */
async function expectEarly(since: number) {
  await pass(1)
  const named = story.slice(since).flatMap((text) => /条码 (.*) 未处理/.exec(text)?.[1]!.split('、') ?? []).length
  expect(named + taken.count, story.join('\n')).toBe(early)
  await during(atTheTill(() => sale.lookups.allAnswered()))
  const more = sale.cart.totalCount.value - taken.before
  // What was added during the payment is the same customer's next sale.
  const isOwn = sale.header.orderDetail.value.remark === customer.name
  if (taken.count && isOwn) customer.wants += more
  else if (taken.count) await during(atTheTill(() => sale.life.resetSaleData()))
}
/** Early pieces that the till has looked up, and how many were in the cart before. */
let taken = { count: 0, before: 0 }
function noteTaken() {
  const search = sale.scanning.searchGoodsByScan
  sale.scanning.searchGoodsByScan = (code) => {
    if (!taken.count++) taken.before = sale.cart.totalCount.value
    search(code)
  }
}

/** The customer's phone: confirmed, declined or forgotten; some cashiers don't wait for it. */
async function waitForPhone() {
  const { phone } = sale.payment
  const leaves = oneIn(3) ? Date.now() + whole(9000) : Infinity
  while (isBusy() && phone.paying.value) {
    await pass(500)
    if (!phone.scanPayPopupVisible.value) pressOtherButtons()
    if (Date.now() > leaves && phone.payresultCode.value === 'paying') break
  }
  if (phone.scanPayPopupVisible.value) atTheTill(phone.close)
}

/** Another coupon, or none: from then on that holds. */
function chooseCoupons() {
  const { coupons, amounts, calculation } = sale.settlement
  if (!coupons.isCanUseCoupon.value || calculation.promotionCalcStatus.value !== 'success') return
  const fitting = coupons.couponList.value.filter(
    ({ isCanUse, benifitAmount }) => isCanUse && Number(benifitAmount) <= amounts.dueWithoutCoupons.value.toNumber()
  )
  const chosen = oneIn(2) || !fitting.length ? [] : [oneOf(fitting)]
  sale.settlement.updateCoupon(chosen)
  const codes = chosen.map(({ couponCode }) => couponCode)
  customer.coupons = { codes, saleId: sale.identity.saleId.value }
  story.push(`chooses ${codes.join() || 'no coupon'}`)
}
/** Whatever was asked for anew, or held and taken back meanwhile. */
function expectCouponsAsChosen({ url, data }: RequestDescription) {
  if (!/approvalConfirmWholesale|barpay/i.test(url)) return
  const orderPromotions = new URLSearchParams(String(data)).get('orderPromotions')!
  const reductions = JSON.parse(orderPromotions) as { promotionType: number; promotionParam?: string }[]
  const codes = reductions
    .filter(({ promotionType }) => promotionType === 100)
    .flatMap(({ promotionParam = '[]' }) => JSON.parse(promotionParam) as { couponCode: string }[])
    .map(({ couponCode }) => couponCode)
  const isChosen = customer.coupons && sale.identity.isAtTill(customer.coupons.saleId)
  const chosen = isChosen ? customer.coupons!.codes : codes
  const faults = [
    codes.length && reductions.some(({ promotionType }) => promotionType === 2) && 'points join coupons',
    codes.some((code) => !chosen.includes(code)) && `uses ${codes.join()}`,
    chosen.length > codes.length && !story.some((told) => told.includes('优惠券不能用于')) && `loses ${chosen.join()}`
  ]
  for (const fault of faults) if (fault) couponFaults.push(`${fault}\n${story.join('\n')}`)
}
const couponFaults: string[] = []

const METHODS = ['cash', 'onlinePay', 'balance', 'keepAccount'] as const
async function payInForm() {
  await during(atTheTill(() => sale.settlement.toSalesForm()))
  const { settlement, payment, header } = sale
  while (settlement.calculation.gettingPromotion.value) await pass(100)
  if (oneIn(2)) {
    atTheTill(chooseCoupons)
    await pass(1000)
  }
  const chosen = backend.shop.accounts.filter(({ settlementMethod }) => settlementMethod === oneOf(METHODS)).slice(0, 2)
  atTheTill(() => {
    header.update({ payment: chosen.map(({ id, name, settlementMethod }) => ({ id, name, settlementMethod })) })
    if (oneIn(2) && settlement.points.isCanUsePoint.value)
      settlement.points.handleScoreChange(String(settlement.points.maxScore.value))
    // As an older version may have left it: not a whole number of times what the rule says.
    if (oneIn(4) && Number(header.orderDetail.value.score)) header.update({ score: 50, scoreAmount: 0.5 })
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
  while (isBusy()) {
    pressOtherButtons()
    await pass(200)
  }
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

/** Pieces that are booked by now, or may still be. */
function leavesWith() {
  const got = piecesOf(customer)
  // Codes that were sent for less, earlier, may pay as well.
  const open = sentSales.all().filter(({ orderDetail }) => orderDetail.remark === customer.name)
  return [got, ...open.map(({ cartList }) => got + piecesIn(cartList))]
}

async function tryToPay() {
  // The phone's popup covers the till.
  atTheTill(sale.payment.phone.close)
  if (!oneIn(3)) backend.makeTrouble({ ...oneOf(TROUBLES), path: oneOf(PATHS) })
  if (oneIn(6)) interruptedAt = Date.now() + whole(6000)
  early = 0
  taken = { count: 0, before: 0 }
  const begun = story.length
  await (oneIn(2) ? payInForm() : payAtTheRegister())
  while (isBusy()) await pass(200)
  if (early) await expectEarly(begun)
  await pass(whole(1000))
}

async function serve() {
  interruptedAt = Infinity
  await ringUp()
  for (let tries = 0; tries < 40; tries++) {
    // Only a sale empties the till.
    if (sale.cart.isEmpty.value && !(customer.isOnList && heldOrder())) return
    // Who wanted to go, and has their goods back after a reload, buys them.
    delete customer.mayGet
    try {
      if (oneIn(6)) await sellBeside()
      const held = customer.isOnList && heldOrder()
      if (held) await takeFromList(held)
      if (oneIn(8)) await holdForAWhile()
      await tryToPay()
      // What has left the screen is what is in the books.
      if (!openPayments().length && !customer.isSeenInBooks)
        expect(sale.cart.totalCount.value + piecesOf(customer), story.join('\n')).toBe(customer.wants)
      if (sale.cart.isEmpty.value) return
      const waits = openPayments().some(({ tradeSn }) => tradeSn)
      if (waits && !customer.isSeenInBooks && oneIn(2)) {
        await addPiece()
        await pass(whole(9000))
      }
      const hasEnough = waits && oneIn(4)
      if (hasEnough) customer.mayGet = leavesWith()
      if (hasEnough || customer.isSeenInBooks) return await during(atTheTill(() => sale.life.resetSaleData()))
    } catch (error) {
      if (!(error instanceof Interrupted)) throw error
      story.push('interrupted')
      if (oneIn(2)) await expectNews()
    }
  }
  throw new Error(`${customer.name} waits in vain\n${story.slice(-60).join('\n')}`)
}

/** Whoever has confirmed on the phone meanwhile is known to have paid, before anything is pressed. */
async function expectNews() {
  await pass(15_000)
  const { documents, trades } = backend.shop
  const isOwn = (sn: string) =>
    documents.some((one) => one.sn === sn && 'remark' in one && one.remark === customer.name)
  for (const { sn, documentSn, status } of trades)
    if (status === 'success' && known.has(sn) && isOwn(documentSn))
      expect([...told], story.join('\n')).toContain(documentSn)
}

/** What the till has to look at before it sells: points come in whole steps, and stock that isn't there is asked about. */
function expectChecked() {
  const sold = backend.shop.documents.filter((one): one is ShopSale => 'remark' in one && one.remark === customer.name)
  for (const { sn, state, warehouse, lines, reductions } of sold) {
    if (state !== 2) continue
    for (const { type, amount } of reductions)
      if (type === 2) expect(amount % (100 * Number(backend.shop.pointWorth.amount)), `points of ${sn}`).toBe(0)
    const isShort = lines.some((line) => stockOf(backend.shop, warehouse, line).available < 0)
    if (isShort) expect(customer.knowsStock, `stock of ${sn}\n${story.join('\n')}`).toBe(true)
  }
}

beforeEach(async () => {
  tieTimersToPages()
  backend = signedIn()
  const settings = { notUsePointsWithCoupons: '1', woutOrWinStore: '1', storedNumberJudgeWay: 'availableNumber' }
  Object.assign(backend.shop.settings, settings)
  answerQuestions(answer)
  vi.spyOn(messages, 'whileBusy').mockImplementation((_message, work) => work())
  hearMessages((text, how) => {
    story.push(`${how} ${text}`)
    if (text.startsWith('同一笔款项')) reports.push(text)
    for (const [, sn = ''] of text.matchAll(/单据(\w+)/g)) told.add(sn)
  })
  await signIn(backend.shop.users[0]!)
  await open()
})
afterEach(() => void vi.useRealTimers())

test(
  `${CUSTOMERS} customers pay once for what they get, whatever goes wrong`,
  async () => {
    for (let number = 1; number <= CUSTOMERS; number++) {
      customer = { name: `顾客${number}`, wants: 0 }
      customers.push(customer)
      story.length = 0
      await serve()
      expectChecked()
      if (couponFaults[0]) throw new Error(`FAULT ${couponFaults[0]}`)
      if (!customer.mayGet) expect(piecesOf(customer), `${customer.name}\n${story.join('\n')}`).toBe(customer.wants)
    }
    // Whoever pays late has paid by now.
    await vi.advanceTimersByTimeAsync(120_000)
    expect(secondPayments.size).toBeGreaterThan(0)
    const isSure = (text: string) => text.startsWith('同一笔款项重复收到')
    expect(reports.filter(isSure).length).toBeLessThanOrEqual(secondPayments.size)
    for (const { sn, documentSn } of backend.shop.trades)
      if (secondPayments.has(sn)) expect(reports.join('\n')).toContain(documentSn)
    for (const one of customers) expect(one.mayGet ?? [one.wants], one.name).toContain(piecesOf(one))
    const { documents, trades } = backend.shop
    for (const { name, mayGet, isSeenInBooks } of customers)
      for (const one of documents)
        if ('remark' in one && one.remark === name && one.state === 2 && !mayGet && !isSeenInBooks)
          expect([...told], `${one.sn} of ${name}`).toContain(one.sn)
    const sales = new Map(documents.map((document) => [document.sn, document]))
    // Members' goods that a phone has paid for don't wait for the warehouse, once the till knows of it.
    for (const { documentSn, status } of trades)
      if (status === 'success')
        expect(sales.get(documentSn), documentSn).toMatchObject({
          state: 2,
          ...(told.has(documentSn) && { shipped: true })
        })
  },
  60_000 + CUSTOMERS * 2000
)
