/*
 * Whoever comes to a field for a number types another number, and not more digits of the one that stands there: the
 * first tap selects all of it. The second sets the caret, and whoever draws over a part of the text means that part.
 */

/** The fields that do this by themselves. */
export const NUMBER = '[inputmode=numeric], [inputmode=decimal]'
/** So do searches and fields for codes, which are in or on what says so. */
const CODE = '[type=search], [data-scan=fills], [data-scan=searches]'
const isForCodes = (field: Element) => field.matches('input') && Boolean(field.closest(CODE))

/** Has the focus, and nobody has tapped or typed in it since. */
let untouched: HTMLInputElement | undefined
/** All of a field was selected. It stays meant until somebody types, though a late answer changes the text. */
let selected: { field: HTMLInputElement | HTMLTextAreaElement; text: string } | undefined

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

/** For `@focus` of any other field whose text is to be replaced. */
export function selectText({ target }: Event) {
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
  const type = () => {
    // Quicker than the timer.
    if (afterPress) selectNow()
    untouched = undefined
    if (selected?.field === document.activeElement && selected.field.value !== selected.text) selected.field.select()
    selected = undefined
  }
  window.addEventListener('focusin', (event) => {
    selected = undefined
    const field = event.target as Element
    if (field.matches(NUMBER) || isForCodes(field)) selectText(event)
  })
  // Scanners of terminals type a code and end with Enter: the next one takes its place.
  window.addEventListener('keydown', ({ key, isComposing, target }) => {
    if (key === 'Enter' && !isComposing && isForCodes(target as Element)) (target as HTMLInputElement).select()
  })
  window.addEventListener('mousedown', press, true)
  for (const name of ['mouseup', 'dragend']) window.addEventListener(name, release, true)
  for (const name of ['keydown', 'beforeinput']) window.addEventListener(name, type, true)
}
