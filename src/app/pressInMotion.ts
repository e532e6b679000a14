/*
 * A press counts for what it fell on, even where that has moved away before it ended: a sheet is still sliding in, rows
 * arrive above. Browsers give such a tap to whatever lies there by then, or to what both lie in.
 */

import { isDragged } from './dragged'

let press: { on: Element; place: DOMRect; x: number; y: number; isUnseen: boolean } | undefined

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
    press = undefined
    if (!(target instanceof Element)) return
    const isUnseen = target.matches('.van-overlay[class*=-enter-active]')
    press = { on: target, place: target.getBoundingClientRect(), x, y, isUnseen }
  },
  true
)
window.addEventListener(
  'click',
  (event) => {
    const begun = press
    if (!event.isTrusted || !event.detail || !begun) return
    press = undefined
    // A cover that was just coming up: nobody closes what they haven't seen.
    if (begun.isUnseen) {
      event.stopImmediatePropagation()
      event.preventDefault()
      return
    }
    const { clientX, clientY, detail, view } = event
    if (begun.on.contains(event.target as Node) || isDragged(begun, event)) return
    if (!hasMoved(begun) || !canBeReached(begun.on)) return
    event.stopImmediatePropagation()
    event.preventDefault()
    const meant = { bubbles: true, cancelable: true, composed: true, clientX, clientY, detail, view }
    begun.on.dispatchEvent(new MouseEvent('click', meant))
  },
  true
)
