/*
 * The mobile kit's popovers, pickers and carousels know fingers only. Here a mouse tells them of its presses as if it were
 * one. A PC may have a touch screen as well: what a finger does is left as it is.
 */

let isFinger = false
/** Where the press began: a finger's events stay with it. */
let pressed: Element | undefined

function tell(name: string, { clientX, clientY, pageX, pageY, screenX, screenY }: MouseEvent) {
  if (!pressed || pressed.closest('[data-no-touch-simulate]')) return
  const touch = { identifier: 1, target: pressed, clientX, clientY, pageX, pageY, screenX, screenY }
  const touches = name === 'touchend' ? [] : [touch]
  const event = new Event(name, { bubbles: true, cancelable: true, composed: true })
  pressed.dispatchEvent(Object.assign(event, { touches, targetTouches: touches, changedTouches: [touch] }))
}

window.addEventListener('pointerdown', ({ pointerType }) => void (isFinger = pointerType === 'touch'), true)
window.addEventListener(
  'mousedown',
  (event) => {
    // The mouse events that follow a finger's tap are no press of their own.
    pressed = isFinger ? undefined : (event.composedPath()[0] as Element)
    tell('touchstart', event)
  },
  true
)
window.addEventListener('mousemove', (event) => tell('touchmove', event), true)
window.addEventListener(
  'mouseup',
  (event) => {
    tell('touchend', event)
    pressed = undefined
  },
  true
)

// A finger that turns a carousel or draws a row aside makes no click, a mouse does: it would open what it has dragged.
let pressedAt = 0
document.addEventListener('mousedown', ({ clientX }) => void (pressedAt = clientX), true)
document.addEventListener(
  'click',
  (event) => {
    const dragged = event.detail > 0 && Math.abs(event.clientX - pressedAt) > 10
    if (dragged && (event.target as Element).closest('.van-swipe, .van-swipe-cell')) event.stopPropagation()
  },
  true
)
