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

const isSamePace = (one: number, other: number) => Math.max(one, other) <= 2 * Math.max(Math.min(one, other), GUN)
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
  const breaks = run.flatMap(({ gap }, index) => (index && !isSamePace(gap, usual) ? [index] : []))
  // A hand takes a moment to reach the trigger. A shorter break is mostly a scanner's late key.
  const [last = 0, before = 0] = breaks.filter((index) => run[index]!.gap > TRIGGER).reverse()
  const ends = [last, breaks.at(-1) ?? 0].map((index) => run.slice(index))
  const whole = isUsual(run) ? run : ends.find((end) => isUsual(end) || isPaymentCode(charactersOf(end)))
  if (whole) return whole
  // A longer one may be, too, if what stands before it came as quickly. One or two keys have no pace.
  const front = run.slice(before + 1, last)
  const isSame = front.length > 1 && front.every(({ gap }) => gap <= Math.max(2 * usual, GUN))
  const code = run.slice(isSame ? before : last)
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
