import { inFocus, leave } from './maskedFocus'
import { NUMBER } from './selectText'

/*
 * Somebody counts: 5 for one piece, the next piece is scanned, 3. The 3 isn't the second digit of a 53. So a scan takes
 * the focus from the number, and what is typed next is for none until one is tapped. But whoever was in the middle of a
 * 12 when the scanner beeped types its 2 all the same: the next digit has a second to come.
 */
const NEXT_DIGIT = 1000

let typedAt = -NEXT_DIGIT
/** A scan has ended the number in this field, which may still wait for a digit. */
let ended: HTMLElement | undefined

function leaveNow() {
  if (ended) leave(ended)
  ended = undefined
}
function leaveInTime() {
  const left = typedAt + NEXT_DIGIT - performance.now()
  if (left > 0) setTimeout(leaveInTime, left)
  else leaveNow()
}

/** A piece was scanned, or read by its tag. */
export function endNumber() {
  const field = inFocus() as HTMLElement | null
  if (!field?.matches(NUMBER)) return
  ended = field
  leaveInTime()
}

export function listenToDigits() {
  // The keys of a code are no digits: they are taken back before anybody hears of them.
  window.addEventListener('input', () => void (typedAt = performance.now()))
  // Whoever taps that very field comes to it anew.
  window.addEventListener('mousedown', leaveNow, true)
}
