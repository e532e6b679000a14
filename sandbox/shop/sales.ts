import type { SettlementMethod } from '../../src/core/trade/paymentKinds.ts'
import { refuse } from '../refusal.ts'
import { addBalance, addPoints, CODELESS, findMember, moveStock, POINTS, skuKey, stockOf } from './ledgers.ts'
import { cents, checkGoods, deal, findDocument, nextId, paper, sum, type Given } from './papers.ts'
import { giveRebates } from './rebates.ts'
import { checkReturnable } from './returnable.ts'
import { promotionShares } from './shares.ts'
import { checkVouchers, useVouchers } from './vouchers.ts'
import { isClosed } from './warehouses.ts'
import type { Cents, Member, Payment, Recharge, Sale, SaleLine, Shop, Trade } from './types.ts'

/* Sales, returns, held orders and recharges: all that a customer pays for. */

/** Kinds of reduction. */
const BY_POINTS = 2
const COUPON = 100

/** What a sale, a return or a held order is made from. With a number it goes on with that held order. */
export interface Order extends Omit<Given<Sale>, 'due' | 'shipped'> {
  lines: Omit<SaleLine, 'id' | 'paid' | 'returned'>[]
  sn?: string
  /** As last seen. */
  version?: number
}

function findHeld(shop: Shop, sn: string, version?: number) {
  const held = findDocument(shop, sn)
  if (held.state !== 1) refuse('单据已经提交，不能再修改')
  if (version !== undefined && held.version !== version) refuse('单据已被其他人修改，请重新打开')
  return held
}

/** Works out what is due; nothing is written down yet. */
function draft(shop: Shop, order: Order): Sale {
  checkGoods(shop, order.lines)
  const held = order.sn ? findHeld(shop, order.sn, order.version) : undefined
  // Promotions come off their own goods; coupons, points, vouchers and small change off all that is left.
  const promoted = promotionShares(shop, order)
  const left = order.lines.map(({ gift, trueAmount }, place) => (gift ? 0 : trueAmount - promoted[place]!.all))
  const rest = order.reductions.filter(({ id }) => !id)
  const shares = deal(
    sum(rest, ({ amount }) => amount) + order.wipeZero,
    left.map((amount, place) => (order.lines[place]!.back ? 0 : amount))
  )
  const lines = order.lines.map((line, place) => ({
    ...line,
    id: nextId(shop),
    paid: left[place]! - shares[place]!,
    returned: 0
  }))
  const own = held
    ? { id: held.id, sn: held.sn, version: held.version + 1, time: order.time ?? Date.now() }
    : paper(shop, order.kind === 'return' ? 'TH' : order.memberId ? 'PF' : 'LS', order.time)
  const due = sum(lines, ({ back, paid }) => (back ? -paid : paid))
  return { ...order, ...own, state: 1, lines, due, shipped: false }
}

/** A payment that still runs for the document will not be made. */
function giveUpPayment({ trades }: Shop, sn: string) {
  for (const trade of trades) if (trade.documentSn === sn && trade.status === 'wait') trade.status = 'close'
}

/** Writes it down, over the held order that it goes on with. */
function keep(shop: Shop, sale: Sale) {
  const place = shop.documents.findIndex(({ id }) => id === sale.id)
  shop.documents.splice(place < 0 ? shop.documents.length : place, 1, sale)
  giveUpPayment(shop, sale.sn)
  return sale
}

const couponsOf = (shop: Shop, { reductions }: Sale) =>
  reductions
    .flatMap(({ type, couponCodes = [] }) => (type === COUPON ? couponCodes : []))
    .map((code) => shop.coupons.find(({ couponCode }) => couponCode === code))

const paymentsBy = (shop: Shop, method: SettlementMethod, { payments }: Sale | Recharge) =>
  payments.filter(({ accountId }) => shop.accounts.find(({ id }) => id === accountId)?.settlementMethod === method)

const pointsSpent = (shop: Shop, { reductions }: Sale) => {
  const { point = 0, amount } = shop.pointWorth
  const money = sum(
    reductions.filter(({ type }) => type === BY_POINTS),
    (reduction) => reduction.amount
  )
  return Math.round((money / cents(amount)) * point)
}

/** Of the points that paid for the sale, those that go with the pieces that have come back. */
function pointsReturned(shop: Shop, sale: Sale) {
  const worth = (piecesOf: (line: SaleLine) => number) =>
    sum(sale.lines, (line) => (line.gift || line.back ? 0 : (line.trueAmount * piecesOf(line)) / line.quantity))
  const all = worth(({ quantity }) => quantity)
  return all && Math.round((pointsSpent(shop, sale) * worth(({ returned }) => returned)) / all)
}

