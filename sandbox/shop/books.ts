import { refuse } from '../refusal.ts'
import { addBalance, addPoints, CODELESS, moveStock, skuKey, stockOf, takeBack } from './ledgers.ts'
import type {
  Cents,
  Document,
  Member,
  Purchase,
  Recharge,
  Sale,
  SaleLine,
  Shop,
  Stocktake,
  Trade,
  Transfer
} from './types.ts'

/*
 * The books: every document moves stock, money, points and balances through here, and an undo takes all of it back.
 * What is refused is refused before anything has changed.
 */

/** Kinds of reduction that say more than their amount. */
const POINTS = 2
const COUPON = 100
const PROMOTION = 400
const SPECIAL_PRICE = 900

type Given<T extends Document> = Omit<T, 'id' | 'sn' | 'version' | 'state' | 'time' | 'lines'> & { time?: number }

/** What a sale, a return or a held order is made from. With a number it goes on with that held order. */
export interface Order extends Omit<Given<Sale>, 'due' | 'shipped'> {
  lines: Omit<SaleLine, 'id' | 'paid' | 'returned'>[]
  sn?: string
  /** As last seen. */
  version?: number
}

const sum = <T>(list: T[], value: (row: T) => number) => list.reduce((total, row) => total + value(row), 0)
const cents = (yuan: unknown) => Math.round(Number(yuan) * 100)

export const nextId = (shop: Shop) => ++shop.lastId

/** A new document's own fields. Its number tells the kind, the day and its place. */
function paper(shop: Shop, prefix: string, time = Date.now()) {
  const date = new Date(time)
  const day = (date.getFullYear() * 100 + date.getMonth() + 1) * 100 + date.getDate()
  const id = nextId(shop)
  return { id, sn: `${prefix}${day}${String(id).padStart(6, '0')}`, version: 1, state: 2 as const, time }
}

export const findDocument = (shop: Shop, sn: string) =>
  shop.documents.find((document) => document.sn === sn) ?? refuse('找不到单据信息')

function findHeld(shop: Shop, sn: string, version?: number) {
  const held = findDocument(shop, sn)
  if (held.state !== 1 || (held.kind !== 'sale' && held.kind !== 'return')) refuse('单据已经提交，不能再修改')
  if (version !== undefined && held.version !== version) refuse('单据已被其他人修改，请重新打开')
  return held as Sale
}

/** An amount dealt out over the lines by their weight, to the cent. */
function deal(amount: Cents, weights: Cents[]): Cents[] {
  const whole = sum(weights, Number)
  let reached = 0
  let dealt = 0
  return weights.map((weight) => {
    reached += weight
    const share = whole ? Math.round((amount * reached) / whole) - dealt : 0
    dealt += share
    return share
  })
}

/** Special prices, rates and gifts stand in the lines already; everything else comes off the whole order. */
const isOnTop = (shop: Shop, { type, id }: Sale['reductions'][number]) =>
  type === PROMOTION
    ? shop.promotions.find((promotion) => promotion.id === id)?.salesPromotionConditionValue === 'reduce'
    : type !== SPECIAL_PRICE

function checkGoods(shop: Shop, lines: { goodsSn: string; quantity: number }[]) {
  if (!lines.length) refuse('请选择商品')
  if (lines.some(({ quantity }) => !Number.isInteger(quantity) || quantity <= 0)) refuse('商品数量有误')
  const known = new Set([CODELESS, ...shop.goods.map(({ goodsSn }) => goodsSn)])
  const gone = lines.filter(({ goodsSn }) => !known.has(goodsSn)).map(({ goodsSn }) => goodsSn)
  if (gone.length) refuse(`商品${gone.join('、')}已失效`, 12001, gone)
}

