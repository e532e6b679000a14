import { inject, onBeforeUnmount, onScopeDispose, provide, watch } from 'vue'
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

/** Keys of a scanner gun come closer together than a person's, in ms. */
const BURST = 30

/** On a real keyboard: the table's keys by name, and what is typed goes to its vanKeyBoard. */
export function useTableKeys(table: SaleFormKeys, isOnTop: () => boolean) {
  let burst: string[] = []
  let lastTime = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  /** A key of a burst belongs to a code, which arrives by itself as soon as it is complete. */
  function typeAlone(key: string, time: number) {
    burst = time - lastTime < BURST ? [...burst, key] : [key]
    lastTime = time
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (burst.length === 1 && /^[\d.]$/.test(key)) table.vanKeyBoard?.(key)
      burst = []
    }, BURST)
  }

  useKeydownHandler((event) => {
    const { key } = event
    if (key === 'Enter') {
      // Not the button that was tapped last.
      event.preventDefault()
      table.Enter?.()
    } else if (key === 'Backspace') table.vanKeyBoard?.(key)
    else if (key === 'Escape' || key === 'End') table[key]?.()
    else typeAlone(key, event.timeStamp)
  }, isOnTop)
}
