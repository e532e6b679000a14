/*
 * A finger's tap is for what it came down on. Browsers give it to whatever lies there when it leaves: a row may have moved
 * up meanwhile, or a popup opened. Such a tap counts for nothing.
 */

/** Looks at what can be pressed at a place; the answer tells whether it still lies there. */
export function lookAt(x: number, y: number) {
  const lying = () => {
    const top = document.elementFromPoint(x, y) ?? document.body
    // A button stays the same while its picture arrives.
    return top.closest('button') ?? top
  }
  const before = lying()
  return () => {
    const now = lying()
    return before.contains(now) || now.contains(before)
  }
}

/** A tap beside a popup closes it: not before anybody has seen it. */
const NEW_OVERLAYS = '.van-overlay[class*=-enter-active], .el-overlay[class*=-enter-active] > *'

function keepInPlace(event: PointerEvent) {
  const target = event.target as HTMLElement
  // Not where it leaves: a finger rolls a little.
  const isStillThere = lookAt(event.clientX, event.clientY)
  // A property: the next press replaces it. Where the target has gone, nobody above it hears of the finger.
  target.ontouchend = (end) => {
    // Whoever presses beside a popup that is closing means what they see there.
    if (end.cancelable && !target.matches('.van-overlay') && !isStillThere()) end.preventDefault()
  }
}

export function keepTapsInPlace() {
  window.addEventListener('pointerdown', keepInPlace, true)
  window.addEventListener(
    'click',
    (event) => void ((event.target as Element).matches(NEW_OVERLAYS) && event.stopImmediatePropagation()),
    true
  )
}
