import { PAY_TYPE } from '@/core/base/constants'
import { type Amount, money, moneyText, sum } from '@/core/base/money'
import type { ReturnBalanceUse } from './balance'
import { collectedBy, inOrder, methodTraits, type SentPay, type SettlementMethod } from './paymentKinds'
import type { Id } from './types'

/** What goods that come back and goods that are taken instead come to together. */
export interface ReturnSummary {
  /** Pieces, whichever way they go. */
  quantity: number
  /** Above 0 the customer gets it back, below 0 they pay it. */
  trueAmount: string
  /** Money goes back. An even exchange counts as one where the customer pays. */
  refundStatus: boolean
}

/** An account of a return's settlement, with the amount that goes over it, whichever way. */
export interface RefundAccountLine {
  accountId: Id
  amount: Amount
  type: SettlementMethod
  name: string
}

/** As the settlement popup hands it over. */
export interface RefundSettlement {
  refundAccountList: RefundAccountLine[]
  /** Of money that goes back by phone. */
  reasonType: number
  remark: string
  /** Where the company restricts the use of balances. */
  balanceUse?: ReturnBalanceUse
}

/** The payment lines of a return as the backend wants them, and what the document's header says of them. */
export function returnPayments(lines: RefundAccountLine[], { trueAmount, refundStatus }: ReturnSummary) {
  const payments = lines.map(({ accountId, amount, type }) => ({
    isBalance: methodTraits(type).isBalance,
    isEmpty: lines.length > 1 && money(amount).isZero(),
    pay: {
      amount: (refundStatus ? money(amount) : money(amount).neg()).plus(0).toNumber(),
      type: collectedBy(type),
      accountId
    } satisfies SentPay
  }))
  const moved = payments.filter(({ isEmpty }) => !isEmpty)
  const fromBalance = sum(moved.map(({ isBalance, pay }) => (isBalance ? pay.amount : 0)))
  // The balance is booked by itself: as a payment it stands only where there is no other.
  const saleCombinedPays = inOrder(moved.filter(({ isBalance }) => !isBalance).map(({ pay }) => pay))
  const [first] = payments
  if (!saleCombinedPays.length && first) saleCombinedPays.push({ ...first.pay, ...(first.isBalance && { amount: 0 }) })
  return {
    saleCombinedPays,
    alreadyPaid: moneyText(money(trueAmount).minus(fromBalance)),
    accountId: saleCombinedPays[0]?.accountId ?? '',
    /** The backend wants to know the reason, even where nothing goes over the phone. */
    isByPhone: saleCombinedPays[0]?.type === PAY_TYPE.BARPAY
  }
}
