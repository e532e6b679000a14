/** How far a finger trembles while it taps, in pixels. */
const TREMBLING = 4

interface Steps {
  /** How far the pointer is from where it began. */
  moved: (right: number, down: number) => void
  /** Once a pointer that has moved is lifted. */
  ended: () => void
}

/** Follows a finger or the mouse from the press on an element to its release, wherever it goes. */
export function followPointer(press: PointerEvent, { moved, ended }: Steps) {
  if (press.button || !press.isPrimary) return
  const target = press.currentTarget as HTMLElement
  target.setPointerCapture(press.pointerId)
  let isMoving = false

  const move = ({ clientX, clientY }: PointerEvent) => {
    const [right, down] = [clientX - press.clientX, clientY - press.clientY]
    isMoving ||= Math.hypot(right, down) > TREMBLING
    if (isMoving) moved(right, down)
  }
  const release = () => {
    target.removeEventListener('pointermove', move)
    target.removeEventListener('pointerup', release)
    target.removeEventListener('pointercancel', release)
    if (isMoving) ended()
  }
  target.addEventListener('pointermove', move)
  target.addEventListener('pointerup', release)
  target.addEventListener('pointercancel', release)
}
