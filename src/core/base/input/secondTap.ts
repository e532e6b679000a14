import { lookAt } from './tapInPlace'

/*
 * Many hands tap everything twice. The second tap would undo what the first has done, or do it again: so a button that is
 * tapped twice is clicked once. And where the first has opened, closed or moved something, the second meets what nobody has
 * seen there yet: there no tap counts until nobody has tapped there for a moment. Everything else can be pressed at once,
 * and a finger that begins there to swipe or scroll does so.
 */

/** A tap that follows another at the same place within this time is its second half. */
const DOUBLE_TAP = 400
/** Rows are removed by taps that are all meant, three in a second: a double one is quicker. */
const QUICK_TAP = 300
const ROWS = '[data-rows]'
const QUICK = `[data-taps=quick], ${ROWS}`
/** Where each tap counts, however quick: keypads, + and −, goods, months, the day that begins a range. */
const ALL_COUNT = '[data-taps=all], .van-stepper, .el-picker-panel__icon-btn, .lh-calendar--begins .van-calendar__day'
/** So it does on a header, where the next sorts the other way round. A button that stands in one is like any other. */
const isSorting = (target: Element) => Boolean(target.closest('button, [aria-sort]')?.matches('[aria-sort]'))
/** What a tap does comes this much later at most: a tablet may be slow, or an answer. */
const LATE = 1000
/** Whoever still taps there after this long has seen what has come, and means it. */
const SEEN = 1000
/** Who counts pieces looks up later: goods of several sizes open a sheet. */
const SEEN_COUNTING = 3000
/** A finger doesn't meet the same point twice. */
const REACH = 32

/** What is tapped as one, wherever the finger meets it. The kits' drop-downs have a field within. */
const CONTROL = 'button, a, label, li, [role=row], [tabindex]:not(input)'
/** Has no text that a double click could mark. */
const BUTTON = 'button, [role=checkbox], [role=radio], [role=switch], .el-select, .el-cascader'

let press = { timeStamp: 0, pointerType: '' }
const isFinger = () => press.pointerType === 'touch'
/** By the hand's clock. A slow tablet comes to it later, and may know of the next press before it comes to this one's click. */
const pressedAt = ({ timeStamp }: MouseEvent) => Math.min(press.timeStamp, timeStamp)

/** The latest tap that counted. */
let latest = {
  x: 0,
  y: 0,
  time: -LATE,
  pressedAt: 0,
  pause: 0,
  seen: SEEN,
  tapped: document.body as Element,
  isOnRow: false,
  isStillThere: () => true
}
const sinceTap = () => performance.now() - latest.time

function noteTap(event: MouseEvent) {
  const { detail, clientX: x, clientY: y } = event
  // A label's click makes another one, in its field.
  if (!detail || pressedAt(event) === latest.pressedAt) return
  const target = event.target as Element
  const isStillThere = lookAt(x, y)
  latest = {
    x,
    y,
    time: performance.now(),
    pressedAt: pressedAt(event),
    pause: target.closest(ALL_COUNT) || isSorting(target) ? 0 : target.closest(QUICK) ? QUICK_TAP : DOUBLE_TAP,
    seen: target.closest('button[data-taps=all]') ? SEEN_COUNTING : SEEN,
    tapped: target.closest(CONTROL) ?? target,
    isOnRow: Boolean(target.closest(ROWS)),
    // What has changed below the cover shows when it goes.
    isStillThere: () => cover.isConnected || isStillThere()
  }
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
}

const changes = new MutationObserver(() => {
  const { x, y, isOnRow, isStillThere } = latest
  if (sinceTap() <= LATE && isStillThere()) return
  // The next row has moved up: it's what the next tap is for.
  if (isOnRow && document.elementFromPoint(x, y)?.closest(ROWS)) return
  dropSecondTap()
})

let changedAt = 0
/** Taps that are made there before are none. */
let droppedUntil = 0
/** Called by what opens or closes, too, where a change can't be seen from here. */
export function dropSecondTap() {
  changes.disconnect()
  if (sinceTap() > LATE) return
  const now = performance.now()
  if (now > droppedUntil) changedAt = now
  droppedUntil = Math.min(now + DOUBLE_TAP, changedAt + latest.seen)
  if (!isFinger()) coverFor(droppedUntil - now)
}

/** Lies there meanwhile: nothing below answers to a mouse. A finger couldn't swipe from it. */
const cover = document.createElement('div')
let uncovering: ReturnType<typeof setTimeout> | undefined
function coverFor(time: number, { x, y }: { x: number; y: number } = latest, reach = REACH) {
  const [left, top, size] = [x - reach, y - reach, 2 * reach].map((length) => `${length}px`)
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
  latest.pause = 0
}

const isThere = ({ clientX, clientY }: MouseEvent) =>
  Math.abs(clientX - latest.x) <= REACH && Math.abs(clientY - latest.y) <= REACH

/**
 * again: the second half of a double tap. It's no click, but may begin to drag or to hold, or mark a word.
 * unseen: nobody has seen what lies there now. Nothing hears of such a press.
 */
let kind: 'meant' | 'again' | 'unseen' = 'meant'
function judge(event: MouseEvent) {
  const target = event.target as Element
  const time = pressedAt(event)
  const isSoon = isThere(event) && time < latest.pressedAt + latest.pause
  if (target === cover || (isThere(event) && time < droppedUntil) || (isSoon && !latest.isStillThere())) return 'unseen'
  // Another button beside the first is meant.
  const control = target.closest(CONTROL)
  return isSoon && (!control || control.contains(latest.tapped)) ? 'again' : 'meant'
}

/** A finger's press makes a mouse's as well, once it has left and was no swipe. Only keypads count it from the beginning. */
function begin(event: PointerEvent) {
  press = event
  kind = judge(event)
  if (kind === 'unseen') event.stopImmediatePropagation()
  // What changes from here on isn't the last tap's doing.
  if (kind === 'meant') forget()
  // Who drives the till by a program learns from the cover that the press has missed, and repeats it.
  if (kind === 'again' && !isFinger() && (event.target as Element).closest(BUTTON))
    coverFor(latest.pressedAt + latest.pause - performance.now(), event, 1)
}

function take(event: MouseEvent) {
  const { type, detail, target } = event
  if (type === 'mousedown') kind = judge(event)
  // A field keeps the focus, and Esc with it: the one in a drop-down, too.
  if (kind === 'again' && type === 'mousedown' && (target as Element).closest(BUTTON)) event.preventDefault()
  // Keys press buttons too, nowhere.
  if (type === 'click' ? !detail || kind === 'meant' : kind !== 'unseen') return
  event.stopImmediatePropagation()
  event.preventDefault()
  if (type !== 'mousedown' || pressedAt(event) > droppedUntil) return
  latest.time = performance.now()
  dropSecondTap()
}

export function listenToTaps() {
  window.addEventListener('pointerdown', begin, true)
  for (const name of ['mousedown', 'mouseup', 'click'] as const) window.addEventListener(name, take, true)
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
