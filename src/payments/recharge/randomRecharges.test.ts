import { effectScope, reactive, type EffectScope, watch } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import type { saveFastReceipt } from '@/api/members'
import type { RequestDescription } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { loadBaseData } from '@/core/session/baseData'
import { appStore } from '@/core/store'
import { followSent } from '@/payments/sentList'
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
import { signedIn } from '../../../sandbox/backend.ts'
import { endTrade } from '../../../sandbox/shop/sales.ts'
import type { Recharge } from '../../../sandbox/shop/types.ts'
import type { Trouble } from '../../../sandbox/trouble.ts'
import { lateRecharges, type SentRecharge } from './sentRecharges'
import { useRechargeForm } from './useRechargeForm'
import { useRechargePayment } from './useRechargePayment'

/*
 * Members recharge by dice, over a bad network and with a cashier who taps twice, closes popups, reloads and serves others
 * meanwhile: each balance is what was paid for it, and the till has told of each recharge. RANDOM_RECHARGES=2000 brings
 * more of them, RANDOM_SEED=7 others.
 */
const RECHARGES = Number(process.env.RANDOM_RECHARGES ?? 100)
const { whole, oneIn, oneOf } = dice(Number(process.env.RANDOM_SEED ?? 1))

let backend: ReturnType<typeof signedIn>
vi.mock('@/core/base/log')
vi.mock('@/core/base/kept/windows', async () => (await import('@/test/pages')).pageWindows)
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) =>
    answerToPage(
      () => backend.ask(request),
      (reply) => void known.add((reply as RechargeReply).object?.salePayTradeVO?.tradeSn)
    )
}))
type RechargeReply = Awaited<ReturnType<typeof saveFastReceipt>>
/** Trades that the till has heard of. */
const known = new Set<string | undefined>()

// ---- The page

let page: TestPage | undefined
let scope: EffectScope | undefined
const host = reactive({ isOpen: false, client: { id: 0, clientName: '', balance: '0.00' } })
let form: ReturnType<typeof useRechargeForm>
let payment: ReturnType<typeof useRechargePayment>
const atTheTill = <T>(work: () => T) => inPage(page, work)
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/** Documents that the till has named, in whatever way. */
const told = new Set<string>()
const story: string[] = []
function hear(text: string) {
  story.push(text)
  if (text.includes('没有收到')) customer.isWarned = true
  if (text.includes('可能重复收到')) customer.mayPayTwice = true
  for (const [, sn = ''] of text.matchAll(/单据(\w+)/g)) told.add(sn)
}
const done = (sent?: SentRecharge) => sent && hear(`充值成功 单据${sent.receiptSn} ￥${sent.amount}`)

function openPage() {
  scope?.stop()
  if (page) page.isOpen = false
  page = newPage()
  scope = effectScope()
  host.isOpen = false
  atTheTill(() =>
    scope!.run(() => {
      form = useRechargeForm({ client: () => host.client })
      const isOpen = () => host.isOpen
      const close = () => void (host.isOpen = false)
      payment = useRechargePayment({ form, client: () => host.client, isOpen, close, recharged: () => {} })
      watch(payment.done, done, { flush: 'sync' })
      // The end of a late one may come just when 充值 is pressed again.
      watch(lateRecharges, (sent) => (done(sent.at(-1)), (customer.mayPayTwice = true)), { flush: 'sync' })
      void followSent()
    })
  )
}

// ---- The cashier

interface Customer {
  memberId: number
  /** In cents. No two pay in the same: it tells whose a recharge is. */
  amount: number
  /** The phone might still pay when they were served again. */
  mayPayTwice?: boolean
  /** The till has said that it doesn't know: whoever looks finds it in the books. */
  isWarned?: boolean
}
let customer: Customer

const isBooked = (one: { kind: string; state: number }): one is Recharge => one.kind === 'recharge' && one.state === 2
const rechargesOf = ({ amount }: Customer) =>
  backend.shop.documents.filter((one): one is Recharge => isBooked(one) && one.amount === amount)
const isServed = () => rechargesOf(customer).some(({ sn }) => told.has(sn))

async function answer({ title = '', message }: messages.Question) {
  hear(`? ${title} ${String(message)}`)
  // Whoever is sent to look, at the phone or into the books, finds what is there.
  const isLost = title !== '顾客可能仍在付款'
  await thinking(isLost ? 12_000 : whole(2000))
  const [booked] = rechargesOf(customer)
  // Nobody looks unless the till asks.
  if (booked && isLost) told.add(booked.sn)
  return !booked
}

const TROUBLES: Trouble[] = [...BAD_NETWORK, { refusal: 'rights' }, { refusal: 'broken' }]

