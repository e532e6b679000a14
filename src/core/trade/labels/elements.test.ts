/*
 * Builds small labels by hand, runs the functions that turn one list of elements into the next,
 * and compares only the properties that matter. The same elements serve for arranging several at
 * once, and plain strings stand for states of the undo history. Sizes and places are canvas pixels
 * on a grid of four, so the expected numbers follow from rounding to that grid and from each
 * kind's limits.
 */
import { expect, test } from 'vitest'
import { ARRANGEMENTS, arrange } from './arrange'
import type { CanvasElement } from './canvas'
import * as change from './elements'
import { begin, canGo, go, record } from './history'

/**
 * Takes the place of the screen's measurement: ten pixels for each step of text size, so size 3
 * gives a height of 30.
 */
const heightOf = ({ textSize }: CanvasElement) => textSize * 10
const paper = { width: 160, height: 120 }
/**
 * Elements are chosen unless a test says otherwise, because many operations change only chosen
 * ones. `more` comes last and so overrides everything else.
 */
const make = (type: keyof typeof change.FRESH, id: number, more: Partial<CanvasElement> = {}): CanvasElement => ({
  ...change.FRESH[type],
  id,
  selected: true,
  ...more
})

test('a new element is chosen alone, and has a number of its own', () => {
  // The wanted number 7 is taken already, so the search counts on to 8.
  const elements = change.add([make('text', 7)], change.FRESH.qrcode, 7)
  expect(elements.map(({ id, selected }) => [id, selected])).toEqual([
    [7, false],
    [8, true]
  ])
})

test('copies lie on top, a little aside, and are chosen instead', () => {
  // Counting starts at 2, but 2 and 3 are taken, so the first copy becomes 4. The second is
  // checked against a list that already holds 4 and becomes 5.
  const copies = change.copy(
    [make('text', 1), make('barcode', 2, { left: 8 }), make('image', 3, { selected: false })],
    2
  )
  expect(copies.map(({ id, left, selected }) => [id, left, selected])).toEqual([
    [1, 0, false],
    [2, 8, false],
    [3, 0, false],
    [4, 10, true],
    [5, 18, true]
  ])
})

test('QR codes don’t turn', () => {
  // 270 is the last of the angles, so the next one wraps round to 0.
  const turned = change.rotate([make('text', 1, { angle: 270 }), make('qrcode', 2), make('barcode', 3)])
  expect(turned.map(({ angle }) => angle)).toEqual([0, 0, 90])
})

// The given text size is 2, so one step up makes 3 even for a text that had 6. A bar code 120 wide
// is still at level 1 (64), and the next level is 124. The picture of 40 × 20 becomes 44 wide and
// 44 × 20 / 40 = 22 high.
test.each<[string, CanvasElement, 1 | -1, Partial<CanvasElement>]>([
  ['texts follow the panel', make('text', 1, { textSize: 6 }), 1, { textSize: 3, height: 30 }],
  ['bar codes go up a level', make('barcode', 1), 1, { width: 124, height: 36 }],
  ['between two levels it is the lower that counts', make('barcode', 1, { width: 120 }), 1, { width: 124 }],
  ['there is no level below the first', make('barcode', 1), -1, { width: 64, height: 28 }],
  ['pictures keep their proportions', make('image', 1, { height: 20 }), 1, { width: 44, height: 22 }],
  ['and their limits', make('qrcode', 1, { width: 440, height: 440 }), 1, { width: 440, height: 440 }],
  ['down to the smallest', make('qrcode', 1, { width: 20, height: 20 }), -1, { width: 20, height: 20 }]
])('larger and smaller: %s', (_, element, step, expected) => {
  expect(change.enlarge([element], step, 2, heightOf)[0]).toMatchObject(expected)
})

test('only bar codes are kept on the paper', () => {
  // 159 is the last place on paper 160 wide. A nudge of one grid step leads to 163, which a text
  // may take, while a bar code is put back to 159.
  const elements = [make('barcode', 1, { left: 159 }), make('text', 2, { left: 159 })]
  const lefts = (list: change.Elements) => list.map(({ left }) => left)
  expect(lefts(change.nudge(elements, 1, 0, paper))).toEqual([159, 163])
  expect(lefts(change.nudge([make('barcode', 1), make('text', 2)], -1, 0, paper))).toEqual([0, -4])
  expect(change.endDrag([make('barcode', 1, { left: -8, top: 200 })], 1, paper)[0]).toMatchObject({ left: 0, top: 119 })
})

test('a dragged element snaps to the grid; the other chosen ones go along while several may be chosen', () => {
  const elements = [make('text', 1), make('text', 2, { left: 20 }), make('text', 3, { selected: false })]
  // The target 9, 3 rounds to 8, 4 on the grid. That distance is added to the second text too, 20
  // + 8 = 28, but only while several may be chosen; otherwise it stays and is no longer chosen.
  const after = (isMultiple: boolean) =>
    change.drag(elements, 1, { left: 9, top: 3 }, isMultiple).map(({ left, top, selected }) => [left, top, selected])
  expect(after(true)).toEqual([
    [8, 4, true],
    [28, 4, true],
    [0, 0, false]
  ])
  expect(after(false)).toEqual([
    [8, 4, true],
    [20, 0, false],
    [0, 0, false]
  ])
})

