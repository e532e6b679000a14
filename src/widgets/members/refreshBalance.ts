import { emit } from '@/core/base/events'
import { readStored, writeStored } from '@/core/base/kept/storage'

/** Lists of members that show old balances since a recharge: the picker, and the member list page. */
export type BalanceList = 'sale' | 'clientList'

const KEY = 'refreshBalance'
const waiting = () => {
  const stored = readStored<BalanceList[]>(KEY)
  return Array.isArray(stored) ? stored : []
}

let changes = 0
/** How often balances have changed, or may have: whoever has asked before knows old ones. */
export const balanceChanges = () => changes

export function noteBalancesChanged() {
  changes++
  try {
    writeStored(KEY, ['sale', 'clientList'] satisfies BalanceList[])
  } catch {
    // A full storage: the lists show it when they are asked for anew.
  }
}

/** The same, and whoever shows a balance just now asks for it again. */
export function tellBalancesChanged() {
  noteBalancesChanged()
  emit('balancesChanged')
}

/** True, once, when the list has to load anew. */
export function takeBalancesChanged(list: BalanceList) {
  const lists = waiting()
  if (!lists.includes(list)) return false
  const others = lists.filter((one) => one !== list)
  writeStored(KEY, others.length ? others : undefined)
  return true
}
