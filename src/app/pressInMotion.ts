/*
 * A press counts for what it fell on, even where that has moved away before it ended: rows arrive above, a sheet slides.
 * Browsers give such a tap to whatever lies there by then, or to what both lie in. Where a popup has opened or closed
 * meanwhile, it counts for nothing.
 */

import { isDragged } from './dragged'

const LAYERS = '.van-popup, .van-overlay, .el-popper, .el-overlay'
/** A cover that is still coming up: nobody closes what they haven't seen. */
const UNSEEN = '.van-overlay[class*=-enter-active], .el-overlay[class*=-enter-active] > *'

interface Press {
  on: Element
  layer: Element | null
  isUnseen: boolean
  place: DOMRect
  x: number
  y: number
}
/** The latest two: with two thumbs, the second is down before the first has clicked. */
let presses: Press[] = []

const hasMoved = ({ on, place }: { on: Element; place: DOMRect }) => {
  const { x, y } = on.getBoundingClientRect()
  return x !== place.x || y !== place.y
}
/** False behind something that has opened since. */
function canBeReached(element: Element) {
  const { x, y, width, height } = element.getBoundingClientRect()
  return element.contains(document.elementFromPoint(x + width / 2, y + height / 2))
}

window.addEventListener(
  'pointerdown',
  ({ target, clientX: x, clientY: y }) => {
    if (!(target instanceof Element)) return
    const [layer, isUnseen] = [target.closest(LAYERS), target.matches(UNSEEN)]
    const press = { on: target, layer, isUnseen, place: target.getBoundingClientRect(), x, y }
    presses = [press, ...presses.slice(0, 1)]
  },
  true
)
window.addEventListener(
  'click',
  (event) => {
    if (!event.isTrusted || !event.detail) return
    const begun = presses.find((press) => !isDragged(press, event)) ?? presses[0]
    if (!begun) return
    // Swipes leave theirs behind, and a label's click has one of its field after it, without a press.
    presses = presses.slice(0, presses.indexOf(begun))
    const { clientX, clientY, detail, view } = event
    const target = event.target as Element
    const isElsewhere = !begun.on.contains(target) && !isDragged(begun, event)
    const isOvertaken = isElsewhere && hasMoved(begun) && canBeReached(begun.on)
    // What has opened or closed since isn't what was pressed.
    const isForNothing = begun.isUnseen || (!isOvertaken && begun.layer !== target.closest(LAYERS))
    if (!isOvertaken && !isForNothing) return
    event.stopImmediatePropagation()
    event.preventDefault()
    if (isForNothing) return
    const meant = { bubbles: true, cancelable: true, composed: true, clientX, clientY, detail, view }
    begun.on.dispatchEvent(new MouseEvent('click', meant))
  },
  true
)
