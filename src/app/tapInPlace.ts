/*
 * A finger's tap is for what it came down on. Browsers give it to whatever lies there when it leaves: a row has arrived
 * above meanwhile, or a popup has opened. Such a tap counts for nothing.
 */

/** A tap beside a popup closes it: not before anybody has seen it. */
const NEW_COVERS = '.van-overlay[class*=-enter-active], .el-overlay[class*=-enter-active] > *'

export function keepTapsInPlace() {
  window.addEventListener(
    'pointerdown',
    ({ target, clientX, clientY }) => {
      // Not where it leaves: a finger rolls a little. Nor is it the target: a press close to a button is given to the button.
      // A button stays the same while its picture arrives.
      const lying = () => {
        const element = document.elementFromPoint(clientX, clientY)
        return element?.closest('button') ?? element
      }
      const before = lying()
      // It comes even where the element has gone. A property: the next press replaces it.
      ;(target as HTMLElement).ontouchend = (event) => {
        const now = lying()
        if (event.cancelable && !before?.contains(now) && !now?.contains(before)) event.preventDefault()
      }
    },
    true
  )

  window.addEventListener(
    'click',
    (event) => void ((event.target as Element).matches(NEW_COVERS) && event.stopImmediatePropagation()),
    true
  )
}
