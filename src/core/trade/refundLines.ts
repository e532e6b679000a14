import { isSameId } from '@/core/base/ids'
import { type Amount, Decimal, isGiven, money, moneyText, sum } from '@/core/base/money'
import { methodTraits, type SettlementMethod } from './paymentKinds'
import type { RefundAccountLine } from './returnPayments'
import type { Id } from './types'

/* The one or two accounts over which a return is settled. Each function gives the next list. */

/** accountId and amount are "" while there is none. */
export interface RefundLine {
  accountId: Id
  amount: Amount
  type?: SettlementMethod
  name?: string
}

interface Account {
  id: Id
  name: string
  settlementMethod: SettlementMethod
}

/** What has to be settled. */
export interface RefundDue {
  /** Never below 0. */
  totalAmount: Amount
  /** Money goes back to the customer. */
  isRefund: boolean
  /** The most that can go back by phone. */
  maxOnlinePayAmount: Amount
}
const EMPTY: RefundLine = { accountId: '', amount: '' }
const hasAccount = ({ accountId }: RefundLine) => isGiven(accountId)
const isOnline = ({ type }: RefundLine) => methodTraits(type).isByPhone
const isZero = ({ amount }: RefundLine) => money(amount).isZero()

const at = (lines: RefundLine[], index: number, change: Partial<RefundLine>) =>
  lines.map((line, place) => (place === index ? { ...line, ...change } : line))
const overAccount = (line: RefundLine, { id, name, settlementMethod }: Account): RefundLine => ({
  ...line,
  accountId: id,
  name,
  type: settlementMethod
})

/** What the sale has collected by phone and not sent back yet, at most all that is due. */
export function maxOnlineRefund(
  { barpayAmount, barpayRefundAmount }: { barpayAmount?: Amount; barpayRefundAmount?: Amount },
  { totalAmount, isRefund }: Omit<RefundDue, 'maxOnlinePayAmount'>
): number {
  if (!isRefund || money(barpayAmount).isZero()) return 0
  const left = Decimal.max(0, money(barpayAmount).minus(money(barpayRefundAmount)))
  return Decimal.min(left, money(totalAmount)).toNumber()
}

/** The other line takes the rest; without another account, this one takes all. */
function balanceLines(lines: RefundLine[], index: number, { totalAmount }: RefundDue): RefundLine[] {
  const line = lines[index]
  const other = lines[1 - index]
  if (!line || !other) return lines
  if (hasAccount(other)) {
    const rest = Decimal.max(0, money(totalAmount).minus(money(line.amount)))
    return at(lines, 1 - index, { amount: moneyText(rest) })
  }
  return hasAccount(line) && !isOnline(line) ? at(lines, index, { amount: moneyText(totalAmount) }) : lines
}

/** The accounts that the sale was paid with, as far as they can take money back; else the one that is used most. */
export function openRefundLines(
  accounts: Account[],
  paid: { accountId: Id; amount: Amount }[],
  defaultAccountId: Id,
  due: RefundDue
): RefundLine[] {
  const known = (id: Id) => accounts.find((account) => isSameId(account.id, id))
  const mayTakeBack = ({ settlementMethod }: Account) =>
    !methodTraits(settlementMethod).isByPhone || !money(due.maxOnlinePayAmount).isZero()
  let lines = paid
    .flatMap(({ accountId, amount }) => {
      const account = known(accountId)
      return account && mayTakeBack(account) ? overAccount({ accountId, amount }, account) : []
    })
    .slice(0, 2)
  if (!lines.length) {
    const account = known(defaultAccountId)
    lines = [account ? overAccount(EMPTY, account) : EMPTY]
  }
  const [first, second] = lines
  const { mayStandTwice, isBalance } = methodTraits(second?.type)
  if (second && first!.type === second.type && (isBalance || !mayStandTwice)) lines = [first!, EMPTY]

  const online = lines.findIndex(isOnline)
  const anchor = Math.max(0, online)
  if (online >= 0) lines = at(lines, anchor, { amount: due.maxOnlinePayAmount })
  else if (hasAccount(lines[0]!)) lines = at(lines, 0, { amount: moneyText(due.totalAmount) })
  if (hasAccount(lines[anchor]!) && isZero(lines[anchor]!) && !due.isRefund)
    lines = at(lines, anchor, { amount: moneyText(due.totalAmount) })
  return balanceLines(lines, anchor, due)
}

