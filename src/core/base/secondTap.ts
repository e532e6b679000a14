/** As long after a tap, another at the same place is still the second half of a double one. */
const DOUBLE_TAP = 400
/** A finger doesn't meet the same point twice. */
const REACH = 32
/** Who taps on hasn't read yet what has come; after this long, they have. */
const LONGEST = 1000

/** The kits' own drop-downs tell nobody that they open and close. */
const TOGGLES = '.el-select, .el-cascader, .van-popover__wrapper'
const DROP_DOWNS = '.el-popper, .van-popover'

let last = { x: 0, y: 0, time: -DOUBLE_TAP }

interface Shield {
  x: number
  y: number
  /** Taps count by when they were made: a slow tablet comes to them later. */
  until: number
  longest: number
  /** Nothing below answers to a mouse meanwhile. */
  cover: HTMLElement
}
let shield: Shield | undefined
/** What the latest second tap has met, until another press begins there. */
let met: Shield | undefined
/** A slow PC takes a cover away late: a mouse has met it, and browsers make no click of that. */
let isMissed = false

const isNear = (one: { x: number; y: number }, { clientX, clientY }: MouseEvent | Touch) =>
  Math.abs(clientX - one.x) <= REACH && Math.abs(clientY - one.y) <= REACH

/** Nobody hears of a second tap: it would press a button, close a drop-down, or take the focus from a field. */
function holdBack(event: MouseEvent | TouchEvent) {
  const place = 'changedTouches' in event ? event.changedTouches[0]! : event
  if (!met || !isNear(met, place)) return false
  event.stopImmediatePropagation()
  if (event.type === 'mousedown' || event.type === 'click') event.preventDefault()
  return true
}

function begin(event: PointerEvent) {
  isMissed = false
  if (shield && event.timeStamp < shield.until && isNear(shield, event)) met = shield
  else {
    // Another finger may be down before this one's tap is over.
    if (met && isNear(met, event)) met = undefined
    isMissed = event.target === shield?.cover && event.pointerType === 'mouse' && !event.button
    // Whoever has pressed something else meanwhile means what they press here afterwards.
    shield?.cover.remove()
    shield = undefined
  }
  holdBack(event)
}

function end(event: MouseEvent) {
  if (holdBack(event) || !isMissed) return
  isMissed = false
  const below = document.elementFromPoint(event.clientX, event.clientY) as HTMLElement | null
  below?.focus()
  below?.dispatchEvent(new MouseEvent('click', event))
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

function take(event: MouseEvent) {
  const { clientX: x, clientY: y, detail, timeStamp: time, target } = event
  // Keys press buttons too, nowhere.
  if (!detail) return
  last = { x, y, time }
  if (holdBack(event)) return void (met!.until = Math.min(time + DOUBLE_TAP, met!.longest))
  if ((target as Element).closest(TOGGLES)) dropSecondTap()
  const dropDown = (target as Element).closest(DROP_DOWNS)
  if (dropDown) dropSecondTapOnceGone(dropDown)
}

export function listenToTaps() {
  window.addEventListener('pointerdown', begin, true)
  for (const name of ['touchstart', 'touchend', 'mousedown'] as const) window.addEventListener(name, holdBack, true)
  window.addEventListener('mouseup', end, true)
  window.addEventListener('click', take, true)
}

/** For what no shield covers, as the container's own messages: it comes when a double tap would be over. */
export function afterDoubleTap(show: () => void) {
  const left = DOUBLE_TAP - (performance.now() - last.time)
  if (left > 0) setTimeout(() => afterDoubleTap(show), left)
  else show()
}

/**
 * A popup comes or goes: where the tap that did it has met a button, there may be another now. A double tap presses
 * the first alone, and so do three. Rows go one after another, under taps that are all meant: `isRow`.
 */
export function dropSecondTap(isRow = false) {
  const { x, y, time } = last
  const until = time + DOUBLE_TAP
  const cover = document.createElement('div')
  const place = { left: `${x - REACH}px`, top: `${y - REACH}px`, width: `${2 * REACH}px` }
  Object.assign(cover.style, { position: 'fixed', zIndex: '100000', ...place, height: place.width })
  shield?.cover.remove()
  shield = { x, y, until, longest: isRow ? until : time + LONGEST, cover }
  stand(shield)
}

function stand(one: Shield) {
  const left = one.until - performance.now()
  if (left <= 0 || one !== shield) return one.cover.remove()
  if (!one.cover.isConnected) document.body.append(one.cover)
  setTimeout(() => stand(one), left)
}
