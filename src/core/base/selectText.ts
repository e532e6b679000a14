const NUMBER = '[inputmode=numeric], [inputmode=decimal]'

/** A field has the focus, and nobody has tapped or typed in it since. */
let untouched: HTMLInputElement | undefined
let isPressed = false
/** What the field with the focus held when its user last had to do with it. */
let known: string | undefined = ''
/** Something was scanned: whoever taps the field next means a new number, as at first. */
export const forgetTyped = () => void setTimeout(() => (known = undefined))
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
  const press = ({ target }: Event) => {
    isPressed = true
    // Changed meanwhile, by nobody who typed here.
    const field = target as HTMLInputElement
    if (field === document.activeElement && field.matches(NUMBER) && field.value !== known) untouched = field
  }
  const see = ({ target }: Event) =>
    // What the field corrects by itself is its user's.
    setTimeout(() => void (target === document.activeElement && (known = (target as HTMLInputElement).value)))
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
    if ((event.target as Element).matches(NUMBER)) selectText(event)
    see(event)
  }
  window.addEventListener('focusin', enter)
  window.addEventListener('input', see)
  window.addEventListener('mousedown', press, true)
  for (const name of ['mouseup', 'dragend']) window.addEventListener(name, release, true)
  for (const name of ['keydown', 'beforeinput']) window.addEventListener(name, type, true)
}