/** Works out what is due; nothing is written down yet. */
function draft(shop: Shop, order: Order): Sale {
  checkGoods(shop, order.lines)
  const held = order.sn ? findHeld(shop, order.sn, order.version) : undefined
  const off =
    sum(
      order.reductions.filter((reduction) => isOnTop(shop, reduction)),
      ({ amount }) => amount
    ) + order.wipeZero
  const shares = deal(
    off,
    order.lines.map((line) => (line.gift || line.back ? 0 : line.trueAmount))
  )
  const lines = order.lines.map((line, place) => ({
    ...line,
    id: nextId(shop),
    paid: (line.gift ? 0 : line.trueAmount) - shares[place]!,
    returned: 0
  }))
  const own = held
    ? { id: held.id, sn: held.sn, version: held.version + 1, time: order.time ?? Date.now() }
    : paper(shop, order.kind === 'return' ? 'TH' : order.memberId ? 'PF' : 'LS', order.time)
  return {
    ...order,
    ...own,
    state: 1,
    lines,
    due: sum(lines, ({ back, paid }) => (back ? -paid : paid)),
    shipped: false
  }
}

function keep(shop: Shop, sale: Sale) {
  const place = shop.documents.findIndex(({ id }) => id === sale.id)
  shop.documents.splice(place < 0 ? shop.documents.length : place, 1, sale)
  return sale
}

const memberOf = (shop: Shop, { memberId }: { memberId: number }) => shop.members.find(({ id }) => id === memberId)
const couponsOf = (shop: Shop, sale: Sale) => {
  const codes = sale.reductions.flatMap(({ type, couponCodes = [] }) => (type === COUPON ? couponCodes : []))
  return codes.map((code) => shop.coupons.find(({ couponCode }) => couponCode === code))
}
const balancePayments = (shop: Shop, { payments }: Sale) => {
  const balance = shop.accounts.find(({ settlementMethod }) => settlementMethod === 'balance')?.id
  return payments.filter(({ accountId }) => accountId === balance)
}
const pointsSpent = (shop: Shop, { reductions }: Sale) => {
  const { point = 0, amount } = shop.pointWorth
  return Math.round(
    (sum(
      reductions.filter(({ type }) => type === POINTS),
      (row) => row.amount
    ) /
      cents(amount)) *
      point
  )
}
/** The line of a sale that pieces come back to. */
const saleLineOf = (shop: Shop, sale: Sale, line: SaleLine) =>
  sale.saleSn && line.saleLineId
    ? (findDocument(shop, sale.saleSn) as Sale).lines.find(({ id }) => id === line.saleLineId)
    : undefined

function check(shop: Shop, sale: Sale) {
  const member = memberOf(shop, sale)
  if (sum(sale.payments, ({ amount }) => amount) !== sale.due) refuse('收款金额与应收金额不一致')
  if (sale.kind === 'sale' && sale.due < 0) refuse('实收金额不能小于0')
  const fromBalance = sum(balancePayments(shop, sale), ({ amount }) => amount)
  if (fromBalance && !member) refuse('请选择会员')
  if (member && fromBalance > member.principal + member.gift) refuse('会员余额不足')
  if (pointsSpent(shop, sale) > (member?.points ?? 0)) refuse('会员积分不足')
  if (couponsOf(shop, sale).some((coupon) => !coupon || coupon.usedBy || coupon.memberId !== sale.memberId))
    refuse('优惠券不可用')
  for (const line of sale.lines.filter(({ back }) => back)) {
    const sold = saleLineOf(shop, sale, line)
    if (sold && line.quantity > sold.quantity - sold.returned) refuse('退货数量不能大于可退数量')
  }
  if ((shop.settings.saleNegativeStore ?? '1') !== '1')
    for (const line of sale.lines.filter(({ back, goodsSn }) => !back && goodsSn !== CODELESS)) {
      const wanted = sum(
        sale.lines.filter((other) => !other.back && skuKey(other) === skuKey(line)),
        ({ quantity }) => quantity
      )
      if (wanted > stockOf(shop, sale.warehouse, line).available) refuse('商品库存不足')
    }
}

/** Principal is spent first, unless the payment says otherwise. Money that comes back is divided as it was in the sale. */
function giftPart(shop: Shop, sale: Sale, member: Member, payment: Sale['payments'][number]) {
  if (payment.gift !== undefined) return payment.gift
  if (payment.amount > 0) return Math.max(0, payment.amount - member.principal)
  const paid = sale.saleSn ? balancePayments(shop, findDocument(shop, sale.saleSn) as Sale)[0] : undefined
  return paid?.gift ? Math.round((payment.amount * paid.gift) / paid.amount) : 0
}

