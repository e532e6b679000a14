/*
 * Under a mask nothing below it has the focus: keys would still write into a field there, or press a button. Whoever had
 * it, or asked for it meanwhile, gets it when the mask is gone. Questions can be answered all the same.
 */
const nobody = () => {}
let giveBack = nobody

function takeFocus() {
  const element = document.activeElement as HTMLInputElement | null
  if (!element || element === document.body || element.closest('.question')) return
  // Buttons have none, number fields don't tell.
  const { selectionStart, selectionEnd } = element
  giveBack = () => {
    element.focus({ preventScroll: true })
    if (typeof selectionStart === 'number') element.setSelectionRange(selectionStart, selectionEnd)
  }
  element.blur()
  // On-screen keyboards go on writing where the cursor is.
  if (element.matches('input, textarea')) getSelection()?.removeAllRanges()
}

export function holdFocus() {
  takeFocus()
  document.addEventListener('focusin', takeFocus)
}

export function releaseFocus() {
  document.removeEventListener('focusin', takeFocus)
  if (document.activeElement === document.body) giveBack()
  giveBack = nobody
}