/** The line of a sale that pieces come back to. */
export const saleLineOf = (shop: Shop, { saleSn }: Sale, { back, saleLineId }: SaleLine) =>
  back && saleSn ? (findDocument(shop, saleSn) as Sale).lines.find(({ id }) => id === saleLineId) : undefined

/** Gift money pays at most half of an order. */
export const giftLimit = ({ gift }: Member, due: Cents) => Math.min(gift, Math.floor(due / 2))

function check(shop: Shop, sale: Sale) {
  const member = findMember(shop, sale.memberId)
  if (sale.lines.some(({ back }) => !back) && isClosed(shop, sale.warehouse)) refuse('仓库已停用，请重新选择仓库')
  if (sum(sale.payments, ({ amount }) => amount) !== sale.due) refuse('收款金额与应收金额不一致')
  if (sale.kind === 'sale' && sale.due < 0) refuse('实收金额不能小于0')
  const fromBalance = sum(paymentsBy(shop, 'balance', sale), ({ amount }) => amount)
  if (fromBalance && !member) refuse('请选择会员')
  if (member && fromBalance > member.principal + member.gift) refuse('会员余额不足')
  for (const { amount, gift = 0 } of paymentsBy(shop, 'balance', sale))
    if (member && amount > 0 && gift && (gift > giftLimit(member, sale.due) || gift > amount))
      refuse('余额支付超出本单可用余额')
  // Returns may have taken more points than there were.
  const spent = pointsSpent(shop, sale)
  if (spent && spent > (member?.points ?? 0)) refuse('会员积分不足')
  if (couponsOf(shop, sale).some((coupon) => !coupon || coupon.usedBy || coupon.memberId !== sale.memberId))
    refuse('优惠券不可用')
  if (sale.saleSn) checkReturnable(shop, sale, findDocument(shop, sale.saleSn) as Sale)
  if ((shop.settings.saleNegativeStore ?? '1') !== '1') checkStock(shop, sale)
}

function checkStock(shop: Shop, { warehouse, lines }: Sale) {
  const taken = lines.filter(({ back, goodsSn }) => !back && goodsSn !== CODELESS)
  for (const line of taken) {
    const same = taken.filter((other) => skuKey(other) === skuKey(line))
    if (sum(same, ({ quantity }) => quantity) > stockOf(shop, warehouse, line).available) refuse('商品库存不足')
  }
}

/** Principal is spent first, unless the payment says otherwise. Money that comes back becomes principal. */
const giftPart = (member: Member, { amount, gift }: Payment) =>
  gift ?? (amount > 0 ? Math.max(0, amount - member.principal) : 0)

/** Levels earn at rates of their own when they buy. */
function pointsEarned(
  { pointRule, memberLevels, memberLevelConfig }: Shop,
  { clientLevelId }: Member,
  document: Sale | Recharge
) {
  const { rechargeEnable, rechargeAmount, rechargePointIncome } = pointRule
  const { consumeEnable, consumeAmount, consumePointIncome } = pointRule
  if (document.kind === 'recharge')
    return rechargeEnable === 1 ? Math.trunc(document.amount / cents(rechargeAmount)) * Number(rechargePointIncome) : 0
  const level = memberLevelConfig.clientLevelPointEnable && memberLevels.find(({ id }) => id === clientLevelId)
  const times = level ? Number(level.pointTimes ?? 1) : 1
  const steps = Math.trunc(document.due / cents(consumeAmount))
  return consumeEnable === 1 ? Math.trunc(steps * Number(consumePointIncome) * times) : 0
}

/** From here on it counts. */
function confirm(shop: Shop, document: Sale | Recharge) {
  const member = findMember(shop, document.memberId)
  document.state = 2
  document.version++
  const earns = { sale: POINTS.SALE, return: POINTS.RETURN, recharge: POINTS.RECHARGE }[document.kind]
  if (member) addPoints(shop, document, member.id, pointsEarned(shop, member, document), earns)
  if (document.kind === 'recharge') {
    const { memberId, amount, gift, points = 0, coupons = [] } = document
    addBalance(shop, document, memberId, amount, gift)
    addPoints(shop, document, memberId, points, POINTS.OFFER)
    return void shop.coupons.push(...coupons)
  }

  // Members' sales can wait for the warehouse to ship them.
  document.shipped = document.kind === 'return' || !member || shop.settings.woutOrWinStore !== '1'
  const sold = document.saleSn ? (findDocument(shop, document.saleSn) as Sale) : undefined
  const before = sold && pointsReturned(shop, sold)
  for (const line of document.lines) {
    const pieces = line.back ? line.quantity : -line.quantity
    moveStock(shop, document, document.warehouse, line, document.shipped ? pieces : 0, pieces)
    const soldLine = saleLineOf(shop, document, line)
    if (soldLine) soldLine.returned += line.quantity
  }
  if (sold) addPoints(shop, document, sold.memberId, pointsReturned(shop, sold) - before!, POINTS.GIVEN_BACK)
  useVouchers(shop, document)
  if (!member) return
  addPoints(shop, document, member.id, -pointsSpent(shop, document), POINTS.SPENT)
  for (const coupon of couponsOf(shop, document)) coupon!.usedBy = document.sn
  for (const payment of paymentsBy(shop, 'balance', document)) {
    payment.gift = giftPart(member, payment)
    addBalance(shop, document, member.id, payment.gift - payment.amount, -payment.gift)
  }
  giveRebates(shop, document)
}

