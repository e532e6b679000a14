/*
 * A finger's tap is for what it came down on. Browsers give it to whatever lies there when it leaves: a row has arrived
 * above meanwhile, or a popup has opened. Such a tap counts for nothing, as a mouse's does by itself.
 */

/** The latest press of each: with two thumbs, another is pressed before the first is let go. */
const presses = new WeakMap<EventTarget, PointerEvent>()

window.addEventListener('pointerdown', (event) => void presses.set(event.target!, event), true)
window.addEventListener(
  'touchend',
  (event) => {
    const pressed = event.target as Element
    const press = presses.get(pressed)
    // Not where it has left: a finger rolls a little.
    const isThere = !press || pressed.contains(document.elementFromPoint(press.clientX, press.clientY))
    if (!isThere && event.cancelable) event.preventDefault()
  },
  true
)

/** A tap beside a popup closes it: not before anybody has seen it. */
const NEW_COVERS = '.van-overlay[class*=-enter-active], .el-overlay[class*=-enter-active] > *'
window.addEventListener(
  'click',
  (event) => void ((event.target as Element).matches(NEW_COVERS) && event.stopImmediatePropagation()),
  true
)
