import type { ClientRecordRow } from '@/api/members'
import { money } from '@/core/base/money'

/** A change of the balance as the member sees it, and what was paid with. */
export interface ShownBalanceRecord extends ClientRecordRow {
  detail: string
  orderPayway: string
}

const RECHARGE = 6
const SOLD_AND_RETURNED = [31, 32]
const NAMES: Record<string, string> = { 销售收入: '消费', 销售退货: '退货' }

function paidWith({ businessItem, accountName: account, realAmount, balanceDueAmount }: ClientRecordRow) {
  const accountName = account ?? ''
  if (businessItem === RECHARGE) return { detail: `${accountName}${realAmount ?? ''}`, orderPayway: accountName }
  if (!SOLD_AND_RETURNED.includes(businessItem)) return { detail: '', orderPayway: '' }
  const received = money(realAmount)
  const change = money(balanceDueAmount).abs()
  if (received.isZero()) return { detail: `余额${change}`, orderPayway: '余额' }
  return change.isZero()
    ? { detail: `${accountName}${received.abs()}`, orderPayway: accountName }
    : { detail: `${accountName}${received}+余额${change}`, orderPayway: `${accountName}+余额` }
}

/** The ledger is the shop's: what it owes the member is negative there. */
export function shownBalanceRecord(row: ClientRecordRow): ShownBalanceRecord {
  const own = (amount: ClientRecordRow['realAmount']) => money(amount).neg().plus(0).toNumber()
  return {
    ...row,
    balanceDueAmount: own(row.balanceDueAmount),
    oppositeSideBalance: own(row.oppositeSideBalance),
    accountItemName: NAMES[row.accountItemName ?? ''] ?? row.accountItemName,
    ...paidWith(row)
  }
}
