// The mobile kit's pickers and carousels know fingers only.
import '@vant/touch-emulator'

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
