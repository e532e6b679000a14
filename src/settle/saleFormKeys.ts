import { inject, onBeforeUnmount, watch } from 'vue'

/** What the sale form does with key presses and scanned codes; it provides the table as salesFormsKeyDownEvent. */
export interface SaleFormKeys {
  Enter?: () => void
  Escape?: () => void
  Barcode?: (code: string) => void
  End?: () => void
  vanKeyBoard?: (key: string) => void
}

/** A popup over the sale form has these keys for itself while it is open. Elsewhere there is nothing to take. */
export function useSaleFormKeys(isOpen: () => boolean, own: SaleFormKeys) {
  const table = inject<SaleFormKeys | undefined>('salesFormsKeyDownEvent', undefined)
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
