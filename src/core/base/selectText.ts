const NUMBER = '[inputmode=numeric], [inputmode=decimal]'

/** A field has the focus, and nobody has tapped or typed in it since. */
let untouched: HTMLInputElement | undefined
let isPressed = false
let pending: ReturnType<typeof setTimeout> | undefined

/** All of a field was selected. It stays meant until somebody types, though a late answer changes the text. */
interface Selected {
  field: HTMLInputElement
  text: string
}
let selected: Selected | undefined
/** Keys have come since: a person's, unless they turn out to be a code. */
let before: Selected | undefined
/** Something was scanned since somebody typed a number. */
let isScanned = false

function selectAll(field: HTMLInputElement) {
  field.select()
  selected = { field, text: field.value }
}

/** Goods were scanned or read: whoever taps a number then means a new one, though they have typed there before. */
export function forgetTyped() {
  isScanned = true
  selected ??= before
}

/**
 * For `@focus` of a field: what is typed next replaces what it held. So does the first tap into one that has the focus.
 * Fields for numbers do it by themselves.
 */
export function selectText({ target }: Event) {
  untouched = target as HTMLInputElement
  if (!isPressed) selectAll(untouched)
}

/** Whoever has drawn over a part of the text means that part. */
function selectNow() {
  clearTimeout(pending)
  pending = undefined
  const field = untouched
  untouched = undefined
  if (field && field === document.activeElement && field.selectionStart === field.selectionEnd) selectAll(field)
}

/** A press sets the caret when it ends, in some web views over any selection that was made meanwhile. */
export function listenToPresses() {
  const press = ({ target }: Event) => {
    isPressed = true
    selected = before = undefined
    const field = target as HTMLInputElement
    if (field !== document.activeElement || !field.matches(NUMBER)) return
    if (isScanned) untouched = field
    isScanned = false
  }
  const release = () => {
    isPressed = false
    if (untouched) pending = setTimeout(selectNow)
  }
  const type = () => {
    // Quicker than the timer.
    if (pending) selectNow()
    untouched = undefined
    if (!selected) return
    const { field, text } = selected
    if (field === document.activeElement && field.value !== text) field.select()
    before = selected
    selected = undefined
  }
  window.addEventListener('focusin', (event) => {
    selected = before = undefined
    if (!(event.target as Element).matches(NUMBER)) return
    isScanned = false
    selectText(event)
  })
  // A code in a field is taken back before anybody hears of it.
  window.addEventListener('input', () => {
    before = undefined
    isScanned = false
  })
  window.addEventListener('mousedown', press, true)
  for (const name of ['mouseup', 'dragend']) window.addEventListener(name, release, true)
  for (const name of ['keydown', 'beforeinput']) window.addEventListener(name, type, true)
}
