import { partition } from 'es-toolkit'
import { PAY_TYPE, type SETTLEMENT_METHOD } from '@/core/base/constants'
import { fromJson } from '@/core/base/text'
import type { Id } from './types'

/** How a settlement account is paid into; `payType` of the lines of a payment. */
export type SettlementMethod = (typeof SETTLEMENT_METHOD)[keyof typeof SETTLEMENT_METHOD]

/** All that accounts do differently by their method. */
interface MethodTraits {
  /** In the two characters that a small badge has room for, and in full. */
  name: string
  fullName: string
  color: 'success' | 'default' | 'primary' | 'warning'
  /** More than is due may be paid into it: the rest is change. */
  givesChange: boolean
  /** Two accounts of it may share one payment. */
  mayStandTwice: boolean
  mayRecharge: boolean
  /** The customer pays with a code, and is paid back the same way: the money has moved before the document is booked. */
  isByPhone: boolean
  /** The member's own money: the shop has it already, and no supplier is paid from it. */
  isBalance: boolean
  /** The method's place among those that an account can be switched to; null for one that can't be chosen. */
  switchPlace: number | null
}

/** In the order in which filters offer them. */
const METHODS: Record<SettlementMethod, MethodTraits> = {
  cash: {
    name: '现金',
    fullName: '现金',
    color: 'success',
    givesChange: true,
    mayStandTwice: false,
    mayRecharge: true,
    isByPhone: false,
    isBalance: false,
    switchPlace: 2
  },
  keepAccount: {
    name: '记账',
    fullName: '记账',
    color: 'default',
    givesChange: false,
    mayStandTwice: true,
    mayRecharge: true,
    isByPhone: false,
    isBalance: false,
    switchPlace: 1
  },
  onlinePay: {
    name: '扫码',
    fullName: '扫码支付',
    color: 'primary',
    givesChange: false,
    mayStandTwice: false,
    mayRecharge: true,
    isByPhone: true,
    isBalance: false,
    switchPlace: 3
  },
  balance: {
    name: '余额',
    fullName: '余额支付',
    color: 'warning',
    givesChange: false,
    mayStandTwice: true,
    mayRecharge: false,
    isByPhone: false,
    isBalance: true,
    switchPlace: null
  }
}

/** What the backend has come to know since is booked like any other money. */
const UNKNOWN: MethodTraits = { ...METHODS.keepAccount, name: '', fullName: '' }

export const methodTraits = (method?: string): MethodTraits => METHODS[method as SettlementMethod] ?? UNKNOWN

const ALL = Object.keys(METHODS) as SettlementMethod[]
/** To leave out where accounts are offered. */
export const NO_RECHARGE = ALL.filter((method) => !METHODS[method].mayRecharge)
export const BALANCES = ALL.filter((method) => METHODS[method].isBalance)

/** The account that documents name where a member's balance has paid. */
export const BALANCE_NAME = METHODS.balance.fullName

/** What an account can be switched to. */
export const SWITCHABLE = ALL.filter((method) => METHODS[method].switchPlace !== null).sort(
  (one, other) => METHODS[one].switchPlace! - METHODS[other].switchPlace!
)

type PayType = (typeof PAY_TYPE)[keyof typeof PAY_TYPE]
/** How the backend collects a line of a combined payment: its `type`. */
export const collectedBy = (method?: string): PayType =>
  methodTraits(method).isByPhone ? PAY_TYPE.BARPAY : PAY_TYPE.CASH

/** A line of a combined payment as it is sent. */
export interface SentPay {
  amount: number
  type: PayType
  accountId: Id
}
/** The one by phone stands first. */
export const inOrder = (pays: SentPay[]) => partition(pays, ({ type }) => type === PAY_TYPE.BARPAY).flat()

/** With what a document was paid, by the JSON text in which the backend lists it: "现金+扫码". */
export function paymentKinds(payTypes?: string) {
  const list = fromJson<({ payType: string } | null)[]>(payTypes)
  const kinds = new Set(Array.isArray(list) ? list.map((payment) => payment?.payType) : [])
  return [...kinds].map((kind) => methodTraits(kind).name).join('+')
}

/** To choose from in filters. */
export const PAYMENT_KINDS = [
  { val: '', text: '全部' },
  ...ALL.map((method) => ({ val: method as string, text: METHODS[method].fullName }))
]
