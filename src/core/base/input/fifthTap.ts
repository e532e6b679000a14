const WITHIN = 2000

/** For functions hidden from users: runs the action at the fifth tap within two seconds. */
export function onFifthTap(action: () => void) {
  let taps = 0
  let first = 0
  return () => {
    if (!taps) first = Date.now()
    taps = Date.now() - first > WITHIN ? 0 : taps + 1
    if (taps === 5) action()
  }
}
