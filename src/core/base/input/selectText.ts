/*
 * Whoever comes to a field for a number types another number, and not more digits of the one that stands there: the
 * first tap selects all of it. The second sets the caret, and whoever draws over a part of the text means that part.
 */

/** The fields that do this by themselves. */
export const NUMBER = '[inputmode=numeric], [inputmode=decimal]'

/** Has the focus, and nobody has tapped or typed in it since. */
let untouched: HTMLInputElement | undefined
/** All of a field was selected. It stays meant until somebody types, though a late answer changes the text. */
let selected: { field: HTMLInputElement; text: string } | undefined

function selectAll(field: HTMLInputElement) {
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
    if ((event.target as Element).matches(NUMBER)) selectText(event)
  })
  window.addEventListener('mousedown', press, true)
  for (const name of ['mouseup', 'dragend']) window.addEventListener(name, release, true)
  for (const name of ['keydown', 'beforeinput']) window.addEventListener(name, type, true)
}
