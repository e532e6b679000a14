import { isSameId } from '@/core/base/ids'
import type { PayingAccount } from './payments'
import type { Id } from './types'

/* Payment lines that the system fills: the cashier can't pick, drop or edit them. No list is changed, each is a new one. */

export const isSystem = (line?: PayingAccount) => line?.isSystemManaged === true
export const getUserAccounts = (list: PayingAccount[]) => list.filter((line) => !isSystem(line))

/** With a line for this account, in the place of the one that the cashier had chosen. */
export function register(
  list: PayingAccount[],
  { id, name, settlementMethod }: PayingAccount,
  systemSource: string,
  amount: number
): PayingAccount[] {
  const own = { id, name, settlementMethod, isSystemManaged: true, systemSource, lockedAmount: amount }
  const isChosen = list.some((line) => isSameId(line.id, id))
  return isChosen ? list.map((line) => (isSameId(line.id, id) ? own : line)) : [...list, own]
}

export const unregisterBySource = (list: PayingAccount[], source: string) =>
  list.filter((line) => !isSystem(line) || line.systemSource !== source)

export const updateAmount = (list: PayingAccount[], id: Id, amount: number) =>
  list.map((line) => (isSystem(line) && isSameId(line.id, id) ? { ...line, lockedAmount: amount } : line))
