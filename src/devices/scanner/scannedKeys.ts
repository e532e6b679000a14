import { NUMBER } from '@/core/base/input/selectText'
import { isPaymentCode } from '@/core/base/text'
import { filterScanKeys } from './decode'
import { fateIn, focusedField } from './fields'
import { GUN, IN_ONE_GO, isTaken, PATIENCE, type Press } from './justTyped'

/*
 * Scanners type like people, and end with Enter. Two things tell them apart:
 *
 *   the pace   PCs have guns that press a key every 30 ms. Nobody types as fast: that's a code, whatever it looks like.
 *   the look   Slower guns, and the scanners in some terminals, take as long as a person. But nobody types a bar code into
 *              a price, or anything into a terminal where no field is: it has no keyboard. SLOWEST says what is a
 *              scanner's where, and up to which pace.
 *
 * What somebody may have typed is never taken for a code, and phone numbers aren't: it stays where it is.
 */

/** Fewer characters are typed by hand. */
export const SCAN_MINIMUM = 3

const LOOKS = {
  barCode: /^\d{12,}$/,
  /** Shops make codes of an article number, a colour and a size. */
  ownCode: /^(?=.*\d)(?=.*[a-z]).{8,}$/i,
  /** An amount in full has a point. */
  digits: /^\d{8,11}$/,
  word: /[a-z]/i,
  short: /^/
}
type Look = keyof typeof LOOKS
type Place = ReturnType<typeof placeOf>
const PHONE = /^(86)?1[3-9]\d{9}$|^0\d{9,11}$/

const EDITS = /^(Backspace|Delete|Tab|Arrow.*)$/

/** In ms for each key: at any pace at all, or quicker than people type what is as long. */
const ANY = IN_ONE_GO
const QUICK = 100
/** What isn't named is typed by hand. */
const SLOWEST: Record<'pc' | 'terminal', Record<Place, Partial<Record<Look, number>>>> = {
  pc: {
    nowhere: { barCode: ANY, ownCode: ANY, digits: ANY },
    number: { barCode: ANY, ownCode: ANY, digits: QUICK },
    codes: { barCode: QUICK },
    text: { barCode: QUICK }
  },
  terminal: {
    nowhere: { barCode: ANY, ownCode: ANY, digits: ANY, word: ANY, short: ANY },
    number: { barCode: ANY, ownCode: ANY, digits: ANY, word: ANY },
    codes: { barCode: ANY, ownCode: ANY },
    text: { barCode: ANY, ownCode: QUICK }
  }
}

function placeOf([first]: Press[]) {
  const field = first?.field
  if (!field) return 'nowhere'
  if (field.matches(NUMBER)) return 'number'
  return fateIn(field) === 'leaves' ? 'text' : 'codes'
}

const textOf = (keys: Press[]) => filterScanKeys(keys.map(({ event }) => event.key)).join('')
export const isBarCode = (keys: Press[]) => LOOKS.barCode.test(textOf(keys))
/** Ten digits and more are a phone number where one may stand; bar codes are longer than mobile numbers. */
const isPhone = (text: string, place: string) =>
  PHONE.test(text) && (place === 'text' || place === 'codes' || !LOOKS.barCode.test(text))

const pace = (keys: Press[]) =>
  keys.length > 1 ? (keys.at(-1)!.event.timeStamp - keys[0]!.event.timeStamp) / (keys.length - 1) : Infinity

function looksScanned(keys: Press[]) {
  const text = textOf(keys)
  // Whoever corrects, or goes on to the next amount, is a person.
  const isByHand = keys.some(({ event, isAfterTap }, index) => EDITS.test(event.key) || (index && isAfterTap))
  const place = placeOf(keys)
  if (isByHand || isPhone(text, place)) return false
  const look = (Object.keys(LOOKS) as Look[]).find((name) => LOOKS[name].test(text))!
  return pace(keys) <= (SLOWEST[window.isPC ? 'pc' : 'terminal'][place][look] ?? -1)
}

/** Neither a field nor a keypad has got them. */
const wentNowhere = (keys: Press[]) => !focusedField() && !keys.some((key) => key.field || isTaken(key))

/**
 * Whoever counts scans the next piece at once: 5, and its code. Or types 99.5, and somebody else has the gun. Most bar codes
 * have 13 digits; these are the ones after an amount or a name that was typed in the same breath.
 */
const AFTER_AMOUNT = /^(\d{1,4}|\d*\.\d*)\d{13}$/
function withoutTyped(keys: Press[]) {
  const text = textOf(keys)
  const place = placeOf(keys)
  const isAmount = place === 'number' || (place === 'nowhere' && keys.some(isTaken))
  const hasMore = isAmount
    ? AFTER_AMOUNT.test(text) && !isPaymentCode(text)
    : place === 'text' && /\D\d{13}$/.test(text)
  return hasMore ? keys.slice(-13) : keys
}

/** Whether the key at this place comes at another pace than those after it, which may be a code. */
function standsOut(run: Press[], index: number) {
  const { gap } = run[index]!
  const later = run.slice(index + 1).map((key) => key.gap)
  return later.length > 6 && (gap > 2 * Math.max(...later) || 2 * gap < Math.min(...later))
}
const isSimilar = (one: number, other: number) => one < 1.25 * other && other < 1.25 * one

/**
 * The run's end that may be one code. What somebody has typed right before a scan is no part of it; but a scanner may
 * pause as well, and without what it had typed by then the code would be another.
 */
function lastCode(run: Press[], isGun: boolean) {
  const pauses = run.flatMap(({ gap }, index) =>
    index && (isGun ? gap > PATIENCE : standsOut(run, index)) ? [index] : []
  )
  const starts = [0, ...pauses].reverse()
  let start = starts[0]!
  for (const from of starts.slice(1)) {
    const part = run.slice(from, start)
    const isSame = isGun ? pace(part) <= PATIENCE : isSimilar(pace(part), pace(run.slice(start)))
    if (part.length < SCAN_MINIMUM || !isSame) break
    start = from
  }
  // One key or two tell nothing of who has typed them. But most bar codes have 13 digits.
  const whole = starts.find((from) => from <= start && /^\d{13}$/.test(textOf(run.slice(from))))
  const code = run.slice(whole ?? start)
  return isGun ? code : withoutTyped(code)
}

/** Those keys of a run that a scanner has typed, if one has. Its Enter has come `pause` ms after them. */
export function scannedKeys(run: Press[], pause: number) {
  // Enter comes at the same pace. Later it's a person's, who has typed all of it, unless that went nowhere.
  const isScan = (keys: Press[], slowest: number) =>
    textOf(keys).length >= SCAN_MINIMUM && (pause <= slowest || wentNowhere(keys))
  const quick = run.slice(run.map(({ gap }) => gap > GUN).lastIndexOf(true))
  if (window.isPC && isScan(quick, GUN)) return lastCode(run, true)
  const code = [lastCode(run, false), run].find(looksScanned)
  return code && isScan(code, IN_ONE_GO) ? code : undefined
}
