import { inject, onBeforeUnmount, provide, watch } from 'vue'
import { useKeydownHandler } from '@/devices/scanner/receivers'

/** What a form with amounts does with key presses and scanned codes. The sale form's table is provided as salesFormsKeyDownEvent. */
export interface SaleFormKeys {
  Enter?: () => void
  Escape?: () => void
  Barcode?: (code: string) => void
  End?: () => void
  vanKeyBoard?: (key: string) => void
}

const TABLE = 'salesFormsKeyDownEvent'
const tableAround = () => inject<SaleFormKeys | undefined>(TABLE, undefined)

/** For a form that may stand in the sale form or alone: popups over it find one table either way. */
export function useKeyTable() {
  const table = tableAround() ?? {}
  provide(TABLE, table)
  return table
}

/** A popup over the sale form has these keys for itself while it is open. Elsewhere there is nothing to take. */
export function useSaleFormKeys(isOpen: () => boolean, own: SaleFormKeys, table = tableAround()) {
  if (!table) return
  const names = Object.keys(own) as (keyof SaleFormKeys)[]
  let replaced: SaleFormKeys = {}

  function take() {
    replaced = { ...table }
    Object.assign(table!, own)
  }
  /** What somebody else has taken since stays theirs. */
  function giveBack() {
    for (const name of names) if (table![name] === own[name]) Object.assign(table!, { [name]: replaced[name] })
  }
  watch(isOpen, (open) => (open ? take() : giveBack()), { immediate: true })
  onBeforeUnmount(giveBack)
}

/** On a real keyboard: the table's keys by name, and what is typed goes to its vanKeyBoard. */
export function useTableKeys(table: SaleFormKeys, isOnTop: () => boolean) {
  useKeydownHandler((event) => {
    const { key } = event
    if (key === 'Escape' || key === 'End') return table[key]?.()
    if (key !== 'Enter' && !/^([\d.]|Backspace)$/.test(key)) return
    // Not the button that was tapped last.
    event.preventDefault()
    if (key === 'Enter') table.Enter?.()
    else table.vanKeyBoard?.(key)
  }, isOnTop)
}
