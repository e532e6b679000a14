import { lookAt } from './tapInPlace'

/*
 * Many hands tap everything twice. Where the first tap has opened, closed or moved something, the second meets what nobody
 * has seen there yet. So an invisible cover comes to lie on that place, and takes what is tapped there until nobody has done
 * so for a moment. Everything else can be pressed at once.
 */

/** A tap that follows another at the same place within this time is its second half. */
const DOUBLE_TAP = 400
/** What a tap does comes this much later at most: a tablet may be slow, or an answer. */
const LATE = 1000
/** Whoever still taps there after this long has seen what has come, and means it. */
const SEEN = 1000
/** A finger doesn't meet the same point twice. */
const REACH = 32

let tappedAt = -LATE
const sinceTap = () => performance.now() - tappedAt
let isStillThere = () => true

const cover = document.createElement('div')
// The window hears nothing of a finger whose cover has gone meanwhile: its tap would go to what lies there now.
cover.ontouchend = (event) => event.preventDefault()
let coveredAt = 0
let uncovering: ReturnType<typeof setTimeout> | undefined

/** To be called by what may open beside its button, where nothing hides it: the second tap would close it again. */
export function dropSecondTap() {
  changes.disconnect()
  if (sinceTap() > LATE) return
  // One that is being pressed has to stay: it wouldn't get the rest of the press.
  if (!cover.isConnected) {
    document.body.append(cover)
    coveredAt = performance.now()
  }
  clearTimeout(uncovering)
  uncovering = setTimeout(() => cover.remove(), Math.min(DOUBLE_TAP, coveredAt + SEEN - performance.now()))
}
const changes = new MutationObserver(() => {
  if (sinceTap() > LATE || !isStillThere()) dropSecondTap()
})

/** What opens something beside itself and closes it again, the kits' drop-downs among them. */
const TOGGLES = '[aria-expanded], .el-select, .el-cascader, .van-popover__wrapper'

function noteTap({ target, detail, clientX, clientY }: MouseEvent) {
  // Keys press buttons too, nowhere.
  if (!detail) return
  tappedAt = performance.now()
  const size = `${2 * REACH}px`
  cover.style.cssText = `position: fixed; z-index: 100000; left: ${clientX - REACH}px; top: ${clientY - REACH}px; width: ${size}; height: ${size}`
  if ((target as Element).closest(TOGGLES)) return dropSecondTap()
  isStillThere = lookAt(clientX, clientY)
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
}

/** Whoever presses something else or turns the wheel means what they press here afterwards. */
function forget() {
  changes.disconnect()
  cover.remove()
}

/** What begins on the cover is nobody else's business until it ends. */
const PRESS = 'pointerdown pointermove pointerup touchstart touchmove touchend mousedown mouseup click'

function take(event: Event) {
  const isBeginning = event.type === 'pointerdown'
  if (event.target !== cover) return void (isBeginning && forget())
  event.stopImmediatePropagation()
  // No tap follows, nor does a field lose the focus.
  if (event.type === 'mousedown' || event.type === 'touchend') event.preventDefault()
  if (!isBeginning) return
  tappedAt = performance.now()
  dropSecondTap()
}

export function listenToTaps() {
  for (const name of PRESS.split(' ')) window.addEventListener(name, take, true)
  window.addEventListener('wheel', forget, { capture: true, passive: true })
  window.addEventListener('click', noteTap, true)
}

/** For what no cover lies over, as the container's own messages: it comes when a double tap would be over. */
export function afterDoubleTap(show: () => void) {
  const left = DOUBLE_TAP - sinceTap()
  if (left > 0) setTimeout(afterDoubleTap, left, show)
  else show()
}