async function openPopup({ memberId }: Customer) {
  const { clientName, principal, gift } = backend.shop.members.find(({ id }) => id === memberId)!
  host.client = { id: memberId, clientName, balance: ((principal + gift) / 100).toFixed(2) }
  host.isOpen = true
  atTheTill(() => {
    payment.startAnew()
    void form.loadOffers()
    form.setKeyboardInputKey('rechargeAmount')
  })
  await pass(whole(1000))
}

/** Impatient people tap twice. */
async function tap(button: () => unknown) {
  atTheTill(() => void button())
  if (oneIn(3)) await pass(whole(300))
  if (oneIn(3)) atTheTill(() => void button())
  await pass(300)
}

async function scan() {
  const { phone } = payment
  for (let codes = 1 + whole(2); codes > 0 && phone.scanPayPopupVisible.value && !isServed(); codes--) {
    const code = `13${'0'.repeat(15)}${oneOf([1, 2, 2, 3, 4])}`
    await tap(() => payment.scanPayCodeHandler(code))
    await pass(oneIn(2) ? whole(2000) : whole(9000))
  }
}

async function tryToPay() {
  const { documents, trades } = backend.shop
  const isOwn = (sn: string) =>
    documents.some((one) => one.sn === sn && 'amount' in one && one.amount === customer.amount)
  if (trades.some(({ status, documentSn }) => status === 'wait' && isOwn(documentSn))) customer.mayPayTwice = true
  // The phone's popup covers the form.
  atTheTill(payment.phone.close)
  if (!host.isOpen || oneIn(3)) await openPopup(customer)
  const account = oneOf(backend.shop.accounts.filter(({ settlementMethod }) => settlementMethod !== 'balance'))
  atTheTill(() => {
    const { id, name, settlementMethod } = oneIn(2) ? backend.shop.accounts[1]! : account
    form.rechargeForm.paymentList = [{ id, name, settlementMethod }]
    form.currentInputValue.value = (customer.amount / 100).toFixed(2)
  })
  if (!oneIn(3)) backend.makeTrouble({ ...oneOf(TROUBLES), path: oneIn(3) ? 'getTrade' : 'fastReceipt' })
  await pass(whole(2000))
  for (const button of [payment.submitRecharge, payment.confirmSubmitRecharge]) if (!isServed()) await tap(button)
  await pass(whole(4000))
  await scan()
}

async function serve() {
  host.isOpen = false
  for (let tries = 0; tries < 40; tries++) {
    await tryToPay()
    if (oneIn(5)) openPage()
    while (payment.submitting.value) await pass(500)
    // The phone gets its minute, or doesn't.
    await pass(oneOf([500, 12_000, 65_000]))
    if (isServed()) return
  }
  throw new Error(`${customer.amount} waits in vain\n${story.slice(-60).join('\n')}`)
}

beforeEach(async () => {
  tieTimersToPages()
  backend = signedIn()
  answerQuestions(answer)
  vi.spyOn(messages, 'whileBusy').mockImplementation((_message, work) => work())
  hearMessages((text, how) => hear(`${how} ${text}`))
  await appStore.dispatch('user/GetUserLoginInfo')
  await loadBaseData()
  openPage()
  return () => void vi.useRealTimers()
})

test(
  `${RECHARGES} recharges are booked once, or told to be twice`,
  async () => {
    const members = backend.shop.members.slice(0, 5)
    const before = new Map(members.map(({ id, principal }) => [id, principal]))
    const customers: Customer[] = []
    for (let number = 1; number <= RECHARGES; number++) {
      // Nobody looks at their phone for ever, and some still pay.
      if (oneIn(4))
        for (const trade of backend.shop.trades) endTrade(backend.shop, trade, oneIn(4) ? 'success' : 'close')
      customer = { memberId: oneOf(members).id, amount: 1037 + 100 * number }
      customers.push(customer)
      story.push(`=== ${customer.amount} of ${customer.memberId}`)
      await serve()
      if (!customer.mayPayTwice) expect(rechargesOf(customer), story.join('\n')).toHaveLength(1)
    }
    // Whoever pays late has paid by now, and the next login is told.
    await pass(120_000)
    openPage()
    await pass(1000)
    for (const one of customers) {
      const booked = rechargesOf(one)
      if (!one.mayPayTwice) expect(booked, `${one.amount}`).toHaveLength(1)
      for (const { memberId } of booked) expect(memberId).toBe(one.memberId)
      for (const { sn } of booked) expect(one.isWarned || told.has(sn), `${sn} was told`).toBe(true)
    }
    for (const { id, principal } of members) {
      const paid = customers.flatMap((one) => (one.memberId === id ? rechargesOf(one) : []))
      expect(principal).toBe(before.get(id)! + paid.reduce((sum, { amount }) => sum + amount, 0))
    }
  },
  60_000 + RECHARGES * 1000
)
