/*
 * Many hands double-click everything. Where the first tap has opened or closed something, another button may lie under the
 * second: it counts for nothing. Whatever opens or closes says `dropSecondTap`, which puts a shield over the latest tap.
 */

/** As long after a tap, another at the same place is still the second half of a double one. */
const DOUBLE_TAP = 400
/** Who taps on hasn't read yet what has come; after this long, they have. */
const TAPPING_ON = 1000
/** A finger doesn't meet the same point twice. */
const REACH = 32

type Tap = Pick<MouseEvent, 'clientX' | 'clientY' | 'timeStamp'>
let latest: Tap = { clientX: 0, clientY: 0, timeStamp: -DOUBLE_TAP }

interface Shield {
  over: Tap
  /** Taps count by when they were made: a slow tablet comes to them later. */
  until: number
  untilAtMost: number
  /** Lies there meanwhile: nothing below answers to a mouse, and browser tests wait for it to go. */
  cover: HTMLElement
}
let shield: Shield | undefined
/** The press of a second tap: nobody hears of its other events either. */
let dropped: PointerEvent | undefined

const isNear = (one: Tap, { clientX, clientY }: MouseEvent | Touch) =>
  Math.abs(clientX - one.clientX) <= REACH && Math.abs(clientY - one.clientY) <= REACH

/** A second tap would press a button, close a drop-down, or take the focus from a field. */
function isDropped(event: MouseEvent | TouchEvent) {
  if (!dropped || !isNear(dropped, 'changedTouches' in event ? event.changedTouches[0]! : event)) return false
  event.stopImmediatePropagation()
  if (event.type === 'mousedown' || event.type === 'click') event.preventDefault()
  return true
}

function begin(event: PointerEvent) {
  const { timeStamp, target, isPrimary, pointerType, button } = event
  // Another finger may be down before the tap of the first is over.
  if (isPrimary || (dropped && isNear(dropped, event))) dropped = undefined
  if (shield && timeStamp < shield.until && isNear(shield.over, event)) {
    dropped = event
    shield.until = Math.min(timeStamp + DOUBLE_TAP, shield.untilAtMost)
    event.stopImmediatePropagation()
    return
  }
  if (target === shield?.cover && pointerType === 'mouse' && !button)
    window.addEventListener('mouseup', clickBelow, { capture: true, once: true })
  // Whoever has pressed something else meanwhile means what they press here afterwards.
  shield?.cover.remove()
  shield = undefined
}

/** A slow PC takes a cover away late: a mouse has pressed it, and browsers make no click of that. */
function clickBelow(event: MouseEvent) {
  const below = document.elementFromPoint(event.clientX, event.clientY) as HTMLElement | null
  below?.focus()
  below?.dispatchEvent(new MouseEvent('click', event))
}

/** The kits' own drop-downs tell nobody that they open and close. */
const TOGGLES = '.el-select, .el-cascader, .van-popover__wrapper'
const DROP_DOWNS = '.el-popper, .van-popover'

function take(event: MouseEvent) {
  // Keys press buttons too, nowhere.
  if (!event.detail) return
  latest = event
  if (isDropped(event)) return
  const target = event.target as Element
  if (target.closest(TOGGLES)) dropSecondTap()
  const dropDown = target.closest(DROP_DOWNS)
  if (dropDown) dropSecondTapOnceGone(dropDown)
}

function dropSecondTapOnceGone(dropDown: Element) {
  const changes = new MutationObserver(() => {
    if (dropDown.getClientRects().length) return
    changes.disconnect()
    dropSecondTap()
  })
  changes.observe(dropDown, { attributes: true })
  setTimeout(() => changes.disconnect(), DOUBLE_TAP)
}

export function listenToTaps() {
  window.addEventListener('pointerdown', begin, true)
  for (const name of ['touchstart', 'touchend', 'mousedown', 'mouseup'] as const)
    window.addEventListener(name, isDropped, true)
  window.addEventListener('click', take, true)
}

/**
 * A popup comes or goes: where the tap that did it has met a button, there may be another now. A double tap presses
 * the first alone, and so do three. Rows go one after another, under taps that are all meant: `isRow`.
 */
export function dropSecondTap(isRow = false) {
  const until = latest.timeStamp + DOUBLE_TAP
  const cover = document.createElement('div')
  const [left, top, width] = [latest.clientX - REACH, latest.clientY - REACH, 2 * REACH]
  cover.style.cssText = `position: fixed; z-index: 100000; left: ${left}px; top: ${top}px; width: ${width}px; height: ${width}px`
  shield?.cover.remove()
  shield = { over: latest, until, untilAtMost: isRow ? until : latest.timeStamp + TAPPING_ON, cover }
  document.body.append(cover)
  removeInTime(shield)
}

function removeInTime(one: Shield) {
  const left = one.until - performance.now()
  if (left > 0 && one === shield) setTimeout(removeInTime, left, one)
  else one.cover.remove()
}

/** For what no shield covers, as the container's own messages: it comes when a double tap would be over. */
export function afterDoubleTap(show: () => void) {
  const left = latest.timeStamp + DOUBLE_TAP - performance.now()
  if (left > 0) setTimeout(afterDoubleTap, left, show)
  else show()
}
