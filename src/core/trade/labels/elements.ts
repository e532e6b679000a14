import { cloneDeep } from 'es-toolkit'
import { hasDigits, type CanvasElement } from './canvas'
import {
  ANGLES,
  barcodeLevel,
  barcodeWidth,
  BARCODE_WIDTHS,
  DIGITS_HEIGHT,
  GRID,
  LARGEST_TEXT,
  onGrid,
  startCorner,
  textSizeOf,
  turnedBy,
  type Box
} from './geometry'
import type { BarcodeFormat, DataItem } from './template'

/*
 * What the designer does to a label: each function takes the list of elements and gives the next one. Elements that
 * stay as they are stay the same objects.
 */

export type Elements = readonly CanvasElement[]
/** How high a text becomes in its width; only the screen knows. */
export type Measure = (text: CanvasElement) => number
interface Paper {
  width: number
  height: number
}

const clamp = (value: number, from = -Infinity, to = Infinity) => Math.min(Math.max(value, from), to)
const changeSelected = (elements: Elements, change: (element: CanvasElement) => CanvasElement) =>
  elements.map((element) => (element.selected ? change(element) : element))
const isSelected = ({ selected }: CanvasElement) => Boolean(selected)

/** A text is as high as its words need, and never narrower than one of them. */
export function measured(element: CanvasElement, heightOf: Measure): CanvasElement {
  if (element.type !== 'text') return element
  const minWidth = textSizeOf(element.textSize).px
  const wide = { ...element, minWidth, width: Math.max(element.width, minWidth) }
  return { ...wide, height: heightOf(wide) }
}

const freshId = (elements: Elements, now: number) => {
  let id = now
  while (elements.some((element) => element.id === id)) id++
  return id
}

const COMMON = { left: 0, top: 0, angle: 0, textSize: 2 } as const
const SQUARE = { minWidth: 20, maxWidth: 440, minHeight: 20, maxHeight: 440 }
const barcodeLimits = (codeType: BarcodeFormat) => {
  const widths = BARCODE_WIDTHS[codeType]
  return { minWidth: widths[0], maxWidth: widths.at(-1) }
}
/** What each kind begins as. */
export const FRESH = {
  text: { ...COMMON, type: 'text', text: '', align: 'LEFT', paramList: [], width: 36, height: 18, minWidth: 12 },
  barcode: {
    ...COMMON,
    type: 'barcode',
    codeType: 'CODE128',
    readabel: 'EANBEL',
    param: 'barCode',
    text: '条码',
    ...barcodeLimits('CODE128'),
    width: 64,
    height: DIGITS_HEIGHT + 20,
    minHeight: DIGITS_HEIGHT + 8,
    maxHeight: DIGITS_HEIGHT + 400
  },
  qrcode: { ...COMMON, ...SQUARE, type: 'qrcode', text: '12345678', width: 100, height: 100 },
  image: { ...COMMON, ...SQUARE, type: 'image', text: '', width: 40, height: 40 }
} satisfies Record<string, Omit<CanvasElement, 'id'>>

export const selectOnly = (elements: Elements, id?: number) =>
  elements.map((element) =>
    isSelected(element) === (element.id === id) ? element : { ...element, selected: element.id === id }
  )
export const toggle = (elements: Elements, id: number) =>
  elements.map((element) => (element.id === id ? { ...element, selected: !element.selected } : element))
export const selectAll = (elements: Elements) => {
  const selected = !elements.every(isSelected)
  return elements.map((element) => ({ ...element, selected }))
}

export const add = (elements: Elements, fresh: Omit<CanvasElement, 'id'>, now: number) => [
  ...selectOnly(elements),
  { ...fresh, id: freshId(elements, now), selected: true }
]
export const remove = (elements: Elements, id?: number) =>
  elements.filter((element) => (id === undefined ? !element.selected : element.id !== id))

export function copy(elements: Elements, now: number): Elements {
  let copied = selectOnly(elements)
  for (const element of elements.filter(isSelected)) {
    const { left, top } = element
    const place = { left: left + 10, top: top + 10 }
    copied = [...copied, { ...cloneDeep(element), ...place, id: freshId(copied, now) }]
  }
  return copied
}

/** A quarter turn. QR codes are read from every side. */
export const rotate = (elements: Elements) =>
  changeSelected(elements, (element) => {
    const angle = ANGLES[(ANGLES.indexOf(element.angle) + 1) % ANGLES.length]!
    return element.type === 'qrcode' ? element : { ...element, angle }
  })

export function setTextSize(elements: Elements, wanted: number, heightOf: Measure) {
  const textSize = clamp(wanted, 1, LARGEST_TEXT)
  return changeSelected(elements, (element) =>
    element.type === 'text' ? measured({ ...element, textSize }, heightOf) : element
  )
}

