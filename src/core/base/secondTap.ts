/** As long after a tap, another at the same place is still the second half of a double one. */
const DOUBLE_TAP = 400
/** A finger doesn't meet the same point twice. */
const REACH = 32

let last = { x: 0, y: 0, time: -DOUBLE_TAP }

export const listenToTaps = () =>
  document.addEventListener(
    'click',
    // Keys press buttons too, nowhere.
    ({ clientX: x, clientY: y, detail, timeStamp: time }) => void (detail && (last = { x, y, time })),
    true
  )

/**
 * A popup comes or goes: where the tap that did it has met a button, there may be another now. A double tap presses
 * the first alone.
 */
export function dropSecondTap() {
  const left = DOUBLE_TAP - (performance.now() - last.time)
  if (left <= 0) return
  const shield = document.createElement('div')
  const place = { left: `${last.x - REACH}px`, top: `${last.y - REACH}px`, width: `${2 * REACH}px` }
  Object.assign(shield.style, { position: 'fixed', zIndex: '100000', ...place, height: place.width })
  document.body.append(shield)
  setTimeout(() => shield.remove(), left)
}
