import type { SettlementMethod } from '@/api/company'

/** How an account is paid into, in the two characters that a small tag has room for. */
export const METHOD_NAMES: Record<SettlementMethod, string> = {
  cash: '现金',
  keepAccount: '记账',
  onlinePay: '扫码',
  balance: '余额'
}
