/** A field has the focus, and nobody has tapped or typed in it since. */
let untouched: HTMLInputElement | undefined
let isPressed = false
let pending: ReturnType<typeof setTimeout> | undefined

/**
 * For `@focus` of a field: what is typed next replaces what it held. So does the first tap into one that has the focus.
 * Fields for numbers do it by themselves.
 */
export function selectText({ target }: Event) {
  untouched = target as HTMLInputElement
  if (!isPressed) untouched.select()
}

/** Whoever has drawn over a part of the text means that part. */
function selectNow() {
  clearTimeout(pending)
  pending = undefined
  const field = untouched
  untouched = undefined
  if (field === document.activeElement && field?.selectionStart === field?.selectionEnd) field?.select()
}

/** A press sets the caret when it ends, in some web views over any selection that was made meanwhile. */
export function listenToPresses() {
  const press = () => void (isPressed = true)
  const release = () => {
    isPressed = false
    if (untouched) pending = setTimeout(selectNow)
  }
  const type = () => {
    // Quicker than the timer.
    if (pending) selectNow()
    untouched = undefined
  }
  const enter = (event: FocusEvent) => {
    if ((event.target as Element).matches('[inputmode=numeric], [inputmode=decimal]')) selectText(event)
  }
  window.addEventListener('focusin', enter)
  window.addEventListener('mousedown', press, true)
  for (const name of ['mouseup', 'dragend']) window.addEventListener(name, release, true)
  for (const name of ['keydown', 'beforeinput']) window.addEventListener(name, type, true)
}