test.each([
  [150, 124],
  [300, 248],
  [10, 64]
])('a bar code that is drawn out to %d ends at %d', (drawn, width) => {
  // Resizing only rounds and limits: 150 becomes 152, 300 becomes 248 and 10 becomes 64. The end
  // of resizing then takes the highest level that fits, so 152 falls back to 124.
  const elements = change.resize([make('barcode', 1)], 1, { width: drawn, height: 40 }, heightOf)
  expect(change.endResize(elements, 1)[0]).toMatchObject({ width, height: 40 })
})

test('a turned element grows away from where it begins', () => {
  const text = make('text', 1, { left: 100, top: 100, width: 60, height: 20, angle: 90 })
  // Moving down the paper by 20 runs along the width of a text turned by 90 degrees, so it makes
  // it 20 wider and no higher.
  expect(change.growth(text, 0, 20)).toEqual({ x: 20, y: 0 })
  // Turned by 90 degrees, the text begins at its upper right: 140, 80.
  expect(change.resize([text], 1, { width: 80, height: 20 }, heightOf)[0]).toMatchObject({ left: 90, top: 110 })
})

test('another format keeps the level, another style keeps the height as long as it is enough', () => {
  // Level 6 of EAN13 doesn't exist in CODE128, so its highest, 248, is taken.
  expect(change.setBarcodeFormat(make('barcode', 1, { codeType: 'EAN13', width: 288 }), 'CODE128').width).toBe(248)
  expect(change.setBarcodeFormat(make('barcode', 1, { width: 120 }), 'EAN13').width).toBe(48)
  const bare = change.setBarcodeStyle(make('barcode', 1), 'DISABLE')
  expect(bare).toMatchObject({ minHeight: 8, height: 32 })
  // With digits the least height is 12 + 8 = 20, so a bare code 8 high has to grow.
  expect(change.setBarcodeStyle({ ...bare, height: 8 }, 'EANBEL')).toMatchObject({ minHeight: 20, height: 20 })
})

test('a label shows the prices of five member categories at most', () => {
  const prices = [1, 2, 3].map((id) => ({ param: `clientItemPrice_${id}` }))
  // Prices count wherever they stand: three in the text's list and one in the QR code make four,
  // which leaves room for a fifth.
  const elements = [make('text', 1, { paramList: prices }), make('qrcode', 2, { param: 'clientItemPrice_4' })]
  expect(change.tooManyPrices(elements, 'clientItemPrice_5')).toBe(false)
  const ticked = ['clientItemPrice_5', 'goodsName']
  expect(change.tooManyPrices(elements, 'clientItemPrice_6', ticked)).toBe(true)
  // A category that is already shown adds nothing, even when five are in use.
  expect(change.tooManyPrices(elements, 'clientItemPrice_4', ticked)).toBe(false)
  expect(change.tooManyPrices(elements, 'retailPriceArea', ticked)).toBe(false)
})

// Three texts of 40 × 20 at these places, and a bar code that is turned: it covers 0 to 20 and 40 to 80.
const row = [
  make('text', 1, { left: 4, top: 0, width: 40, height: 20 }),
  make('text', 2, { left: 30, top: 37, width: 40, height: 20 }),
  make('text', 3, { left: 90, top: 100, width: 40, height: 20 }),
  make('barcode', 4, { left: 20, top: 40, width: 40, height: 20, angle: 90 })
]
// At 90 degrees a bar code's `left` is the right edge of what it covers. To share the right edge
// 130, it lies at 130 but the texts, 40 wide, at 90.
test.each<[string, number, 'left' | 'top', number[]]>([
  ['左对齐', 4, 'left', [0, 0, 0, 20]],
  ['右对齐', 4, 'left', [90, 90, 90, 130]],
  ['顶对齐', 4, 'top', [0, 0, 0, 0]],
  ['底对齐', 4, 'top', [100, 100, 100, 80]],
  // The line is at (0 + 120) / 2 = 60, and at (0 + 130) / 2 = 65, which is 68 on the grid.
  ['水平居中', 4, 'top', [52, 52, 52, 40]],
  ['垂直居中', 4, 'left', [48, 48, 48, 80]],
  ['水平等距', 2, 'left', [4, 30]],
  ['水平等距', 3, 'left', [4, 47, 90]],
  ['垂直等距', 3, 'top', [0, 48, 96]]
])('%s of %d elements', (text, count, side, places) => {
  const elements = row.slice(0, count)
  const arranged = arrange(
    elements,
    ARRANGEMENTS.find((one) => one.text === text)!
  )
  expect(arranged.map((element) => element[side])).toEqual(places)
  // Two elements have nothing between them to space out, so the very same list must come back.
  if (count === 2) expect(arranged).toBe(elements)
})

test('undoing brings back what was there before the operation, with what was typed until then', () => {
  let history = record(begin('empty'), 'empty', 'one')
  // The present state replaces 'one' before 'two' is added, so going back finds the name that was
  // typed.
  history = record(history, 'one, named', 'two')
  history = go(history, 'two', -1)
  expect(history.states[history.current]).toBe('one, named')
  expect(canGo(history, 1)).toBe(true)
  history = record(history, 'one, named', 'three')
  // Recording 'three' has dropped 'two'; with nothing ahead, the history comes back as it was.
  expect([canGo(history, 1), go(history, 'three', 1)]).toEqual([false, history])
  expect(history.states).toEqual(['empty', 'one, named', 'three'])
})
