/*
 * What becomes of a code that a scanner types into a field:
 *
 *   leaves    the field holds what it held, and whoever is in charge gets the code. So it is unless somebody says otherwise.
 *   stays     as typed. Remarks, passwords, codes by SMS, and the names of accounts, which hands type like a gun.
 *   fills     it takes the place of what stood there. Bar codes and card numbers.
 *   searches  leaves, or fills where nobody takes codes.
 *
 * The field, or an element around it, says so: <van-field v-model="barCode" data-scan="fills" />.
 */
type Fate = 'leaves' | 'stays' | 'fills' | 'searches'

export type TextField = HTMLInputElement | HTMLTextAreaElement

const NO_TEXT = ['radio', 'checkbox', 'button', 'submit', 'file', 'range']

/** What is typed now becomes the text of this field. Radio buttons and drop-downs hold none. */
export function focusedField() {
  const element = document.activeElement
  if (!element?.matches('input, textarea')) return undefined
  const field = element as TextField
  return field.readOnly || NO_TEXT.includes(field.type) ? undefined : field
}

export function fateIn(field?: TextField): Fate {
  if (!field) return 'leaves'
  if (field.matches('[type=password], [autocomplete=one-time-code]')) return 'stays'
  const said = field.closest<HTMLElement>('[data-scan]')?.dataset.scan
  if (said) return said as Fate
  if (field.type === 'search') return 'searches'
  return field.type === 'textarea' ? 'stays' : 'leaves'
}
