import { inject, onBeforeUnmount, provide, watch } from 'vue'
import { useKeydownHandler } from '@/devices/scanner/receivers'

/** What a form with amounts does with key presses and scanned codes. The sale form's table is provided as salesFormsKeyDownEvent. */
export interface SaleFormKeys {
  /** Like vanKeyBoard it may say false: the key was for something else. */
  Enter?: () => unknown
  Escape?: () => void
  Barcode?: (code: string) => void
  End?: () => void
  vanKeyBoard?: (key: string) => unknown
}

/** Whoever lies over a form has its keys: what is typed there is no amount, and Enter no payment. */
export const unlessCovered =
  (isCovered: () => boolean) =>
  <Args extends unknown[]>(work: (...args: Args) => unknown) =>
  (...args: Args) =>
    !isCovered() && void work(...args)

const TABLE = 'salesFormsKeyDownEvent'
const tableAround = () => inject<SaleFormKeys | undefined>(TABLE, undefined)

/** For a form that may stand in the sale form or alone: popups over it find one table either way. */
export function useKeyTable() {
  const table = tableAround() ?? {}
  provide(TABLE, table)
  return table
}

/** What each open popup has found in its table. */
const found = new Set<SaleFormKeys>()

/** A popup over the sale form has these keys for itself while it is open. Elsewhere there is nothing to take. */
export function useSaleFormKeys(isOpen: () => boolean, own: SaleFormKeys, table = tableAround()) {
  if (!table) return
  const names = Object.keys(own) as (keyof SaleFormKeys)[]
  let replaced: SaleFormKeys = {}

  function take() {
    replaced = { ...table }
    found.add(replaced)
    Object.assign(table!, own)
  }
  /** What somebody else has taken since stays theirs, and goes back to whoever had it before. */
  function giveBack() {
    found.delete(replaced)
    for (const name of names)
      for (const holder of [table!, ...found])
        if (holder[name] === own[name]) Object.assign(holder, { [name]: replaced[name] })
  }
  watch(isOpen, (open) => (open ? take() : giveBack()), { immediate: true })
  onBeforeUnmount(giveBack)
}

/** On a real keyboard: the table's keys by name, and what is typed goes to its vanKeyBoard, which changes `amounts`. */
export function useTableKeys(
  table: SaleFormKeys,
  isOnTop: () => boolean,
  amounts: { remember: () => () => void; end?: () => void }[]
) {
  const press = (event: KeyboardEvent) => {
    const { key } = event
    if (key === 'Enter' || key === 'Escape') for (const { end } of amounts) end?.()
    if (key === 'Escape' || key === 'End') return table[key]?.()
    if (key !== 'Enter' && !/^([\d.]|Backspace)$/.test(key)) return
    const isTaken = (key === 'Enter' ? table.Enter?.() : table.vanKeyBoard?.(key)) !== false
    // Not the button that was tapped last.
    if (isTaken) event.preventDefault()
  }
  useKeydownHandler(press, isOnTop, {
    remember() {
      const before = amounts.map(({ remember }) => remember())
      return () => before.forEach((putBack) => putBack())
    }
  })
}
