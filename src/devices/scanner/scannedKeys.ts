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

/** A bar code of 13 digits, as goods made here have, behind an amount that somebody has typed at the same pace. */
const AFTER_AMOUNT = /^(\d{2,3}(?=69)|\d*\.\d{0,2})\d{13}$/
/**
 * Behind a mere 5 or half a name it may also be the rest of a longer code, unless a hand has had time to reach the trigger.
 * An address on the web has digits of its own.
 */
const AFTER_PAUSE = /^(\d(?=69)|[^/]*\D)\d{13}$/
/** Most bar codes have 13 digits. */
const isUsual = (keys: Press[]) => /^\d{13}$/.test(charactersOf(keys))

/**
 * What of a run may be one code, the likeliest first. Whoever counts scans the next piece at once: 5, and its code. What
 * they have typed came at another pace; but one key of a scanner may be late, too.
 */
function partsOf(run: Press[]) {
  // Terminals have no keyboard.
  if (!window.isPC && wentNowhere(run)) return [run]
  const usual = pace(run.slice(-4))
  const breaks = run.flatMap(({ gap }, index) => (index && gap > 2 * Math.max(usual, GUN) ? [index] : []))
  const [last = 0, before = 0] = breaks.reverse()
  const end = run.slice(last)
  if (isUsual(run)) return [run]
  if (isUsual(end) || isPaymentCode(charactersOf(end))) return [end]
  // What stands before a late key came as quickly. Two keys have no pace, but a hand takes a moment to reach the trigger.
  const isLate =
    last - before > 2
      ? pace(run.slice(before, last)) <= Math.max(2 * usual, GUN)
      : last > 0 && !before && run[last]!.gap <= TRIGGER
  const likeliest = isLate ? run.slice(before) : end
  const usualEnd = likeliest.slice(-13)
  const text = charactersOf(likeliest)
  if (AFTER_AMOUNT.test(text) || (AFTER_PAUSE.test(text) && usualEnd[0]!.gap > TRIGGER)) return [usualEnd]
  return [likeliest, end, run]
}

/** Whether a scanner has typed these keys. Its Enter has come `pause` ms after them. */
function areScanned(keys: Press[], pause: number) {
  const { length } = charactersOf(keys)
  const isGun = window.isPC && length >= SCAN_MINIMUM && pace(keys) <= GUN
  const isCode = looksScanned(keys)
  if (!isGun && !isCode) return false
  // A person's Enter comes later than their fingers. Where all of it went nowhere, there was nothing to type.
  return pause <= (isCode || length > HANDFUL ? IN_ONE_GO : GUN) || wentNowhere(keys)
}

/** Those keys of a run that a scanner has typed, if one has. */
export const scannedKeys = (run: Press[], pause: number) => partsOf(run).find((keys) => areScanned(keys, pause))
