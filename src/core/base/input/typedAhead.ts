/*
 * Quick hands type on as soon as they have pressed a button, though what it opens may still have to be fetched, or wait
 * for an answer. What they type is for its first field, and neither lost nor an amount in the form below.
 */

/** Whoever waits for something of its own has keys of its own: a phone number is no amount. */
export function typedAhead() {
  let text = ''
  let typeAnew: ((typed: string) => void) | undefined
  return {
    /** A key that the field to come is to get. */
    type({ key, ctrlKey, altKey, metaKey }: Pick<KeyboardEvent, 'key'> & Partial<KeyboardEvent>) {
      if (key === 'Backspace') text = text.slice(0, -1)
      else if (key.length === 1 && !ctrlKey && !altKey && !metaKey) text += key
    },
    /** For keys that turn out to be a scanner's, also where they have been taken meanwhile. */
    remember() {
      const before = text
      return () => (typeAnew ? typeAnew(before) : void (text = before))
    },
    /** `again` types something else in the place of what is taken now. */
    take(again?: (typed: string) => void) {
      const typed = text
      text = ''
      typeAnew = again
      return typed
    }
  }
}

/** For the popup that opens next. */
export const { type: typeAhead, remember: rememberTypedAhead, take: takeTypedAhead } = typedAhead()

/** The field, or whatever else, that the latest press or key was for; none after an Enter, which ends the writing. */
let written: EventTarget | null = null
export function listenToWriting() {
  window.addEventListener(
    'pointerdown',
    ({ target }) => {
      written = target
      // What nobody has taken by now was for nothing.
      takeTypedAhead()
    },
    true
  )
  window.addEventListener('keydown', ({ target, key }) => void (written = key === 'Enter' ? null : target), true)
}

/** Somebody is writing in a field. What they have asked for before may come late: it leaves them their next digit. */
export const isWriting = () => {
  const { activeElement } = document
  return activeElement === written && Boolean(activeElement?.matches('input, textarea'))
}
