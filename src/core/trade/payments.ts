import { type Amount, Decimal, isGiven, money, moneyText, sum, withZero } from '@/core/base/money'
import { type BalanceTerms, splitBalance, usableBalance } from './balance'
import { methodTraits, type SettlementMethod } from './paymentKinds'
import type { Id } from './types'

/** A settlement account that pays for an order: chosen by the cashier, or held by vouchers (system-managed). */
export interface PayingAccount {
  id: Id
  name: string
  settlementMethod: SettlementMethod
  /** What it paid when the order was held. */
  amount?: Amount
  isSystemManaged?: boolean
  /** What fills it. */
  systemSource?: string
  lockedAmount?: Amount
}

/** What one account pays. A system-managed line is locked: the cashier can't change it. */
export interface PayAmountLine {
  payType: SettlementMethod
  name: string
  accountId: Id
  /** A number, or nothing while it is typed. */
  amount: string
  isSystemManaged?: boolean
  /** Principal and gift money of a balance line. */
  deductCapitalBalance?: number
  deductGiftBalance?: number
}

/** What the lines have to cover, and how far the balance may, where the company restricts it. */
export interface ToPay {
  totalAmount: Amount
  balance?: BalanceTerms
}

export const paidAmount = (lines: PayAmountLine[]) => sum(lines.map(({ amount }) => amount))
const isFree = (line: PayAmountLine) => !line.isSystemManaged

/** The line that the customer pays with a code; it may be 0. What vouchers hold is paid, on whatever account it stands. */
export const phoneLine = (lines: PayAmountLine[]) =>
  lines.find((line) => isFree(line) && methodTraits(line.payType).isByPhone)

/** What the locked lines leave to the others. */
const openAmount = (lines: PayAmountLine[], { totalAmount }: ToPay) =>
  Decimal.max(0, money(totalAmount).minus(paidAmount(lines.filter((line) => !isFree(line)))))

/** Of what is handed over: vouchers that are worth more than the sale bring none. */
export const changeAmount = (lines: PayAmountLine[], totalAmount: Amount) =>
  moneyText(Decimal.max(0, paidAmount(lines.filter(isFree)).minus(openAmount(lines, { totalAmount }))))

const termsOf = ({ payType }: PayAmountLine, { balance }: ToPay) =>
  methodTraits(payType).isBalance ? balance : undefined

/** So much of an amount as the line may take. */
const share = (line: PayAmountLine, amount: Decimal, toPay: ToPay) => {
  const terms = termsOf(line, toPay)
  return Decimal.max(0, terms ? Decimal.min(amount, usableBalance(terms)) : amount)
}

const withAmount = (line: PayAmountLine, amount: string, toPay: ToPay): PayAmountLine => {
  const terms = termsOf(line, toPay)
  return { ...line, amount, ...(terms && splitBalance(amount, terms)) }
}

/** The cashier can neither type into a locked line nor pay from a balance that this order may not touch. */
export function isClosed(line: PayAmountLine, toPay: ToPay) {
  const terms = termsOf(line, toPay)
  return !isFree(line) || (terms !== undefined && terms.status !== 1)
}

const linesOf = (accounts: PayingAccount[]) =>
  accounts.map(({ id, name, settlementMethod, isSystemManaged, lockedAmount }): PayAmountLine => {
    const line = { payType: settlementMethod, name, accountId: id }
    return isSystemManaged ? { ...line, amount: moneyText(lockedAmount), isSystemManaged } : { ...line, amount: '0.00' }
  })

/** Each line takes its given amount, else what those before it left, as far as it may. Only cash exceeds what is open. */
function deal(lines: PayAmountLine[], toPay: ToPay, given?: Map<string, Amount>) {
  const open = openAmount(lines, toPay)
  let rest = open
  return lines.map((line) => {
    if (!isFree(line)) return line
    const wanted = money(given?.get(String(line.accountId)) ?? rest)
    const amount = share(line, methodTraits(line.payType).givesChange ? wanted : Decimal.min(wanted, open), toPay)
    rest = rest.minus(amount)
    return withAmount(line, moneyText(amount), toPay)
  })
}

const broughtBy = (accounts: PayingAccount[]) =>
  accounts.filter(({ isSystemManaged, amount }) => !isSystemManaged && isGiven(amount))

/**
 * The lines after the amount due or the available balance has changed. What an order taken back has brought counts again
 * as soon as it is just what is due.
 */
export function dealAmount(accounts: PayingAccount[], toPay: ToPay) {
  const lines = linesOf(accounts)
  const brought = broughtBy(accounts)
  const isJustDue = brought.length > 0 && sum(brought.map(({ amount }) => amount)).eq(openAmount(lines, toPay))
  return deal(lines, toPay, isJustDue ? new Map(brought.map(({ id, amount }) => [String(id), amount])) : undefined)
}

