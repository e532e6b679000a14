import { debounce } from 'es-toolkit'

const NUMBER = '[inputmode=numeric], [inputmode=decimal]'

/** A field has the focus, and nobody has tapped or typed in it since. */
let untouched: HTMLInputElement | undefined
let isPressed = false
let pending: ReturnType<typeof setTimeout> | undefined

/** All of a field was selected. It stays meant until somebody types, though a late answer changes the text. */
let selected: { field: HTMLInputElement; text: string } | undefined

function selectAll(field: HTMLInputElement) {
  field.select()
  selected = { field, text: field.value }
}

/** The next digit of a number comes within this time. */
const NEXT_DIGIT = 1000
let isTyping = false
/** Something was scanned since this number was begun. */
let isScanned = false

function leave() {
  isScanned = false
  const field = document.activeElement as HTMLElement | null
  if (field?.matches(NUMBER)) field.blur()
}
const endNumber = debounce(() => {
  isTyping = false
  if (isScanned) leave()
}, NEXT_DIGIT)
function goOn() {
  isTyping = true
  endNumber()
}

/** Goods were scanned or read: the next number is another one, and a tap tells which. Until then it goes nowhere. */
export function forgetTyped() {
  isScanned = true
  if (!isTyping) leave()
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
  const press = () => {
    isPressed = true
    selected = undefined
    if (isScanned) leave()
    goOn()
  }
  const release = () => {
    isPressed = false
    if (untouched) pending = setTimeout(selectNow)
  }
  const type = () => {
    // Quicker than the timer.
    if (pending) selectNow()
    untouched = undefined
    if (selected?.field === document.activeElement && selected.field.value !== selected.text) selected.field.select()
    selected = undefined
  }
  window.addEventListener('focusin', (event) => {
    selected = undefined
    isScanned = false
    if ((event.target as Element).matches(NUMBER)) selectText(event)
  })
  // A code in a field is taken back before anybody hears of it.
  window.addEventListener('input', goOn)
  window.addEventListener('mousedown', press, true)
  for (const name of ['mouseup', 'dragend']) window.addEventListener(name, release, true)
  for (const name of ['keydown', 'beforeinput']) window.addEventListener(name, type, true)
}