/** One step larger or smaller. Texts all take the size that follows the given one. */
export function enlarge(elements: Elements, step: 1 | -1, textSize: number, heightOf: Measure) {
  return changeSelected(setTextSize(elements, textSize + step, heightOf), (element) => {
    const { type, codeType = 'CODE128', width, height, minWidth, maxWidth, minHeight, maxHeight } = element
    if (type === 'text') return element
    if (type === 'barcode') {
      const level = barcodeLevel(codeType, width) + step
      const bars = clamp(height + step * GRID, minHeight, maxHeight)
      return { ...element, width: barcodeWidth(codeType, level), height: bars }
    }
    const wide = clamp(width + step * GRID, minWidth, maxWidth)
    return { ...element, width: wide, height: (wide * height) / width }
  })
}

/** Bar codes stay on the paper: the part that lies beside it can't be read. */
const keptOn = ({ width, height }: Paper, element: CanvasElement) =>
  element.type === 'barcode'
    ? { ...element, left: clamp(element.left, 0, width - 1), top: clamp(element.top, 0, height - 1) }
    : element

export const nudge = (elements: Elements, right: number, down: number, paper: Paper) =>
  changeSelected(elements, (element) => {
    const { left, top } = element
    return keptOn(paper, { ...element, left: left + right * GRID, top: top + down * GRID })
  })

/** While several are chosen, the others go along. */
export function drag(elements: Elements, id: number, to: { left: number; top: number }, isMultiple: boolean) {
  const dragged = elements.find((element) => element.id === id)
  if (!dragged) return elements
  const [right, down] = [onGrid(to.left) - dragged.left, onGrid(to.top) - dragged.top]
  if (!right && !down && dragged.selected) return elements
  return elements.map((element) => {
    const goes = element.id === id || (isMultiple && element.selected)
    if (goes) return { ...element, left: element.left + right, top: element.top + down, selected: true }
    return element.selected ? { ...element, selected: false } : element
  })
}
export const endDrag = (elements: Elements, id: number, paper: Paper) =>
  elements.map((element) => (element.id === id ? keptOn(paper, element) : element))

/** The corner where it begins stays in its place, however the element is turned. */
export function resize(elements: Elements, id: number, to: Pick<Box, 'width' | 'height'>, heightOf: Measure): Elements {
  return elements.map((element) => {
    if (element.id !== id) return element
    const { minWidth = GRID, maxWidth, minHeight = GRID, maxHeight } = element
    const size = {
      width: clamp(onGrid(to.width), minWidth, maxWidth),
      height: clamp(onGrid(to.height), minHeight, maxHeight)
    }
    const resized = measured({ ...element, ...size }, heightOf)
    const [before, after] = [startCorner(element), startCorner(resized)]
    return { ...resized, left: element.left + before.x - after.x, top: element.top + before.y - after.y }
  })
}
/** Printers know a few widths of bars only. */
export const endResize = (elements: Elements, id: number) =>
  elements.map((element) => {
    if (element.id !== id || element.type !== 'barcode') return element
    const { codeType = 'CODE128', width } = element
    return { ...element, width: barcodeWidth(codeType, barcodeLevel(codeType, width)) }
  })
/** A movement on the paper, as wider and higher for an element that may be turned. */
export const growth = ({ angle }: CanvasElement, right: number, down: number) =>
  turnedBy(((360 - angle) % 360) as CanvasElement['angle'], right, down)

export function setBarcodeFormat(element: CanvasElement, codeType: BarcodeFormat): CanvasElement {
  const level = barcodeLevel(element.codeType ?? 'CODE128', element.width)
  return { ...element, codeType, ...barcodeLimits(codeType), width: barcodeWidth(codeType, level) }
}
export function setBarcodeStyle(element: CanvasElement, readabel: 'EANBEL' | 'DISABLE'): CanvasElement {
  const styled = { ...element, readabel }
  const minHeight = (hasDigits(styled) ? DIGITS_HEIGHT : 0) + 8
  return { ...styled, minHeight, height: Math.max(element.height, minHeight) }
}

/** Values of the goods for a text to show. */
export const setData = (element: CanvasElement, paramList: DataItem[]): CanvasElement => ({
  ...element,
  text: '',
  paramList,
  formerParams: [...(element.paramList ?? []), ...(element.formerParams ?? [])]
})
/** What a code shows: words or a code of its own, or a value of the goods. */
export const setContent = (element: CanvasElement, text: string): CanvasElement => ({
  ...setData(element, []),
  text,
  param: ''
})

/** Followed by the id of the member category whose price it is. */
export const MEMBER_PRICE = 'clientItemPrice_'
const MOST_MEMBER_PRICES = 5
/** Whether a label would show the prices of too many member categories with this one. */
export function tooManyPrices(elements: Elements, key: string, more: readonly string[] = []) {
  const keys = elements.flatMap(({ param = '', paramList }) => [param, ...(paramList ?? []).map((item) => item.param)])
  const used = new Set([...keys, ...more].filter((one) => one.includes(MEMBER_PRICE)))
  return key.includes(MEMBER_PRICE) && !used.has(key) && used.size >= MOST_MEMBER_PRICES
}