/** From here on it counts. */
function confirm(shop: Shop, document: Sale | Recharge) {
  const member = memberOf(shop, document)
  document.state = 2
  document.version++
  if (document.kind === 'recharge') return addBalance(shop, document, document.memberId, document.amount, document.gift)

  // Members' sales can wait for the warehouse to ship them.
  document.shipped = document.kind === 'return' || !document.memberId || shop.settings.woutOrWinStore !== '1'
  for (const line of document.lines) {
    const pieces = line.back ? line.quantity : -line.quantity
    moveStock(shop, document, document.warehouse, line, document.shipped ? pieces : 0, pieces)
    const sold = line.back ? saleLineOf(shop, document, line) : undefined
    if (sold) sold.returned += line.quantity
  }
  if (!member) return
  for (const payment of balancePayments(shop, document)) {
    payment.gift = giftPart(shop, document, member, payment)
    addBalance(shop, document, member.id, payment.gift - payment.amount, -payment.gift)
  }
  for (const coupon of couponsOf(shop, document)) coupon!.usedBy = document.sn
  const { consumeEnable, consumeAmount, consumePointIncome } = shop.pointRule
  const { pointTimes } = shop.memberLevels.find(({ id }) => id === member.clientLevelId) ?? {}
  const earned = consumeEnable
    ? Math.trunc(document.due / cents(consumeAmount)) * Number(consumePointIncome) * Number(pointTimes ?? 1)
    : 0
  addPoints(shop, document, member.id, Math.trunc(earned) - pointsSpent(shop, document))
}

export const hold = (shop: Shop, order: Order) => keep(shop, draft(shop, order))

export function deleteHeld(shop: Shop, sn: string) {
  const held = findHeld(shop, sn)
  shop.documents.splice(shop.documents.indexOf(held), 1)
}

/** A sale, a return or an exchange whose money is there. */
export function settle(shop: Shop, order: Order) {
  const sale = draft(shop, order)
  check(shop, sale)
  confirm(shop, keep(shop, sale))
  return sale
}

/**
 * Asks the customer for the part that is paid by scan. The last digit of the payment code chooses how it ends:
 * 2 waits, then pays; 3 waits, then is refused; 4 never answers; any other pays at once.
 * Until then the document stays as it was held; a new attempt goes on with it.
 */
function askCustomer(shop: Shop, document: Sale | Recharge, code: string): Trade {
  const scan = shop.accounts.find(({ settlementMethod }) => settlementMethod === 'onlinePay')?.id
  const amount = sum(
    document.payments.filter(({ accountId }) => accountId === scan),
    (payment) => payment.amount
  )
  if (amount <= 0) refuse('扫码收款金额需要大于0')
  for (const older of shop.trades)
    if (older.documentSn === document.sn && older.status === 'wait') older.status = 'close'
  const atOnce = !/[234]$/.test(code)
  const ending = { 2: 'success', 3: 'fail' }[code.slice(-1)] as Trade['ending']
  const trade: Trade = {
    sn: `JY${document.time}${nextId(shop)}`,
    documentSn: document.sn,
    amount,
    status: atOnce ? 'success' : 'wait',
    ending,
    asked: 0
  }
  shop.trades.push(trade)
  if (atOnce) confirm(shop, document)
  return trade
}

export function settleByScan(shop: Shop, order: Order, code: string) {
  const sale = draft(shop, order)
  check(shop, sale)
  keep(shop, sale)
  return { document: sale, trade: askCustomer(shop, sale, code) }
}

/** How the payment stands. Whoever waits learns the ending the second time. */
export function askTrade(shop: Shop, sn: string) {
  const trade = shop.trades.find((row) => row.sn === sn) ?? refuse('找不到交易信息')
  if (trade.status === 'wait' && ++trade.asked > 1 && trade.ending) {
    trade.status = trade.ending
    if (trade.ending === 'success') confirm(shop, findDocument(shop, trade.documentSn) as Sale | Recharge)
  }
  return trade
}

/** The goods of a sale leave the warehouse. */
export function ship(shop: Shop, sn: string) {
  const sale = findDocument(shop, sn)
  if (sale.kind !== 'sale' || sale.state !== 2 || sale.shipped) refuse('单据不能出库')
  const { lines, warehouse } = sale as Sale
  for (const line of lines) moveStock(shop, { sn, time: Date.now() }, warehouse, line, -line.quantity, 0)
  ;(sale as Sale).shipped = true
}

