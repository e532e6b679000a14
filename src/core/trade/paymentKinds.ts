import { SETTLEMENT_METHOD } from '@/core/base/constants'
import { fromJson } from '@/core/base/text'

/** How an account is paid into, in the two characters that a small tag has room for. */
export const METHOD_NAMES: Record<(typeof SETTLEMENT_METHOD)[keyof typeof SETTLEMENT_METHOD], string> = {
  cash: '现金',
  keepAccount: '记账',
  onlinePay: '扫码',
  balance: '余额'
}

/** With what a document was paid, by the JSON text in which the backend lists it: "现金+扫码". */
export function paymentKinds(payTypes?: string) {
  const list = fromJson<({ payType: string } | null)[]>(payTypes)
  const kinds = new Set(Array.isArray(list) ? list.map((payment) => payment?.payType) : [])
  return [...kinds].map((kind) => METHOD_NAMES[kind as keyof typeof METHOD_NAMES] ?? '').join('+')
}

/** To choose from in filters. */
export const PAYMENT_KINDS = [
  { val: '', text: '全部' },
  { val: SETTLEMENT_METHOD.CASH, text: '现金' },
  { val: SETTLEMENT_METHOD.KEEP_ACCOUNT, text: '记账' },
  { val: SETTLEMENT_METHOD.ONLINE_PAY, text: '扫码支付' },
  { val: SETTLEMENT_METHOD.BALANCE, text: '余额支付' }
]
