/*
 * Quick hands type on as soon as they have pressed a button, though what it opens may still have to be fetched, or wait
 * for an answer. What they type is for its first field, and neither lost nor an amount in the form below.
 */

/** Whoever has tapped something meanwhile types anew, and not more digits of what nobody has shown them yet. */
let taps = 0

/** Each thing that is waited for has keys of its own: a phone number for a popup is no amount of the form behind it. */
export function typedAhead() {
  let text = ''
  let typedAfter = taps
  /** Whoever has taken the text, and types another in its place. */
  let typeAnew: ((text: string) => void) | undefined
  return {
    /** A key that the field to come is to get. */
    type({ key, ctrlKey, altKey, metaKey }: Pick<KeyboardEvent, 'key'> & Partial<KeyboardEvent>) {
      const isAnother = typedAfter !== taps
      typedAfter = taps
      if (key === 'Backspace') text = text.slice(0, -1)
      else if (key.length === 1 && !ctrlKey && !altKey && !metaKey) text = (isAnother ? '' : text) + key
    },
    /** For keys that turn out to be a scanner's, which may have been taken by then. */
    remember() {
      const before = text
      return () => {
        if (typeAnew) typeAnew(before)
        else text = before
      }
    },
    take(again?: typeof typeAnew) {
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
      // What nobody has taken by now was for nothing, but for a question on the way there.
      if ((target as Element).closest('.question')) return
      taps++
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
