import { lookAt } from './tapInPlace'

/*
 * Many hands tap everything twice. The second tap would undo what the first has done, or do it again; and where the
 * first has opened, closed or moved something, it meets what nobody has seen there yet. So no tap counts at that place
 * until nobody has tapped there for a moment. Everything else can be pressed at once, and a finger that begins there
 * to swipe or scroll does so.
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

/** Where each tap counts, however quick: keypads, steppers, months, days that begin and end a range, enlarged pictures. */
const ALL_COUNT = '[data-taps=all], .van-stepper, .el-picker-panel__icon-btn, .van-calendar__day, .van-image-preview'
/** Pieces are added, pictures leafed through, elements moved and columns sorted the other way, as rows are removed. */
const QUICK = `[data-taps=quick], [aria-sort], ${ROWS}`
/** In other text fields a double click selects a word. */
const NO_TEXT = '[type=checkbox], [type=radio], .fake-input *, .el-select *, .el-cascader *'
const CONTROL = 'button, label, [role=checkbox], [role=switch], .fake-input, .el-select, .el-cascader'
/** What is tapped as one, wherever the finger meets it. */
const WHOLE = `${CONTROL}, [role=row]`

const wholeOf = (target: EventTarget | null) => (target as Element).closest(WHOLE) ?? (target as Element)
function pauseAfter(tapped: Element) {
  if (tapped.closest(ALL_COUNT) || (tapped.matches('input, textarea') && !tapped.matches(NO_TEXT))) return 0
  return tapped.closest(QUICK) ? NEXT_ROW : DOUBLE_TAP
}

let latest = { x: 0, y: 0, time: -LATE, isOnRow: false, isStillThere: () => true }
const sinceTap = () => performance.now() - latest.time
/** Where the latest press began, and by what. */
let press = { clientX: 0, clientY: 0, pointerType: '' }
const isFinger = () => press.pointerType === 'touch'
/** A tap moves less than this: what was dragged can be taken up again at once. */
const STILL = 16
/** What has just been tapped: the second half of a double tap would do the same again, or undo it. */
let done: { whole?: Element; until: number } = { until: 0 }

function noteTap({ target, detail, clientX: x, clientY: y }: MouseEvent) {
  if (!detail || Math.hypot(x - press.clientX, y - press.clientY) > STILL) return
  const tapped = target as Element
  const time = performance.now()
  latest = { x, y, time, isOnRow: Boolean(tapped.closest(ROWS)), isStillThere: lookAt(x, y) }
  done = { whole: wholeOf(tapped), until: time + pauseAfter(tapped) }
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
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
  if (!isFinger()) coverFor(droppedUntil - now)
}

/** Lies there meanwhile: nothing below answers to a mouse. A finger couldn't swipe from it. */
const cover = document.createElement('div')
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
    isSecond =
      target === cover ||
      (isThere(event) &&
        (timeStamp < droppedUntil ||
          (timeStamp < done.until && (wholeOf(target) === done.whole || !latest.isStillThere()))))
  // What changes from here on isn't the last tap's doing.
  if (type === 'pointerdown' && !isSecond) forget()
  // Keys press buttons too, nowhere.
  if (!isSecond || (type === 'click' && !detail)) return
  // A mouse's double click marks a word, to be copied, and reaches the field that its first half has missed.
  if (type === 'mousedown' && !isFinger() && target !== cover && !(target as Element).closest(CONTROL)) return
  event.stopImmediatePropagation()
  if (type === 'pointerdown') return
  // Nor does a field lose the focus.
  event.preventDefault()
  if (type !== 'mousedown') return
  latest.time = performance.now()
  dropSecondTap()
}

export function listenToTaps() {
  window.addEventListener('pointerdown', (event) => void (press = event), true)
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
