import { Decimal } from '@/core/base/money'
import type { BarcodeFormat } from './template'

/** The canvas has four pixels to the millimetre; elements lie on whole millimetres. */
export const GRID = 4

// "|| 0": a template must not hold "-0", which isn't the 0 that it was.
export const onGrid = (px: number) => Math.round(px / GRID) * GRID || 0
export const upToGrid = (px: number) => Math.ceil(px / GRID) * GRID || 0
export const mmToPx = (mm: number) => upToGrid(Math.trunc(mm * GRID))
export const pxTomm = (px: number) => Math.trunc(px / GRID) || 0

const [SMALL, LARGE] = ['SIMPLIFIED_CHINESE_16', 'SIMPLIFIED_CHINESE']
/** Sizes of text, the first is 1: a printer's font, how often it is magnified, and how high that is on the canvas. */
const TEXT_SIZES = [
  { font: SMALL, times: 1, px: 8 },
  { font: LARGE, times: 1, px: 12 },
  { font: SMALL, times: 2, px: 16 },
  { font: LARGE, times: 2, px: 24 },
  { font: SMALL, times: 4, px: 32 },
  { font: LARGE, times: 3, px: 36 },
  { font: SMALL, times: 5, px: 40 },
  { font: LARGE, times: 4, px: 48 },
  { font: LARGE, times: 5, px: 60 }
] as const
export const LARGEST_TEXT = TEXT_SIZES.length
export const textSizeOf = (step: number) => TEXT_SIZES[Math.min(Math.max(step, 1), LARGEST_TEXT) - 1]!

/** The size that comes nearest; fonts that were never offered count as the small one. */
export function textStepOf(font?: string, magnification?: string) {
  const times = Number(/^MUL_([1-4])$/.exec(magnification ?? '')?.[1] ?? 5)
  return (font === LARGE ? [2, 4, 6, 8, 9] : [1, 3, 4, 5, 7])[times - 1]!
}

/** How wide a bar code can be: its thinnest bar is one dot of the printer, two dots, and so on. */
export const BARCODE_WIDTHS: Record<BarcodeFormat, readonly number[]> = {
  CODE128: [64, 124, 184, 248],
  EAN13: [48, 96, 144, 192, 240, 288]
}
/** The level of a width; one between two levels counts as the lower. */
export const barcodeLevel = (format: BarcodeFormat, width: number) =>
  Math.max(BARCODE_WIDTHS[format].filter((level) => level <= width).length, 1)
export function barcodeWidth(format: BarcodeFormat, level: number) {
  const widths = BARCODE_WIDTHS[format]
  return widths[Math.min(Math.max(level, 1), widths.length) - 1]!
}
/** The line of digits below the bars. */
export const DIGITS_HEIGHT = 12

export interface Box {
  left: number
  top: number
  width: number
  height: number
}
export const ANGLES = [0, 90, 180, 270] as const
export type Angle = (typeof ANGLES)[number]
interface Turned extends Box {
  type: string
  angle: Angle
}

const TURNS: Record<Angle, [cos: number, sin: number]> = { 0: [1, 0], 90: [0, 1], 180: [-1, 0], 270: [0, -1] }
/** Where a movement goes that began on the paper and is meant inside a box that is turned by so much. */
export function turnedBy(angle: Angle, x: number, y: number) {
  const [cos, sin] = TURNS[angle]
  return { x: x * cos - y * sin || 0, y: x * sin + y * cos || 0 }
}
/** Bar codes turn about the corner where they begin, everything else about its middle. */
export const turnsAboutCorner = ({ type }: { type: string }) => type === 'barcode'

/** Where the corner is at which a turned element begins. */
export function startCorner(element: Turned) {
  const { left, top, width, height, angle } = element
  if (turnsAboutCorner(element)) return { x: left, y: top }
  const toCorner = turnedBy(angle, -width / 2, -height / 2)
  return { x: left + width / 2 + toCorner.x, y: top + height / 2 + toCorner.y }
}

/** What a turned element covers. */
export function visualBox(element: Turned): Box {
  const { width, height, angle } = element
  const from = startCorner(element)
  const across = turnedBy(angle, width, height)
  return {
    left: Math.min(from.x, from.x + across.x),
    top: Math.min(from.y, from.y + across.y),
    width: Math.abs(across.x),
    height: Math.abs(across.y)
  }
}

interface Size {
  width: number
  height: number
}
/** By how much a label is enlarged to fill an area in one direction, less a margin, and fit in the other. */
export function fitScale(label: Size, area: Size, margin = 0) {
  const isWider = new Decimal(label.width).div(label.height).gt(new Decimal(area.width).div(area.height))
  const side = isWider ? 'width' : 'height'
  return new Decimal(area[side]).minus(margin).div(label[side])
}
