import { dropFocus, inFocus } from './maskedFocus'
import { NUMBER } from './selectText'

/*
 * Somebody counts: 5 of one piece, the next piece is scanned, 3. That 3 would make it 53 of the first. So a scan takes
 * the focus from the number: what is typed next is for none until one is tapped. Only whoever is in the middle of a 12
 * while a scanner beeps doesn't lose the 2: a digit that follows the last one in time still belongs to it.
 */

/** In ms. */
const NEXT_DIGIT = 1000
let typedAt = -NEXT_DIGIT
/** Its number is over, but for a digit that may still come. */
let ended: HTMLElement | undefined

function leaveNow() {
  if (ended) dropFocus(ended)
  ended = undefined
}
function leaveInTime() {
  const left = typedAt + NEXT_DIGIT - performance.now()
  if (left > 0) setTimeout(leaveInTime, left)
  else leaveNow()
}

/** A piece was scanned, or read by its tag: whichever number has the focus, the next one is another. */
export function endNumber() {
  const field = inFocus()
  if (!field?.matches(NUMBER)) return
  ended = field
  leaveInTime()
}

/** Whether the focus leaves this field because of that: nobody looks at what becomes of it. */
export const isEnded = (field: Element) => field === ended

export function listenToDigits() {
  // Nobody hears of a code that a gun types into a field: it's taken back before.
  window.addEventListener('input', () => void (typedAt = performance.now()))
  // Whoever taps the field again begins a new number, as in any other.
  window.addEventListener('mousedown', leaveNow, true)
}