export const hold = (shop: Shop, order: Order) => keep(shop, draft(shop, order))

export function deleteHeld(shop: Shop, sn: string) {
  const held = findHeld(shop, sn)
  giveUpPayment(shop, sn)
  shop.documents.splice(shop.documents.indexOf(held), 1)
}

/** A sale, a return or an exchange whose money is there. */
export function settle(shop: Shop, order: Order) {
  const sale = draft(shop, order)
  check(shop, sale)
  checkVouchers(shop, sale, false)
  confirm(shop, keep(shop, sale))
  return sale
}

/** What becomes of payment codes by their last digit, once the customer has been asked; any other pays at once. */
const ENDINGS: Record<string, 'success' | 'fail' | undefined> = { 2: 'success', 3: 'fail', 4: undefined }

function scanAmount(shop: Shop, document: Sale | Recharge) {
  const amount = sum(paymentsBy(shop, 'onlinePay', document), (payment) => payment.amount)
  return amount > 0 ? amount : refuse('扫码收款金额需要大于0')
}

/** How long customers look at their phones, in ms. */
const THINKING = 7000

/** The customer has decided, whether or not anybody still asks. A payment that was given up is not made. */
export function endTrade(shop: Shop, trade: Trade, ending: 'success' | 'fail' | 'close') {
  if (trade.status !== 'wait') return
  trade.status = ending
  if (ending === 'success') confirm(shop, findDocument(shop, trade.documentSn) as Sale | Recharge)
}

/** Until the customer has paid, the document stays as it was held; another attempt goes on with it. */
function askCustomer(shop: Shop, document: Sale | Recharge, amount: Cents, code: string): Trade {
  const digit = code.slice(-1)
  const sn = `JY${document.time}${nextId(shop)}`
  const trade: Trade = { sn, documentSn: document.sn, amount, status: 'wait' }
  shop.trades.push(trade)
  const ending = ENDINGS[digit]
  if (!(digit in ENDINGS)) endTrade(shop, trade, 'success')
  else if (ending) setTimeout(() => endTrade(shop, trade, ending), THINKING).unref()
  return trade
}

export function settleByScan(shop: Shop, order: Order, code: string) {
  const document = draft(shop, order)
  check(shop, document)
  checkVouchers(shop, document, true)
  const amount = scanAmount(shop, document)
  keep(shop, document)
  return { document, trade: askCustomer(shop, document, amount, code) }
}

/** How the payment stands. */
export const askTrade = (shop: Shop, sn: string) => shop.trades.find((row) => row.sn === sn) ?? refuse('找不到交易信息')

/** Money for a member's balance, in cash or, with a payment code, by scan. */
export function recharge(shop: Shop, given: Given<Recharge>, code?: string) {
  if (!findMember(shop, given.memberId)) refuse('请选择会员')
  if (given.amount <= 0 || sum(given.payments, ({ amount }) => amount) !== given.amount) refuse('充值金额有误')
  const document: Recharge = { ...given, ...paper(shop, 'SK', given.time), state: 1 }
  const amount = code ? scanAmount(shop, document) : 0
  shop.documents.push(document)
  if (code) return { document, trade: askCustomer(shop, document, amount, code) }
  confirm(shop, document)
  return { document }
}

/** The goods of a sale leave the warehouse. */
export function ship(shop: Shop, sn: string) {
  const sale = findDocument(shop, sn)
  if (sale.kind !== 'sale' || sale.state !== 2 || sale.shipped) return refuse('单据不能出库')
  for (const line of sale.lines) moveStock(shop, { sn, time: Date.now() }, sale.warehouse, line, -line.quantity, 0)
  sale.shipped = true
}
