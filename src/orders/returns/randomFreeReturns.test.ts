import { isEqual } from 'es-toolkit'
import { effectScope, type EffectScope, reactive, ref, shallowRef, watch } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import type { RequestDescription } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { type Amount, money } from '@/core/base/money'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { skuKey } from '@/core/trade/cart'
import { leavePrice, typePrice, withQuantity } from '@/core/trade/returnGoods'
import type { SkuKey } from '@/core/trade/types'
import { useGoodsPicker } from '@/goods/picker/useGoodsPicker'
import { followSent } from '@/payments/sentList'
import { answerQuestions, answerToPage, thinking } from '@/test/pages'
import {
  atTheTill,
  backend,
  confirmTwice,
  fillIn,
  handOverTo,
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
import { withShop } from '@/widgets/lists/useStorehouseOptions'
import { undo } from '../../../sandbox/shop/books.ts'
import { endTrade } from '../../../sandbox/shop/sales.ts'
import type { Sale, SaleLine, User } from '../../../sandbox/shop/types.ts'
import { useFreeReturn } from './useFreeReturn'

/*
 * Goods come back without their sale, and others are taken, by dice: over a bad network, and with a cashier who taps
 * twice, leaves drafts, reloads, hands over to a colleague and goes on while a phone may still pay. What is booked is what was confirmed, once;
 * what the editor keeps is the rest. RANDOM_RETURNS=2000 takes more back, RANDOM_SEED=7 others.
 */
const RETURNS = Number(process.env.RANDOM_RETURNS ?? 30)

vi.mock('@/core/base/log')
vi.mock('vue-router', () => ({ onBeforeRouteLeave: () => {} }))
vi.mock('@/core/base/kept/windows', async () => (await import('@/test/pages')).pageWindows)
vi.mock('@/core/base/backend/request', async (original) => ({
  ...(await original<object>()),
  httpRequest: (request: RequestDescription) => answerToPage(() => backend.ask(request))
}))
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

// ---- The page, as FreeReturn.vue puts it together

type Order = ReturnType<typeof useFreeReturn>
type Line = Order['lines']['value'][number]
let order: Order
let picker: ReturnType<typeof useGoodsPicker>
let scope: EffectScope | undefined
const visible = ref(false)
const pickerVisible = ref(false)
const settlementVisible = ref(false)
const closePopups = () => void (pickerVisible.value = settlementVisible.value = false)

function setUp() {
  const ofPage = shallowRef<Parameters<typeof useFreeReturn>[0]['picker']['value']>(null)
  order = useFreeReturn({ visible, picker: ofPage, closePopups, unanswered: () => {}, saved })
  const props = reactive({
    selectionList: order.lines,
    enablePrice: true,
    clientDetail: order.document.clientDetail,
    clientPointRule: order.pointRule,
    depot: order.storehouse,
    quantityAlias: 'quantity',
    storedNumberJudgeWay: '',
    maxSelectionCount: 0
  })
  picker = useGoodsPicker(props as never, pickerVisible, (lines) => {
    order.afterSelectGoods(lines)
    for (const key of ticked) want(key, 1)
  })
  ofPage.value = {
    toggleSelection: (rows, selected) => void picker.setRows([rows].flat(), Boolean(selected)),
    clearSelection: () => picker.picked.begin([]),
    searchGoodsList: () => picker.lists.renew(),
    isPicking: picker.isPicking,
    putAside: picker.putAside,
    refreshCurrentSkuPrice: async () => {}
  }
  watch(visible, (isShown) => {
    if (isShown) return
    closePopups()
    order.saving.phone.close()
  })
  watch(order.lines, (_now, before) => void (linesBefore = before), { flush: 'sync' })
  void followSent()
}
function load() {
  scope?.stop()
  openTestPage()
  scope = effectScope()
  visible.value = false
  closePopups()
  atTheTill(() => scope!.run(setUp))
}
async function open() {
  if (visible.value) return
  atTheTill(() => void (visible.value = true))
  await pass(1000)
  const { lines, document } = order
  if (!lines.value.length) expect(document.clientDetail.value?.id, `another's\n${latestStory()}`).toBeUndefined()
}
/** All that was scanned has its line. */
const arrived = () => over(() => order.allScanned(''), order)

// ---- The customer, who brings pieces back and takes others

type Pieces = Map<string, number>
const pieceOf = (sku: SkuKey, isBack: boolean) => `${skuKey(sku)} ${isBack ? 'back' : 'taken'}`
const keyOf = (line: Line) => pieceOf(line, line.type === 2)
const keyInBooks = (line: SaleLine) => pieceOf(line, line.back)
function count<Some extends { quantity: number }>(lines: readonly Some[], key: (line: Some) => string) {
  const pieces: Pieces = new Map()
  for (const line of lines) pieces.set(key(line), (pieces.get(key(line)) ?? 0) + line.quantity)
  return pieces
}

let wants: Pieces
/** What they wanted when it was most. */
let most: Pieces
/** Ticked in the picker, and not confirmed yet. */
let ticked: string[] = []
let documentsBefore = 0

function want(key: string, more: number) {
  wants.set(key, (wants.get(key) ?? 0) + more)
  most.set(key, Math.max(most.get(key) ?? 0, wants.get(key)!))
}
const isReturn = (one: { kind: string; state: number }): one is Sale => one.kind === 'return' && one.state === 2
/** Documents of a colleague's customers. */
const others = new Set<string>()
const own = () => backend.shop.documents.slice(documentsBefore).filter(({ sn }) => !others.has(sn))
const booked = () => own().filter(isReturn)
const piecesIn = (documents: Sale[]) =>
  count(
    documents.flatMap(({ lines }) => lines),
    keyInBooks
  )
const inEditor = () => count(order.lines.value, keyOf)

/** Documents that the till has named, in whatever way, or that the cashier has found. */
const told = new Set<string>()
/** The till has said that it doesn't know. */
let isWarned = false
const unseen = () => booked().filter(({ sn }) => !told.has(sn))

function hear(text: string) {
  if (text.includes('没有收到')) isWarned = true
  for (const [sn] of text.matchAll(/TH\d+/g)) told.add(sn)
  const [, surplus] = /撤销单据(TH\d+)/.exec(text) ?? []
  if (surplus) undo(backend.shop, surplus)
  // Whoever looks sees that more is booked than the customer has brought.
  const [, perhaps] = /可能重复.*单据(TH\d+)/.exec(text) ?? []
  const isTwice = () => [...piecesIn(booked())].some(([key, pieces]) => pieces > most.get(key)!)
  if (perhaps && isTwice()) undo(backend.shop, perhaps)
}

/** What is wanted is booked, or in the editor. */
function expectKept() {
  if (unseen().length) return
  const [books, editor] = [piecesIn(booked()), inEditor()]
  for (const key of new Set([...most.keys(), ...books.keys(), ...editor.keys()])) {
    const pieces = books.get(key) ?? 0
    expect(pieces, `${key}\n${latestStory()}`).toBeLessThanOrEqual(most.get(key) ?? 0)
    // Who wants fewer when the phone has paid has them all the same.
    wants.set(key, Math.max(pieces, wants.get(key) ?? 0))
    expect(editor.get(key) ?? 0, `${key}\n${latestStory()}`).toBe(wants.get(key)! - pieces)
  }
}

// ---- What was confirmed, and what was booked

const inCents = (amount: Amount) => money(amount).times(100).toNumber()
const linesOf = (lines: Line[]) => lines.map((line) => [keyOf(line), line.quantity, inCents(line.truePrice)])
const linesInBooks = ({ lines }: Sale) => lines.map((line) => [keyInBooks(line), line.quantity, line.truePrice])
const confirmed = new Set<string>()
const misbooked: string[] = []
const contentOf = ({ warehouse, memberId, due, payments, ...document }: Sale) =>
  JSON.stringify({
    warehouse,
    memberId,
    due,
    lines: linesInBooks(document as Sale),
    payments: payments.map(({ accountId, amount }) => [accountId, amount])
  })

/** What a piece costs a member in a shop, where nobody has typed another price. */
const prices = new Map<string, Amount>()
let isTyped = false

function noteConfirmed() {
  const { document, storehouse, lines } = order
  const { trueAmount, refundStatus } = document.summary.value
  const { storeId, val } = storehouse.value!
  const memberId = Number(document.clientDetail.value?.id ?? 0)
  const payments = document.refundParams.value.refundAccountList
    .map(({ accountId, amount }) => [accountId, inCents(amount) * (refundStatus ? -1 : 1)])
    .filter(([, amount]) => amount)
  const due = -inCents(trueAmount)
  const text = JSON.stringify({ warehouse: `${storeId}-${val}`, memberId, due, lines: linesOf(lines.value), payments })
  story.push(`> ${text}`)
  confirmed.add(text)
  for (const { truePrice, ...sku } of isTyped ? [] : lines.value) {
    const key = `${skuKey(sku)} for ${memberId} in ${storeId}`
    if (!prices.has(key)) prices.set(key, truePrice)
    if (prices.get(key) !== truePrice) misbooked.push(`${key} ${truePrice}, not ${prices.get(key)}\n${latestStory()}`)
  }
}
let linesBefore: Line[] = []
/** The editor says that all it held is booked. */
function saved(ordersSn: string) {
  hear(ordersSn)
  const document = booked().find(({ sn }) => sn === ordersSn)
  if (!document || !isEqual(linesInBooks(document), linesOf(linesBefore)))
    misbooked.push(`${ordersSn}\n${latestStory()}`)
}

// ---- The cashier

async function answer({ title = '', message }: messages.Question) {
  story.push(`? ${title} ${String(message)}`)
  hear(`${title} ${String(message)}`)
  // Whoever knows what a piece costs doesn't settle at another price.
  if (title === '提示') return !String(message).includes('获取失败')
  await thinking(whole(9000))
  if (!/^(上次|顾客)/.test(title)) return !oneIn(10) || title === '已更改了会员'
  if (unseen().length || oneIn(8)) return false
  for (const trade of backend.shop.trades) {
    if (trade.status !== 'wait' || !own().some(({ sn }) => sn === trade.documentSn)) continue
    if (oneIn(2)) return false
    // Some say that they won't pay, and do.
    if (title.startsWith('上次') || oneIn(2)) endTrade(backend.shop, trade, 'close')
  }
  return true
}

/** Goods that this customer has had nothing to do with. */
function anotherPiece(): SkuKey & { skuBarCode?: string } {
  const { goodsSn, name: goodsName, retailPriceArea, skus } = oneOf(backend.shop.goods)
  const { colorId = 0, sizeId = 0, ...sku } = oneOf(skus)
  const piece = { ...sku, goodsSn, goodsName, retailPriceArea, colorId: Number(colorId), sizeId: Number(sizeId) }
  const isInUse = !piece.colorId || backend.shop.colors.some(({ id, status }) => id === piece.colorId && status)
  const keys = [pieceOf(piece, true), pieceOf(piece, false)]
  return isInUse && !keys.some((key) => most.has(key) || ticked.includes(key)) ? piece : anotherPiece()
}
function skuOf({ goodsSn, colorId, sizeId }: SkuKey) {
  const goods = backend.shop.goods.find((one) => one.goodsSn === goodsSn)!
  const { skuBarCode } = goods.skus.find((one) => skuKey({ goodsSn, ...one }) === skuKey({ goodsSn, colorId, sizeId }))!
  return { goodsSn, goodsName: goods.name, colorId, sizeId, skuBarCode }
}
function disturbLookUp() {
  const path = oneOf(['searchGoodsForSku', 'ClientWithPrices'])
  if (oneIn(3)) backend.makeTrouble({ path, answersLate: whole(4000) })
  const refused = oneOf(['ClientWithPrices', 'clientGet'])
  if (oneIn(4)) backend.makeTrouble({ path: refused, refusal: 'deleted', times: 1 + whole(3) })
}
async function scan(first?: ReturnType<typeof anotherPiece>) {
  for (let goods = 1 + whole(3); goods > 0; goods--) {
    const piece = (goods === 1 && first) || anotherPiece()
    for (let times = 1 + whole(2); times > 0; times--) {
      await open()
      story.push(`scans ${skuKey(piece)}`)
      want(pieceOf(piece, true), 1)
      disturbLookUp()
      atTheTill(() => ServerConfig.scannerCallbackFunction!(piece.skuBarCode!))
      await pass(whole(400))
    }
  }
}
async function pick() {
  ticked = []
  await over(async () => (pickerVisible.value = await order.mayPick()), order)
  await pass(whole(3000))
  for (let goods = 1 + whole(2); goods > 0 && pickerVisible.value; goods--) {
    const piece = anotherPiece()
    story.push(`ticks ${skuKey(piece)}`)
    disturbLookUp()
    atTheTill(() => picker.setRows([piece], true))
    ticked.push(pieceOf(piece, true))
    await pass(whole(2000))
  }
  if (pickerVisible.value) await over(picker.submitHandler, order)
}

function change(line: Line, { type = line.type, quantity = line.quantity }) {
  const next = withQuantity({ ...line, type }, quantity)
  want(keyOf(line), -line.quantity)
  want(keyOf(next), quantity)
  atTheTill(() => order.change(line, next))
}
const turn = (line: Line) => change(line, { type: line.type === 2 ? 1 : 2 })
async function changeLines() {
  await arrived()
  const areFewer = oneIn(3)
  for (const line of order.lines.value)
    if (areFewer) change(line, { quantity: Math.max(1, line.quantity - 1) })
    else if (oneIn(6)) turn(line)
    else if (oneIn(4)) change(line, { quantity: 1 + whole(3) })
    else if (oneIn(5)) {
      isTyped = true
      const typed = typePrice(line, 'truePrice', String(1 + whole(500)))
      atTheTill(() => order.change(line, leavePrice(typed, 'truePrice')))
    }
}
async function changeHeader() {
  await open()
  const { storehouseListForOrderMulti: storehouses } = appStore.state.storehouse
  const inUse = storehouses.filter(({ status }) => Number(status) === 1).map(withShop)
  if (oneIn(3)) atTheTill(() => order.handleChangeStorehouse(oneOf(inUse)))
  if (oneIn(6)) atTheTill(order.clearClientDetail)
  const member = oneIn(4) ? {} : oneOf(backend.shop.members.slice(0, 12))
  if (oneIn(2)) await over(() => order.setClientDetail(member), order)
}
async function reload() {
  await arrived()
  story.push('reloads')
  load()
  await pass(whole(2000))
  await open()
}
/** What the cashier says to 保存草稿. */
let leavesWith: messages.Answer = 'yes'
async function leaveForAWhile() {
  await arrived()
  leavesWith = oneOf(['yes', 'yes', 'yes', 'back', 'no'])
  story.push(`leaves: ${leavesWith}`)
  if (leavesWith === 'no') for (const [key, pieces] of inEditor()) want(key, -pieces)
  await over(order.leave, order)
  leavesWith = 'yes'
  await pass(whole(9000))
  await (oneIn(2) ? reload() : open())
}
/** Somebody brings the same goods back to a colleague, who has the till for a while. */
async function handOver() {
  await arrived()
  const [line] = order.lines.value
  const [cashier] = backend.shop.users
  const here = { wants, most, isWarned, isTyped, documentsBefore }
  await changeUser({ ...cashier!, id: 77 })
  wants = new Map()
  most = new Map()
  documentsBefore = backend.shop.documents.length
  await open()
  expect(order.lines.value, latestStory()).toEqual([])
  await scan(line && skuOf(line))
  await arrived()
  for (let tries = 0; order.lines.value.length && tries < 20; tries++) {
    await over(async () => (settlementVisible.value = await order.mayBeSettled()), order)
    if (!settlementVisible.value || !(await fillIn(order))) continue
    noteConfirmed()
    await over(order.saving.confirm, order)
  }
  expect([order.lines.value, booked().length], latestStory()).toEqual([[], 1])
  for (const { sn } of own()) others.add(sn)
  ;({ wants, most, isWarned, isTyped, documentsBefore } = here)
  await changeUser(cashier!)
  await open()
}
async function changeUser(user: User) {
  story.push(`hands over to ${user.id}`)
  await over(() => handOverTo(user), order)
  load()
  await pass(whole(9000))
}
async function startAnew() {
  await arrived()
  story.push('starts anew')
  for (const [key, pieces] of inEditor()) want(key, -pieces)
  await over(order.deleteAllSelect, order)
  await scan()
}
/** What turns out to be booked leaves the editor by hand. */
async function lookIntoBooks() {
  // The till hears by itself of what a phone has paid.
  await pass(7000)
  const found = unseen()
  story.push(`finds ${found.map(({ sn }) => sn).join()}`)
  for (const { sn } of found) told.add(sn)
  for (const line of found.length ? order.lines.value : []) {
    const left = line.quantity - (piecesIn(found).get(keyOf(line)) ?? 0)
    if (left > 0) atTheTill(() => order.change(line, withQuantity(line, left)))
    else await over(() => order.deleteGoods(line), order)
  }
  isWarned = false
  if (!order.lines.value.length) await over(order.leave, order)
}

async function settle() {
  await over(async () => (settlementVisible.value = (await order.mayBeSettled()) && visible.value), order)
  if (!settlementVisible.value || !(await fillIn(order)) || !settlementVisible.value) return
  noteConfirmed()
  await confirmTwice(order)
  const { phone } = order.saving
  if (phone.scanPayPopupVisible.value) {
    const payment = scanPhone(order)
    await (oneIn(4) ? over(() => payment, order) : pass(whole(6000)))
  }
  const mayStillPay = phone.paying.value
  atTheTill(phone.close)
  settlementVisible.value = false
  if (mayStillPay) await goOn()
}
async function goOn() {
  const ways = [reload, leaveForAWhile, handOver, startAnew, () => scan(), pick, changeLines, changeHeader, settle]
  for (let steps = 1 + whole(3); steps > 0; steps--) {
    await open()
    const way = oneOf(ways)
    story.push(`goes on: ${way.name}`)
    await way()
    await pass(whole(2000))
  }
}

async function serve() {
  wants = new Map()
  most = new Map()
  isWarned = isTyped = false
  documentsBefore = backend.shop.documents.length
  story.push('=== next')
  await open()
  expect(order.lines.value, latestStory()).toEqual([])
  if (oneIn(2)) await changeHeader()
  await scan()
  if (oneIn(2)) await pick()
  await arrived()
  // For one piece that comes back, most take all others.
  if (!oneIn(4)) order.lines.value.slice(1).forEach(turn)
  await changeLines()
  if (!order.document.refundSummary.value.quantity) await scan()
  for (let tries = 0; tries < 20 && (visible.value || unseen().length || order.lines.value.length); tries++) {
    await open()
    await arrived()
    expectKept()
    if (oneIn(6)) await changeHeader()
    if (oneIn(6)) await leaveForAWhile()
    if (unseen().length && isWarned) await lookIntoBooks()
    if (order.lines.value.length) await settle()
    await pass(oneOf([500, 12_000, 65_000]))
  }

  // Whoever still looks at their phone decides now; a new page hears of it.
  const late = backend.shop.trades.filter(({ status }) => status === 'wait')
  for (const trade of late) endTrade(backend.shop, trade, oneIn(2) ? 'success' : 'close')
  if (late.length || oneIn(3)) load()
  await pass(7000)
  await open()
  if (unseen().length && !isWarned) await settle()
  if (unseen().length && isWarned) await lookIntoBooks()
  expect(unseen(), latestStory()).toEqual([])
  await open()
  await arrived()
  expectKept()
  if (order.lines.value.length) await over(order.deleteAllSelect, order)
  await over(order.leave, order)
}

beforeEach(async () => {
  const end = await openShop(hear)
  answerQuestions(answer)
  vi.spyOn(messages, 'asked').mockImplementation(async () => leavesWith)
  load()
  return end
})

test(
  `${RETURNS} returns without their sale are booked once, as they were confirmed`,
  async () => {
    const before = standing()
    for (let number = 0; number < RETURNS; number++) await serve()
    const returns = backend.shop.documents.filter(isReturn).filter(({ saleSn }) => !saleSn)
    expect(returns.length).toBeGreaterThan(RETURNS / 2)
    for (const one of returns) expect([...confirmed]).toContain(contentOf(one))
    expect(misbooked).toEqual([])
    for (const { sn } of returns.reverse()) undo(backend.shop, sn)
    expect(standing()).toEqual(before)
  },
  60_000 + RETURNS * 500
)