/** Money for a member's balance, in cash or, with a payment code, by scan. */
export function recharge(shop: Shop, given: Given<Recharge>, code?: string) {
  if (!memberOf(shop, given)) refuse('请选择会员')
  if (given.amount <= 0 || sum(given.payments, ({ amount }) => amount) !== given.amount) refuse('充值金额有误')
  const document: Recharge = { ...given, ...paper(shop, 'SK', given.time), state: 1 }
  shop.documents.push(document)
  const trade = code ? askCustomer(shop, document, code) : undefined
  if (!code) confirm(shop, document)
  return { document, trade }
}

/** Goods come from a supplier or go back to one. */
export function purchase(shop: Shop, given: Given<Purchase> & { lines: Omit<Purchase['lines'][number], 'id'>[] }) {
  checkGoods(shop, given.lines)
  const isReturn = given.kind === 'purchaseReturn'
  const lines = given.lines.map((line) => ({ ...line, id: nextId(shop) }))
  const document: Purchase = { ...given, ...paper(shop, isReturn ? 'JT' : 'JH', given.time), lines }
  shop.documents.push(document)
  for (const line of lines)
    moveStock(shop, document, document.warehouse, line, isReturn ? -line.quantity : line.quantity)
  return document
}

/** Stock becomes what was counted. What a count of the whole warehouse doesn't name is not there. */
export function countStock(
  shop: Shop,
  given: Given<Stocktake> & { lines: Omit<Stocktake['lines'][number], 'before'>[] }
) {
  const counted = new Set(given.lines.map(skuKey))
  const missing = given.whole
    ? shop.goods.flatMap(({ goodsSn, skus }) =>
        skus
          .map(({ colorId, sizeId }) => ({ goodsSn, colorId: Number(colorId), sizeId: Number(sizeId), counted: 0 }))
          .filter((sku) => !counted.has(skuKey(sku)) && stockOf(shop, given.warehouse, sku).onHand)
      )
    : []
  const lines = [...given.lines, ...missing].map((line) => ({
    ...line,
    before: stockOf(shop, given.warehouse, line).onHand
  }))
  const document: Stocktake = { ...given, ...paper(shop, 'PD', given.time), lines }
  shop.documents.push(document)
  for (const line of lines) moveStock(shop, document, document.warehouse, line, line.counted - line.before)
  return document
}

export function transfer(
  shop: Shop,
  given: Given<Transfer> & { lines: Omit<Transfer['lines'][number], 'before' | 'beforeThere'>[] }
) {
  checkGoods(shop, given.lines)
  if (given.warehouse === given.to) refuse('调出仓库和调入仓库不能相同')
  const lines = given.lines.map((line) => ({
    ...line,
    before: stockOf(shop, given.warehouse, line).onHand,
    beforeThere: stockOf(shop, given.to, line).onHand
  }))
  const document: Transfer = { ...given, ...paper(shop, 'DB', given.time), lines }
  shop.documents.push(document)
  for (const line of lines) {
    moveStock(shop, document, document.warehouse, line, -line.quantity)
    moveStock(shop, document, document.to, line, line.quantity)
  }
  return document
}

/** Everything that the document has moved goes back. */
export function undo(shop: Shop, sn: string) {
  const document = findDocument(shop, sn)
  if (document.state !== 2) refuse('单据已撤销')
  if (shop.documents.some((other) => other.kind === 'return' && other.saleSn === sn && other.state === 2))
    refuse('单据已有关联的退货单，请先撤销退货单')
  if (document.kind === 'recharge') {
    const member = memberOf(shop, document)
    if (member && (member.principal < document.amount || member.gift < document.gift))
      refuse('充值金额已被使用，不能撤销')
  }
  if (document.kind === 'return')
    for (const line of document.lines) {
      const sold = line.back ? saleLineOf(shop, document, line) : undefined
      if (sold) sold.returned -= line.quantity
    }
  takeBack(shop, sn)
  for (const coupon of shop.coupons) if (coupon.usedBy === sn) delete coupon.usedBy
  document.state = 9
  document.version++
  return document
}
