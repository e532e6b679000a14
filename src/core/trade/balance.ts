import { type Amount, Decimal, cents, isGiven, money, moneyText } from '@/core/base/money'

/** How far a member's balance may pay an order, as the backend answers. */
export interface AvailableBalanceInfo {
  /** Anything but 1: not at all. */
  status?: number
  unusableDescription?: string
  /** To show, and what a payment may take: with gift money and without. */
  balance?: Amount
  notGiftBalance?: Amount
  trueBalance?: Amount
  trueNotGiftBalance?: Amount
  /** What the payment is split over, and which of them goes first: 1 principal, 2 gift money. */
  capitalBalance?: Amount
  giftBalance?: Amount
  priorityBalanceType?: number
  banlanceClient?: { giftBalance?: Amount }
}

/** The same with this user's "不使用赠金" switch. */
export interface BalanceTerms extends AvailableBalanceInfo {
  noUseGiftBalance?: boolean
}

const atMost = (figure: Amount, limit: Amount) =>
  isGiven(figure) && isGiven(limit) ? Decimal.min(money(figure), money(limit)).toNumber() : figure

/** What vouchers already pay can't be paid from the balance. */
export function capBalanceByDouYinReceived(
  info: AvailableBalanceInfo,
  finalTotalAmount: Amount,
  douYinReceivedAmount: Amount
): AvailableBalanceInfo {
  if (!money(douYinReceivedAmount).gt(0)) return info
  const open = Decimal.max(0, money(finalTotalAmount).minus(money(douYinReceivedAmount)))
  const balance = atMost(info.balance, open)
  const notGiftBalance = atMost(info.notGiftBalance, open)
  return {
    ...info,
    balance,
    notGiftBalance,
    trueBalance: atMost(atMost(info.trueBalance, open), balance),
    trueNotGiftBalance: atMost(atMost(info.trueNotGiftBalance, open), notGiftBalance)
  }
}

/** What this order may take, as screens show it; "-" while nobody knows. */
export function shownBalance({ balance, notGiftBalance }: AvailableBalanceInfo, noUseGiftBalance?: boolean) {
  const usable = noUseGiftBalance ? notGiftBalance : balance
  return isGiven(usable) ? moneyText(usable) : '-'
}

/** The most that a payment may take from the balance. */
export const usableBalance = (terms: BalanceTerms) =>
  terms.status === 1
    ? Decimal.max(0, cents(terms.noUseGiftBalance ? terms.trueNotGiftBalance : terms.trueBalance))
    : money(0)

/** A payment's principal and gift money. */
export function splitBalance(amount: Amount, terms: BalanceTerms) {
  const paid = money(amount)
  const { priorityBalanceType: first, capitalBalance, giftBalance } = terms
  let principal = paid
  if (!terms.noUseGiftBalance && first === 1) principal = Decimal.min(paid, money(capitalBalance))
  if (!terms.noUseGiftBalance && first === 2) principal = Decimal.max(0, paid.minus(money(giftBalance)))
  return { deductCapitalBalance: principal.toNumber(), deductGiftBalance: paid.minus(principal).toNumber() }
}

/** What the balance may pay of a return, and how such a payment is divided. */
export interface ReturnBalanceUse {
  calcBalance: string
  deductCapitalBalance: string
  deductGiftBalance: string
  /** "不使用赠金". */
  enable: boolean
}
export function returnBalanceUse(amount: Amount, terms: BalanceTerms): ReturnBalanceUse {
  const { status, noUseGiftBalance: enable = false, trueNotGiftBalance, trueBalance } = terms
  const calcBalance = moneyText(enable ? trueNotGiftBalance : trueBalance)
  const isOpen = status === 1 && !money(calcBalance).isZero()
  const { deductCapitalBalance, deductGiftBalance } = splitBalance(isOpen ? money(amount).abs() : 0, terms)
  return {
    calcBalance,
    deductCapitalBalance: moneyText(deductCapitalBalance),
    deductGiftBalance: moneyText(deductGiftBalance),
    enable
  }
}
