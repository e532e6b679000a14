import { lookAt } from './tapInPlace'

/*
 * Many hands tap everything twice. Where the first tap has opened, closed or moved something, the second meets what nobody
 * has seen there yet. So no tap counts at that place until nobody has tapped there for a moment. Everything else can be
 * pressed at once, and a finger that begins there to swipe or scroll does so.
 */

/** A tap that follows another at the same place within this time is its second half. */
const DOUBLE_TAP = 400
/** Rows are removed one after another, by taps that are all meant: those are slower than a double one. */
const NEXT_ROW = 200
const ROWS = '[data-rows]'
/** What a tap does comes this much later at most: a tablet may be slow, or an answer. */
const LATE = 1000
/** Whoever still taps there after this long has seen what has come, and means it. */
const SEEN = 1000
/** A finger doesn't meet the same point twice. */
const REACH = 32

/** What opens something beside itself and closes it again, the kits' drop-downs among them. */
const TOGGLES = '[aria-expanded], .el-select, .el-cascader, .van-popover__wrapper'

let latest = { x: 0, y: 0, time: -LATE, isOnRow: false, isStillThere: () => true }
const sinceTap = () => performance.now() - latest.time

function noteTap({ target, detail, clientX: x, clientY: y }: MouseEvent) {
  if (!detail) return
  const tapped = target as Element
  const isOnRow = Boolean(tapped.closest(ROWS))
  latest = { x, y, time: performance.now(), isOnRow, isStillThere: lookAt(x, y) }
  if (tapped.closest(TOGGLES)) dropSecondTap()
  else changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
}

const changes = new MutationObserver(() => {
  const { x, y, isOnRow, isStillThere } = latest
  if (sinceTap() <= LATE && isStillThere()) return
  const isNextRow = isOnRow && document.elementFromPoint(x, y)?.closest(ROWS)
  dropTaps(isNextRow ? NEXT_ROW : DOUBLE_TAP)
})

/** To be called by what may open beside its button, where nothing hides it: the second tap would close it again. */
export const dropSecondTap = () => dropTaps(DOUBLE_TAP)

let changedAt = 0
/** Taps that are made there before are none. */
let droppedUntil = 0
function dropTaps(pause: number) {
  changes.disconnect()
  if (sinceTap() > LATE) return
  const now = performance.now()
  if (now > droppedUntil) changedAt = now
  droppedUntil = Math.min(now + pause, changedAt + SEEN)
  if (!isFinger) coverFor(droppedUntil - now)
}

/** Lies there meanwhile: nothing below answers to a mouse. A finger couldn't swipe from it. */
const cover = document.createElement('div')
let isFinger = false
let uncovering: ReturnType<typeof setTimeout> | undefined
function coverFor(time: number) {
  const [left, top, size] = [latest.x - REACH, latest.y - REACH, 2 * REACH].map((length) => `${length}px`)
  Object.assign(cover.style, { position: 'fixed', zIndex: 100000, left, top, width: size, height: size })
  document.body.append(cover)
  clearTimeout(uncovering)
  uncovering = setTimeout(() => cover.remove(), time)
}

/** Whoever presses something else, scrolls or swipes means what they press here afterwards. */
function forget() {
  changes.disconnect()
  cover.remove()
  droppedUntil = 0
}

const isThere = ({ clientX, clientY }: MouseEvent) =>
  Math.abs(clientX - latest.x) <= REACH && Math.abs(clientY - latest.y) <= REACH

let isSecond = false
/** A finger's press makes a mouse's as well, once it has left and was no swipe. Only keypads count it from the beginning. */
function take(event: MouseEvent) {
  const { type, target, timeStamp, detail } = event
  if (type === 'pointerdown' || type === 'mousedown')
    // By when it was made: a slow tablet comes to it later.
    isSecond = target === cover || (timeStamp < droppedUntil && isThere(event))
  // What changes from here on isn't the last tap's doing.
  if (type === 'pointerdown' && !isSecond) forget()
  // Keys press buttons too, nowhere.
  if (!isSecond || (type === 'click' && !detail)) return
  event.stopImmediatePropagation()
  if (type === 'pointerdown') return
  // Nor does a field lose the focus.
  event.preventDefault()
  if (type !== 'mousedown') return
  latest.time = performance.now()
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
