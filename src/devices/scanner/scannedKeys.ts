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
const isUsual = (keys: Press[]) => /^\d{13}$/.test(charactersOf(keys)) || isPaymentCode(charactersOf(keys))

/**
 * The end of a run that may be one code. Whoever counts scans the next piece at once: 5, and its code. What they have typed
 * came at another pace; but one key of a scanner may be late, too.
 */
function lastCode(run: Press[]) {
  // Terminals have no keyboard.
  if (!window.isPC && wentNowhere(run)) return run
  const usual = pace(run.slice(-4))
  const breaks = run.flatMap(({ gap }, index) => (index && !isSamePace(gap, usual) ? [index] : []))
  const whole = [run, run.slice(breaks.at(-1) ?? 0)].find(isUsual)
  const [last = 0, before = 0] = breaks.filter((index) => run[index]!.gap > TRIGGER).reverse()
  // What stands before the last break is of the same code if its pace is a scanner's, too. A single key has none.
  const gaps = run.slice(before + 1, last).map(({ gap }) => gap)
  const isSame = gaps.length > 0 && (usual > GUN || Math.max(...gaps) <= GUN)
  const code = whole ?? run.slice(isSame ? before : last)
  const hasMore = usual > GUN && AFTER_TYPING.test(charactersOf(code))
  return hasMore ? code.slice(-13) : code
}

/** Those keys of a run that a scanner has typed, if one has. Its Enter has come `pause` ms after them. */
export function scannedKeys(run: Press[], pause: number) {
  const code = lastCode(run)
  const { length } = charactersOf(code)
  // Two of three keys come down together now and then.
  const isGun = window.isPC && (length > HANDFUL ? pace(code) : Math.max(...code.slice(1).map(({ gap }) => gap))) <= GUN
  if (length < SCAN_MINIMUM || !(isGun || looksScanned(code))) return undefined
  // A person's Enter comes later than their fingers. Where all of it went nowhere, there was nothing to type.
  const slowest = isGun && length <= HANDFUL ? GUN : IN_ONE_GO
  return pause <= slowest || wentNowhere(code) ? code : undefined
}
