import type { CSSProperties } from 'vue'
import { shownText, type CanvasElement } from '@/core/trade/labels/canvas'
import { textSizeOf, turnsAboutCorner } from '@/core/trade/labels/geometry'

/** Where an element stands on the label. */
export function boxStyle(element: CanvasElement): CSSProperties {
  const { left, top, width, height, angle } = element
  return {
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
    ...(angle && { transform: `rotate(${angle}deg)`, transformOrigin: turnsAboutCorner(element) ? '0 0' : 'center' })
  }
}

/** Chinese browsers write nothing smaller; what is to be smaller is scaled down. */
const SMALLEST = 12
const scaleOf = ({ textSize }: CanvasElement) => Math.min(textSizeOf(textSize).px / SMALLEST, 1)

export function textStyle(element: CanvasElement) {
  const scale = scaleOf(element)
  return {
    width: `${element.width / scale}px`,
    fontSize: `${textSizeOf(element.textSize).px / scale}px`,
    lineHeight: '1.5',
    textAlign: (element.align ?? 'LEFT').toLowerCase() as 'left' | 'center' | 'right',
    whiteSpace: 'pre-wrap',
    lineBreak: 'anywhere',
    transform: scale < 1 ? `scale(${scale})` : 'none',
    transformOrigin: '0 0'
  } as const
}

/** An empty text can still be seen while it is being designed. */
export const designedText = (element: CanvasElement) => shownText(element) || '文本'

let probe: HTMLElement | undefined
/** How high a text becomes in the width that it has. */
export function heightOfText(element: CanvasElement) {
  probe ??= document.createElement('div')
  Object.assign(probe.style, textStyle(element), { position: 'absolute', visibility: 'hidden' })
  probe.textContent = designedText(element)
  document.body.append(probe)
  const height = probe.offsetHeight * scaleOf(element)
  probe.remove()
  return height
}
