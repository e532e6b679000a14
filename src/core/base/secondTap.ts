import { lookAt } from './tapInPlace'

/*
 * Many hands tap everything twice. Where the first tap has opened, closed or moved something, the second meets what nobody
 * has seen there yet. So no tap counts at that place until nobody has tapped there for a moment. Everything else can be
 * pressed at once, and a finger that begins there to swipe or scroll does so: the next row of a list may be meant.
 */

/** A tap that follows another at the same place within this time is its second half. */
const DOUBLE_TAP = 400
/** What a tap does comes this much later at most: a tablet may be slow, or an answer. */
const LATE = 1000
/** Whoever still taps there after this long has seen what has come, and means it. */
const SEEN = 1000
/** A finger doesn't meet the same point twice. */
const REACH = 32

let place = { x: 0, y: 0 }
let tappedAt = -LATE
const sinceTap = () => performance.now() - tappedAt
let isStillThere = () => true
const isThere = ({ clientX, clientY }: MouseEvent) =>
  Math.abs(clientX - place.x) <= REACH && Math.abs(clientY - place.y) <= REACH

let changedAt = 0
/** Taps that were made there before are none. */
let droppedUntil = 0
/** Lies there meanwhile: nothing below answers to a mouse. */
const cover = document.createElement('div')
let isFinger = false
let uncovering: ReturnType<typeof setTimeout> | undefined

/** To be called by what may open beside its button, where nothing hides it: the second tap would close it again. */
export function dropSecondTap() {
  changes.disconnect()
  if (sinceTap() > LATE) return
  const now = performance.now()
  if (now > droppedUntil) changedAt = now
  droppedUntil = Math.min(now + DOUBLE_TAP, changedAt + SEEN)
  if (isFinger) return
  const [left, top, size] = [place.x - REACH, place.y - REACH, 2 * REACH].map((length) => `${length}px`)
  Object.assign(cover.style, { position: 'fixed', zIndex: 100000, left, top, width: size, height: size })
  document.body.append(cover)
  clearTimeout(uncovering)
  uncovering = setTimeout(() => cover.remove(), droppedUntil - now)
}
const changes = new MutationObserver(() => {
  if (sinceTap() > LATE || !isStillThere()) dropSecondTap()
})

/** What opens something beside itself and closes it again, the kits' drop-downs among them. */
const TOGGLES = '[aria-expanded], .el-select, .el-cascader, .van-popover__wrapper'

function noteTap({ target, detail, clientX, clientY }: MouseEvent) {
  if (!detail) return
  tappedAt = performance.now()
  place = { x: clientX, y: clientY }
  if ((target as Element).closest(TOGGLES)) return dropSecondTap()
  isStillThere = lookAt(clientX, clientY)
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
}

/** Whoever presses something else, scrolls or swipes means what they press here afterwards. */
function forget() {
  changes.disconnect()
  cover.remove()
  droppedUntil = 0
}

let isSecond = false
/** A finger's press makes a mouse's as well, once it has left and was no swipe. Only keypads count it from the beginning. */
function take(event: MouseEvent) {
  const { type, target, timeStamp, detail } = event
  if (type === 'pointerdown' || type === 'mousedown')
    // By when it was made: a slow tablet comes to it later.
    isSecond = target === cover || (timeStamp < droppedUntil && isThere(event))
  // Keys press buttons too, nowhere.
  if (!isSecond || (type === 'click' && !detail)) return
  event.stopImmediatePropagation()
  if (type === 'pointerdown') return
  // Nor does a field lose the focus.
  event.preventDefault()
  if (type !== 'mousedown') return
  tappedAt = performance.now()
  dropSecondTap()
}

export function listenToTaps() {
  window.addEventListener('pointerdown', ({ pointerType }) => void (isFinger = pointerType === 'touch'), true)
  for (const name of ['pointerdown', 'mousedown', 'mouseup', 'click'] as const)
    window.addEventListener(name, take, true)
  window.addEventListener('pointerup', (event) => void (isThere(event) || forget()), true)
  for (const name of ['pointercancel', 'wheel']) window.addEventListener(name, forget, { capture: true, passive: true })
  window.addEventListener('click', noteTap, true)
}

/** For what this doesn't reach, as the container's own messages: it comes when a double tap would be over. */
export function afterDoubleTap(show: () => void) {
  const left = DOUBLE_TAP - sinceTap()
  if (left > 0) setTimeout(afterDoubleTap, left, show)
  else show()
}
