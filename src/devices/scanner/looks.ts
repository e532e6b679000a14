import { NUMBER } from '@/core/base/input/selectText'
import { filterScanKeys } from './decode'
import { isOfWord, keyOf } from './inputMethod'
import { GUN, IN_ONE_GO, type Press } from './justTyped'

/*
 * Scanners type like people, and end with Enter. Two things tell them apart:
 *
 *   the pace   Most guns of PCs take 30 ms a key at most. Nobody types as fast: that's a code, whatever it looks like.
 *   the look   Slower guns, and the scanners in some terminals, take as long as a person. But nobody types a bar code into
 *              a price, or anything into a terminal where no field is: it has no keyboard.
 *
 * What somebody may have typed is never taken for a code: it stays where it is.
 */

/** The first that fits counts. */
const LOOKS = {
  barCode: /^\d{12,}$/,
  /** Shops make codes of an article number, a colour and a size. */
  ownCode: /^(?=.*\d)(?=.*[a-z])\S{8,}$/i,
  /** Short bar codes. An amount of that length has a point. */
  digits: /^\d{8,}$/,
  /** A member's. An amount may be as long, but nobody types it as quickly. */
  card: /^\d{7}$/,
  /** Its number: a short code of a shop's own. */
  article: /^(?=.*\d)(?=.*[a-z])/i,
  word: /[a-z]/i,
  other: /^/
}
type Look = keyof typeof LOOKS

/* Paces, in ms a key. */
const ANY = IN_ONE_GO
/** People take longer for so many digits. */
const QUICK = 100
/** Where no text belongs, nobody types so much at all. A gun of 100 ms a key is a little uneven. */
const UNEVEN = 1.2 * QUICK
/** And longer than this for a word of letters and digits that they know, or a limit of 1000000. */
const VERY_QUICK = 2 * GUN
/** By device, place and look: a scanner takes so long a key at most. What isn't named is a person's at any pace. */
const SLOWEST: Record<'pc' | 'terminal', Record<ReturnType<typeof placeOf>, Partial<Record<Look, number>>>> = {
  pc: {
    nowhere: { barCode: ANY, ownCode: ANY, digits: ANY, card: UNEVEN, article: UNEVEN },
    number: { barCode: ANY, ownCode: ANY, digits: QUICK, card: VERY_QUICK, article: UNEVEN },
    text: { barCode: QUICK, ownCode: VERY_QUICK }
  },
  terminal: {
    nowhere: { barCode: ANY, ownCode: ANY, digits: ANY, card: ANY, article: ANY, word: ANY, other: ANY },
    number: { barCode: ANY, ownCode: ANY, digits: ANY, article: ANY, word: ANY },
    text: { barCode: ANY, ownCode: ANY }
  }
}
/** As long as a bar code, but people know them by heart: in a text they are typed. */
const PHONE = /^(86)?1[3-9]\d{9}$|^0\d{9,11}$/

/** Who types before a popup's field is there writes on in it. */
function placeOf(keys: Press[]) {
  const field = keys.find((key) => key.field)?.field
  if (!field) return 'nowhere'
  return field.matches(NUMBER) ? 'number' : 'text'
}

export const charactersOf = (keys: Press[]) => filterScanKeys(keys.map(({ event }) => keyOf(event))).join('')
export const isBarCode = (keys: Press[]) => LOOKS.barCode.test(charactersOf(keys))

/**
 * In ms a key: the longest gap but one, as one key of a scanner may be late. Of three keys none is: two of them may have
 * been fingers that came down together.
 */
export function pace(keys: Press[]) {
  const gaps = keys.slice(1).map(({ gap }) => gap)
  return gaps.sort((one, other) => one - other).at(gaps.length > 2 ? -2 : -1) ?? Infinity
}

/** For an input method nobody holds Shift, but labels are in capitals. */
const isSpelled = ({ event, gap }: Press) => isOfWord(event) && gap > GUN && /^[a-z]$/.test(keyOf(event))
/** A digit may have chosen the last word of a name, right before the phone number. */
const isWritten = (keys: Press[], text: string) =>
  PHONE.test(text) || keys.some(isSpelled) || (isOfWord(keys[0]!.event) && PHONE.test(text.slice(1)))

export function looksScanned(keys: Press[]) {
  const text = charactersOf(keys)
  const place = placeOf(keys)
  if (place === 'text' && isWritten(keys, text)) return false
  const look = (Object.keys(LOOKS) as Look[]).find((name) => LOOKS[name].test(text))!
  return pace(keys) <= (SLOWEST[window.isPC ? 'pc' : 'terminal'][place][look] ?? -1)
}
