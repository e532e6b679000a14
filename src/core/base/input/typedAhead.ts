/*
 * Quick hands type on as soon as they have pressed a button, though what it opens may still have to be fetched, or wait
 * for an answer. What they type is for its first field, and neither lost nor an amount in the form below.
 */

let text = ''

/** A key that the field to come is to get. */
export function typeAhead({ key, ctrlKey, altKey, metaKey }: Pick<KeyboardEvent, 'key'> & Partial<KeyboardEvent>) {
  if (key === 'Backspace') text = text.slice(0, -1)
  else if (key.length === 1 && !ctrlKey && !altKey && !metaKey) text += key
}

export function rememberTypedAhead() {
  const before = text
  return () => void (text = before)
}

export function takeTypedAhead() {
  const typed = text
  text = ''
  return typed
}

/** The field, or whatever else, that the latest press or key was for; none after an Enter, which ends the writing. */
let written: EventTarget | null = null
export function listenToWriting() {
  window.addEventListener(
    'pointerdown',
    ({ target }) => {
      written = target
      // What nobody has taken by now was for nothing, but for a question on the way there.
      if (!(target as Element).closest('.question')) text = ''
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
