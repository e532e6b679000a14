/** As long after a tap, another at the same place is still the second half of a double one. */
const DOUBLE_TAP = 400
/** A finger doesn't meet the same point twice. */
const REACH = 32
/** Who taps on hasn't read yet what has come; after this long, they have. */
const LONGEST = 1000

let last = { x: 0, y: 0, time: -DOUBLE_TAP }

export const listenToTaps = () =>
  document.addEventListener(
    'click',
    // Keys press buttons too, nowhere.
    ({ clientX: x, clientY: y, detail, timeStamp: time, target }) => {
      if (!detail) return
      last = { x, y, time }
      // The desktop kit's lists let taps through as soon as they close.
      if ((target as Element).closest('.el-select-dropdown__item')) dropSecondTap()
    },
    true
  )

/** For what no shield covers, as the container's own messages: it comes when a double tap would be over. */
export function afterDoubleTap(show: () => void) {
  const left = DOUBLE_TAP - (performance.now() - last.time)
  if (left > 0) setTimeout(() => afterDoubleTap(show), left)
  else show()
}

/**
 * A popup comes or goes: where the tap that did it has met a button, there may be another now. A double tap presses
 * the first alone. Rows go one after another, under taps that are all meant: `isRow`.
 */
export function dropSecondTap(isRow = false) {
  const left = DOUBLE_TAP - (performance.now() - last.time)
  if (left <= 0) return
  const shield = document.createElement('div')
  const place = { left: `${last.x - REACH}px`, top: `${last.y - REACH}px`, width: `${2 * REACH}px` }
  Object.assign(shield.style, { position: 'fixed', zIndex: '100000', ...place, height: place.width })
  document.body.append(shield)
  const end = performance.now() + LONGEST
  const leave = () => shield.remove()
  let timer = setTimeout(leave, left)
  if (isRow) return
  shield.addEventListener('click', () => {
    clearTimeout(timer)
    timer = setTimeout(leave, Math.min(DOUBLE_TAP, end - performance.now()))
  })
}