/**
 * The same when the cashier has typed what one of them pays: that stays, as far as the line may, and the other takes what
 * it leaves.
 */
export function dealAround({ accountId, amount }: PayAmountLine, accounts: PayingAccount[], toPay: ToPay) {
  const lines = linesOf(accounts)
  const index = lines.findIndex((line) => String(line.accountId) === String(accountId))
  const line = lines[index]!
  const most = methodTraits(line.payType).givesChange
    ? money(amount)
    : Decimal.min(money(amount), openAmount(lines, toPay))
  const kept = share(line, most, toPay)
  // The amount may still be typed: what is there stays as it is.
  const text = kept.eq(money(amount)) ? amount : moneyText(kept)
  return balanceOut(setAmount(lines, index, text, toPay), index, toPay)
}

/**
 * The lines after accounts were chosen or dropped. Amounts that an order taken back has brought stay, whatever is due;
 * what was typed since then stays as long as it covers what is due.
 */
export function rebuildLines(accounts: PayingAccount[], toPay: ToPay, before: PayAmountLine[]) {
  const lines = linesOf(accounts)
  const open = openAmount(lines, toPay)
  const brought = broughtBy(accounts)
  const typedCover = paidAmount(before.filter(isFree)).eq(open) && !sum(brought.map(({ amount }) => amount)).eq(open)
  const given = new Map([
    ...brought.map(({ id, amount }) => [String(id), amount] as const),
    ...(typedCover ? before.map(({ accountId, amount }) => [String(accountId), amount] as const) : [])
  ])
  const kept = deal(lines, toPay, given)
  return typedCover && paidAmount(kept).lt(money(toPay.totalAmount)) ? deal(lines, toPay) : kept
}

/** What a key makes of a field: it replaces a selected text, and a deletion empties it. ".5" is half a yuan. */
export const typeOver = (before: string, typed: string, isSelected: boolean) => {
  const deletes = typed.length < before.length
  const text = isSelected ? (deletes ? '' : typed.slice(-1)) : typed
  return withZero(text)
}

const setAmount = (lines: PayAmountLine[], index: number, amount: string, toPay: ToPay) =>
  lines.map((line, at) => (at === index ? withAmount(line, amount, toPay) : line))

/** The other line takes what this one leaves open, as far as it may. Alone, any line but cash covers all that is open. */
function balanceOut(lines: PayAmountLine[], index: number, toPay: ToPay) {
  const line = lines[index]!
  const open = openAmount(lines, toPay)
  const other = lines.findIndex((candidate, at) => at !== index && isFree(candidate))
  if (other >= 0) {
    const rest = share(lines[other]!, open.minus(money(line.amount)), toPay)
    return setAmount(lines, other, rest.toString(), toPay)
  }
  return methodTraits(line.payType).givesChange
    ? lines
    : setAmount(lines, index, moneyText(share(line, open, toPay)), toPay)
}

/** The keyboard's new text for a line; `exceedTips` tells the cashier that it can't take more than is open. */
export function typeAmount(
  lines: PayAmountLine[],
  { index, text, isSelected = false }: { index: number; text: string; isSelected?: boolean },
  toPay: ToPay,
  exceedTips: string
): { lines: PayAmountLine[]; message?: string } {
  const line = lines[index]!
  const terms = termsOf(line, toPay)
  const amount = typeOver(line.amount, text, isSelected)
  if (Number.isNaN(Number(amount))) return { lines }
  if (terms && money(amount).gt(usableBalance(terms))) return { lines, message: '余额支付不可超出本单可用余额' }
  if (!methodTraits(line.payType).givesChange && money(amount).gt(openAmount(lines, toPay)))
    return { lines, message: exceedTips }
  if (/\.\d{3}/.test(amount)) return { lines, message: '最多支持两位小数' }
  return { lines: balanceOut(setAmount(lines, index, amount, toPay), index, toPay) }
}

/** Moves the keyboard between lines, -1 being none: a zero makes room for typing, and what was typed becomes an amount. */
export const activateLine = (lines: PayAmountLine[], from: number, to: number) =>
  lines.map((line, index) => {
    if (index === to) return money(line.amount).isZero() ? { ...line, amount: '' } : line
    return index === from ? { ...line, amount: moneyText(line.amount) } : line
  })

/**
 * The lines after the "不使用赠金" switch: what a balance line may no longer take goes to the other one, which otherwise
 * stays as it was typed. Alone, the balance takes all that it may.
 */
export function setDeductAmount(lines: PayAmountLine[], toPay: ToPay) {
  const index = lines.findIndex((line) => termsOf(line, toPay))
  const line = lines[index]
  if (!line) return lines
  const before = money(line.amount)
  const amount = share(line, before, toPay)
  const split = setAmount(lines, index, moneyText(amount), toPay)
  const isAlone = lines.filter(isFree).length === 1
  return isAlone || amount.lt(before) ? balanceOut(split, index, toPay) : split
}
