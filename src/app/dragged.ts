/** A finger never rests quite still, in px. */
const STILL = 10

/** A press that has gone further than a finger trembles is no tap. */
export const isDragged = (from: { x: number; y: number }, { clientX, clientY }: MouseEvent) =>
  Math.hypot(clientX - from.x, clientY - from.y) > STILL