/** What can't go back by phone. */
const capText = ({ name }: RefundLine, { maxOnlinePayAmount }: RefundDue) =>
  `${name || '在线支付'}退款金额不得大于${moneyText(maxOnlinePayAmount)}`

export function typeRefundAmount(lines: RefundLine[], index: number, typed: string, due: RefundDue) {
  const messages: string[] = []
  let amount: Amount = typed
  if (money(typed).gt(money(due.totalAmount))) {
    amount = due.totalAmount
    messages.push('结算金额不能大于总金额')
  }
  const line = lines[index]!
  if (isOnline(line) && due.isRefund && money(typed).gt(money(due.maxOnlinePayAmount))) {
    amount = due.maxOnlinePayAmount
    messages.push(capText(line, due))
  }
  return { lines: balanceLines(at(lines, index, { amount }), index, due), messages }
}

export function chooseRefundAccount(lines: RefundLine[], index: number, account: Account, due: RefundDue) {
  const next = at(lines, index, overAccount(lines[index]!, account))
  return next.length === 1 && isZero(next[0]!) ? at(next, 0, { amount: moneyText(due.totalAmount) }) : next
}

export const addRefundLine = (lines: RefundLine[], due: RefundDue) => balanceLines([...lines, EMPTY], 0, due)

export function removeRefundLine(lines: RefundLine[], index: number, due: RefundDue) {
  const left = lines.filter((_, place) => place !== index)
  return left[0] && !isOnline(left[0]) ? at(left, 0, { amount: moneyText(due.totalAmount) }) : left
}

/** Another shop's accounts are offered now: those that it hasn't got leave. */
export function keepRefundAccounts(lines: RefundLine[], accounts: Account[], defaultAccountId: Id, due: RefundDue) {
  const known = (id: Id) => (isGiven(id) ? accounts.find((account) => isSameId(account.id, id)) : undefined)
  let next = lines.map((line) => {
    const account = known(line.accountId)
    return account ? overAccount(line, account) : EMPTY
  })
  const fallback = known(defaultAccountId)
  if (!hasAccount(next[0]!) && fallback) next = at(next, 0, overAccount(next[0]!, fallback))
  const first = next.findIndex(hasAccount)
  if (first < 0 || money(due.totalAmount).lte(0)) return next
  const isCapped = due.isRefund && isOnline(next[first]!)
  const amount = isCapped ? Decimal.min(money(due.totalAmount), money(due.maxOnlinePayAmount)) : money(due.totalAmount)
  return balanceLines(at(next, first, { amount: moneyText(amount) }), first, due)
}

/** Lines that move money; all of them where there is none to move. */
const countedLines = (lines: RefundLine[], { totalAmount }: RefundDue) =>
  money(totalAmount).gt(0) ? lines.filter((line) => !isZero(line)) : lines

/** Why it can't be settled like this, if it can't. */
export function refundFault(lines: RefundLine[], due: RefundDue): string | undefined {
  const counted = countedLines(lines, due)
  if (!sum(counted.map(({ amount }) => amount)).eq(money(due.totalAmount)))
    return `${due.isRefund ? '退款' : '收款'}金额和订单金额不一致，请检查`
  if (!counted.length || counted.some((line) => !isZero(line) && !hasAccount(line))) return '请选择结算账户'
  const [first, second] = counted
  const { mayStandTwice, name } = methodTraits(second?.type)
  if (second && first!.type === second.type && !mayStandTwice) return `不能重复选择“${name}”收款方式`
  const above = counted.find((line) => isOnline(line) && money(line.amount).gt(money(due.maxOnlinePayAmount)))
  if (due.isRefund && above) return capText(above, due)
  if (!settledLines(lines).length) return '请选择结算方式'
}

/** What is handed over: 0 is an amount. */
export const settledLines = (lines: RefundLine[]) =>
  lines.filter((line): line is RefundAccountLine => hasAccount(line) && isGiven(line.amount))

/** What goes over the member's balance, if anything does: two accounts may stand for it. */
export function balanceLine(lines: RefundLine[]): RefundLine | undefined {
  const own = lines.filter(({ type }) => methodTraits(type).isBalance)
  return own[1] ? { ...own[0]!, amount: moneyText(sum(own.map(({ amount }) => amount))) } : own[0]
}
export const phoneRefundLine = (lines: RefundLine[]) => lines.find((line) => isOnline(line) && !isZero(line))
