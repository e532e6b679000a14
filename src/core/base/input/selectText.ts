/*
 * Whoever comes to a field for a number types another number, and not more digits of the one that stands there: the
 * first tap selects all of it. The second sets the caret, and whoever draws over a part of the text means that part.
 * After Enter, too, another one begins.
 */

export const NUMBER = '[inputmode=numeric], [inputmode=decimal]'
/** So it is with searches and fields for codes, which are in or on what says so. */
const REPLACED = `${NUMBER}, [type=search], [data-scan=fills], [data-scan=searches]`
/** Who comes back to half a password types the rest; who has tried it with Enter types another one. */
const ENDED = `${REPLACED}, [type=password]`
const isOneOf = (kinds: string, field: Element) => field.matches('input') && Boolean(field.closest(kinds))

/** Has the focus, and nobody has tapped or typed in it since. */
let untouched: HTMLInputElement | undefined
interface Selected {
  field: HTMLInputElement | HTMLTextAreaElement
  text: string
  /** By Enter, after a number. */
  isEnded?: boolean
}
/** All of a field was selected. It stays meant until somebody types, though a late answer changes the text. */
let selected: Selected | undefined

export function selectAll(field: HTMLInputElement | HTMLTextAreaElement) {
  field.select()
  selected = { field, text: field.value }
}

/** A press sets the caret when it ends, in some web views over any selection that was made meanwhile. */
let isPressed = false
let afterPress: ReturnType<typeof setTimeout> | undefined
function selectNow() {
  clearTimeout(afterPress)
  afterPress = undefined
  const field = untouched
  untouched = undefined
  if (field && field === document.activeElement && field.selectionStart === field.selectionEnd) selectAll(field)
}

/** Of a number that Enter has ended, a deletion takes one digit, as on keypads: emptied, it would count as 0. */
function selectLastDigit(field: Selected['field']) {
  // 12 may be shown as 12.00 by now.
  field.setSelectionRange(field.value.search(/.(\.0+)?$/), field.value.length)
  // A keyboard on the screen may leave the caret where all of it would have been deleted.
  setTimeout(() => field === document.activeElement && field.setSelectionRange(99, 99))
}

function selectText({ target }: Event) {
  // A mask has taken the focus again, which selecting would bring back.
  if (target !== document.activeElement) return
  untouched = target as HTMLInputElement
  if (!isPressed) selectAll(untouched)
}

export function listenToPresses() {
  const press = () => {
    isPressed = true
    selected = undefined
  }
  const release = () => {
    isPressed = false
    if (untouched) afterPress = setTimeout(selectNow)
  }
  const type = (event: Event) => {
    const { key, inputType, data } = event as KeyboardEvent & InputEvent
    // Comes after its Enter, which has selected the text.
    if (inputType === 'insertLineBreak') return
    // Quicker than the timer.
    if (afterPress) selectNow()
    untouched = undefined
    if (selected?.field === document.activeElement) {
      if (selected.field.value !== selected.text) selected.field.select()
      // Keyboards on the screen delete what is selected, or put nothing in its place.
      const isDeletion = key === 'Backspace' || inputType === 'deleteContentBackward' || data === ''
      if (selected.isEnded && isDeletion) selectLastDigit(selected.field)
    }
    // They may name no key: what it does follows.
    if (key !== 'Unidentified') selected = undefined
  }
  window.addEventListener('focusin', (event) => {
    selected = undefined
    if (isOneOf(REPLACED, event.target as Element)) selectText(event)
  })
  // It may be refused, as a wrong password, or another card be scanned.
  window.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || event.isComposing || !isOneOf(ENDED, event.target as Element)) return
    selectText(event)
    if (selected) selected.isEnded = selected.field.matches(NUMBER)
  })
  window.addEventListener('mousedown', press, true)
  for (const name of ['mouseup', 'dragend']) window.addEventListener(name, release, true)
  for (const name of ['keydown', 'beforeinput']) window.addEventListener(name, type, true)
  // What was typed before an empty field was there comes into it without a key: the next one goes on.
  window.addEventListener(
    'input',
    ({ target }) => {
      if (selected?.field === target && !selected.text) selected = undefined
    },
    true
  )
}
