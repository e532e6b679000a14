/*
 * On a PC an input method puts Chinese words together from letters. While it is on it takes keys before the page has them,
 * a scanner gun's as well as a person's.
 */

/** It has taken this key for a word. Tablets say the same of all that their keyboard on the screen types. */
export const isOfWord = ({ keyCode }: KeyboardEvent) => window.isPC && keyCode === 229

/** What the keys of an American keyboard type, which guns have: alone, and with Shift. */
const SIGNS: Record<string, string> = {
  Backquote: '`~',
  Minus: '-_',
  Equal: '=+',
  BracketLeft: '[{',
  BracketRight: ']}',
  Backslash: '\\|',
  Semicolon: ';:',
  Quote: `'"`,
  Comma: ',<',
  Period: '.>',
  Slash: '/?',
  Space: '  '
}
const DIGITS_WITH_SHIFT = ')!@#$%^&*('

/** The key's name. Of one that was taken, the page may only learn its place. */
export function keyOf({ key, code, shiftKey }: KeyboardEvent) {
  if (key !== 'Process') return key
  const sign = /^(?:Key|Digit|Numpad)(.)$/.exec(code)?.[1]
  const signs = sign ? sign.toLowerCase() + (DIGITS_WITH_SHIFT[Number(sign)] ?? sign) : SIGNS[code]
  return signs?.[Number(shiftKey)] ?? code
}

/**
 * The Enter by which a word ends is taken, too, and only then does the word come into its field: after that, the same Enter
 * is for the page.
 */
export function pressAfterWord({ target, timeStamp }: KeyboardEvent) {
  const field = target as HTMLInputElement
  const enter = new KeyboardEvent('keydown', { key: 'Enter', keyCode: 13, bubbles: true, cancelable: true })
  Object.defineProperty(enter, 'timeStamp', { value: timeStamp })
  // By itself it would start no search in a form.
  const press = () => void (field.dispatchEvent(enter) && field.form?.requestSubmit?.())
  field.addEventListener('compositionend', () => setTimeout(press), { once: true })
}
