import { NUMBER } from '@/core/base/input/selectText'
import { filterScanKeys } from './decode'
import { fateIn, focusedField } from './fields'
import { GUN, IN_ONE_GO, isTaken, PATIENCE, type Press } from './justTyped'

/** Fewer characters are typed by hand. */
export const SCAN_MINIMUM = 3
/** Nobody types a whole one where there is no field. */
const BAR_CODE = /^\d{12,}$/
/** Into a field they do, and phone numbers as long. A slow gun takes less time over them: in ms, for each key. */
const SLOW_GUN = 100
/** Nor a letter into a number, or so many digits; an amount in full has a point. */
const NO_NUMBER = /[a-z]|^[^.]{8,}$/i
/** Shops make codes of an article number, a colour and a size: who types one where codes belong means it as such. */
const OWN_CODE = /^(?=.*\d)(?=.*[a-z]).{8,}$/i

const textOf = (keys: Press[]) => filterScanKeys(keys.map(({ event }) => event.key)).join('')
export const isBarCode = (keys: Press[]) => BAR_CODE.test(textOf(keys))
const pace = (keys: Press[]) => (keys.at(-1)!.event.timeStamp - keys[0]!.event.timeStamp) / (keys.length - 1)

/** People don't type such things: that tells scanners that are as slow as a person. */
function looksScanned(keys: Press[]) {
  const field = keys[0]?.field
  const isSure = isBarCode(keys) && (!field || pace(keys) <= SLOW_GUN)
  if (window.isPC || isSure) return isSure
  // Terminals have no keyboard, but one on the screen that writes into fields.
  if (!field) return true
  if (field.matches(NUMBER)) return NO_NUMBER.test(textOf(keys))
  return fateIn(field) !== 'leaves' && (isBarCode(keys) || OWN_CODE.test(textOf(keys)))
}

/** Neither a field nor a keypad has got them. */
const wentNowhere = (keys: Press[]) => !focusedField() && !keys.some((key) => key.field || isTaken(key))

/** Those keys of a run that a scanner has typed, if one has. Its Enter has come `pause` ms after them. */
export function scannedKeys(run: Press[], pause: number) {
  // Enter comes at the same pace. Later it's a person's, who has typed all of it, unless that went nowhere.
  const isScan = (keys: Press[], pace: number) =>
    textOf(keys).length >= SCAN_MINIMUM && (pause <= pace || wentNowhere(keys))
  const latest = (pace: number) => run.slice(run.map(({ gap }) => gap > pace).lastIndexOf(true))
  const isGun = window.isPC && isScan(latest(GUN), GUN)
  // What somebody has typed right before a scan is no part of its code, unless all of it makes a bar code. But one key
  // of a gun may be late: without those before it, the code would be another.
  const quick = latest(isGun ? PATIENCE : window.isPC ? SLOW_GUN : IN_ONE_GO)
  const slow = [quick, run].find(looksScanned)
  if (slow) return isScan(slow, IN_ONE_GO) ? slow : undefined
  return isGun ? quick : undefined
}
