/**
 * Passwords that a person types each time, a member's or the one for a refund. Browsers fill nothing in there, but still
 * drop down the logins that they keep when somebody clicks into the empty field or presses an arrow: the next click would
 * take the money. A field that can't be written in at that moment has no such list.
 */
const TYPED = 'input[type=password][autocomplete=one-time-code]'

/** Locked or not, it can be written in as soon as the page comes to rest. */
function setLock({ target }: Event, isLocked: boolean) {
  if (!(target instanceof HTMLInputElement) || !target.matches(TYPED)) return
  target.readOnly = isLocked
  setTimeout(() => (target.readOnly = false))
}

export function hideSavedLogins() {
  window.addEventListener(
    'pointerdown',
    // A finger's tap is to open the keyboard on the screen, which a locked field doesn't.
    (event) => void (event.pointerType === 'mouse' && setLock(event, true)),
    true
  )
  // Keys don't wait for timers: on a busy page a digit comes while the field is still locked.
  window.addEventListener('keydown', (event) => setLock(event, /^Arrow(Up|Down)$/.test(event.key)), true)
}
