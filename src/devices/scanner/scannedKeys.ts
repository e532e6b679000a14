import { isPaymentCode } from '@/core/base/text'
import { focusedField } from './fields'
import { GUN, IN_ONE_GO, isTaken, TRIGGER, type Press } from './justTyped'
import { looksScanned, pace, charactersOf } from './looks'

/** Fewer characters are typed by hand. */
export const SCAN_MINIMUM = 3
/** Fingers that come down together are as quick as a gun, but no more of them than these. */
const HANDFUL = 5

/** Neither a field nor a keypad has got them. */
const wentNowhere = (keys: Press[]) => !focusedField() && !keys.some((key) => key.field || isTaken(key))

const isSamePace = (one: number, other: number) => Math.max(one, other) <= Math.max(2 * Math.min(one, other), GUN)
/**
 * A bar code of 13 digits behind what somebody has typed at the same pace: 59.5 or half a name, but no address on the web,
 * whose digits are its own. Behind a mere 5 only one that begins with 69, as those of goods made here do.
 */
const AFTER_TYPING = /^(\d{1,3}(?=69)|\d*\.\d{0,2}|[^/]*\D)\d{13}$/
/** Most bar codes have 13 digits. */
const isUsual = (keys: Press[]) => /^\d{13}$/.test(charactersOf(keys))

/**
 * The end of a run that may be one code. Whoever counts scans the next piece at once: 5, and its code. What they have typed
 * came at another pace; but one key of a scanner may be late, too.
 */
function lastCode(run: Press[]) {
  // Terminals have no keyboard.
  if (!window.isPC && wentNowhere(run)) return run
  const usual = pace(run.slice(-4))
  const isOfCode = ({ gap }: Press) => isSamePace(gap, usual)
  const breaks = run.flatMap((key, index) => (index && key.gap > TRIGGER && !isOfCode(key) ? [index] : []))
  const [last = 0, before = 0] = breaks.reverse()
  const end = run.slice(last)
  if (isUsual(run)) return run
  if (isUsual(end) || isPaymentCode(charactersOf(end))) return end
  // What stands before the last break is of the same code if it came at the same pace, which one or two keys don’t have.
  const front = run.slice(before + 1, last)
  const code = front.length > 1 && front.every(isOfCode) ? run.slice(before) : end
  const usualEnd = code.slice(-13)
  return AFTER_TYPING.test(charactersOf(code)) && usualEnd[0]!.gap > TRIGGER ? usualEnd : code
}

/** Those keys of a run that a scanner has typed, if one has. Its Enter has come `pause` ms after them. */
export function scannedKeys(run: Press[], pause: number) {
  const code = lastCode(run)
  const { length } = charactersOf(code)
  const isGun = window.isPC && pace(code) <= GUN
  const isScanned = looksScanned(code)
  if (length < SCAN_MINIMUM || !(isGun || isScanned)) return undefined
  // A person's Enter comes later than their fingers. Where all of it went nowhere, there was nothing to type.
  const slowest = isScanned || length > HANDFUL ? IN_ONE_GO : GUN
  return pause <= slowest || wentNowhere(code) ? code : undefined
}
