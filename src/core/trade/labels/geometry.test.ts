/*
 * Checks the conversions between millimetres, printer sizes and canvas pixels, and the boxes that
 * turned elements cover.
 */
import { expect, test } from 'vitest'
import { barcodeLevel, fitScale, mmToPx, pxTomm, textSizeOf, textStepOf, visualBox, type Angle } from './geometry'

// 2.5 mm are 10 pixels, rounded up to 12 and read back as 3 mm. Rounding up takes -10 to -8,
// towards zero.
test.each([
  [10, 40, 10],
  [2.5, 12, 3],
  [0.2, 0, 0],
  [-2.5, -8, -2]
])('%d mm are %d pixels, which are %d mm', (mm, px, back) => {
  expect(mmToPx(mm)).toBe(px)
  expect(pxTomm(px)).toBe(back)
})

test('every text size is known again by its font and magnification; others count as the nearest', () => {
  for (let step = 1; step <= 9; step++) {
    const { font, times } = textSizeOf(step)
    expect(textStepOf(font, `MUL_${times}`)).toBe(step)
  }
  // The small font has no size magnified three times; it counts as size 4, whose 24 pixels equal 3
  // × 8.
  expect(textStepOf('SIMPLIFIED_CHINESE_16', 'MUL_3')).toBe(4)
  expect(textStepOf()).toBe(7)
})

test.each([
  ['CODE128', 124, 2],
  ['CODE128', 120, 1],
  ['CODE128', 20, 1],
  ['CODE128', 300, 4],
  ['EAN13', 288, 6]
] as const)('a %s of %d pixels has level %d', (format, width, level) => {
  expect(barcodeLevel(format, width)).toBe(level)
})

// The text keeps its middle at 130, 110, so a quarter turn covers 120 to 140 and 80 to 140. A bar
// code keeps its corner at 100, 100 instead.
test.each<[string, Angle, number[]]>([
  ['barcode', 0, [100, 100, 60, 20]],
  ['barcode', 90, [80, 100, 20, 60]],
  ['barcode', 180, [40, 80, 60, 20]],
  ['barcode', 270, [100, 40, 20, 60]],
  ['text', 180, [100, 100, 60, 20]],
  ['text', 90, [120, 80, 20, 60]],
  ['image', 270, [120, 80, 20, 60]]
])('a %s turned by %d degrees covers %j', (type, angle, [left, top, width, height]) => {
  const box = { type, angle, left: 100, top: 100, width: 60, height: 20 }
  expect(visualBox(box)).toEqual({ left, top, width, height })
})

test.each([
  [{ width: 160, height: 120 }, { width: 200, height: 200 }, 1.25],
  [{ width: 160, height: 240 }, { width: 180, height: 200 }, 200 / 240]
])('a label of %j fits into %j at %d', (label, area, scale) => {
  expect(fitScale(label, area).toNumber()).toBeCloseTo(scale, 10)
})
