/*
 * Under a mask nothing below it has the focus: keys would still write into a field there, or press a button. Whoever had
 * it, or asked for it meanwhile, gets it when the mask is gone. Questions can be answered all the same.
 */
interface Held {
  element: HTMLInputElement
  selectionStart: number | null
  selectionEnd: number | null
}
let held: Held | undefined

/** Who writes now, or goes on when the mask is gone. */
export const inFocus = () => held?.element ?? (document.activeElement as HTMLElement | null)

/** The next key isn't for this element, and no mask gives it the focus back. */
export function dropFocus(element: HTMLElement) {
  if (element === held?.element) held = undefined
  if (element !== document.activeElement) return
  element.blur()
  // On-screen keyboards go on writing where the cursor is.
  if (element.matches('input, textarea')) getSelection()?.removeAllRanges()
}

function takeFocus() {
  const element = document.activeElement as HTMLInputElement | null
  if (!element || element === document.body || element.closest('.question')) return
  // Buttons have none, number fields don't tell.
  const { selectionStart, selectionEnd } = element
  dropFocus(element)
  held = { element, selectionStart, selectionEnd }
}

export function holdFocus() {
  takeFocus()
  document.addEventListener('focusin', takeFocus)
}

export function releaseFocus() {
  document.removeEventListener('focusin', takeFocus)
  const before = held
  held = undefined
  if (!before || document.activeElement !== document.body) return
  const { element, selectionStart, selectionEnd } = before
  element.focus({ preventScroll: true })
  if (typeof selectionStart === 'number') element.setSelectionRange(selectionStart, selectionEnd)
}
