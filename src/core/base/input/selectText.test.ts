import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { endNumber, listenToDigits } from './endNumber'
import { holdFocus, releaseFocus } from './maskedFocus'
import { listenToPresses } from './selectText'

let field: HTMLInputElement
const selected = () => field.value.slice(field.selectionStart!, field.selectionEnd!)
const mouse = (name: string) => field.dispatchEvent(new MouseEvent(name, { bubbles: true }))
/** Web views set the caret when a press begins, and some of them once more after it has ended. */
function tap(drawnOver = 0) {
  mouse('mousedown')
  field.focus()
  field.setSelectionRange(0, drawnOver)
  mouse('mouseup')
  field.setSelectionRange(0, drawnOver)
}

listenToPresses()
listenToDigits()
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  document.body.innerHTML = '<input inputmode="decimal" value="100">'
  field = document.querySelector('input')!
})
afterEach(() => void vi.useRealTimers())

test.each([
  ['the first tap selects all, the second sets the caret', () => tap(), '100'],
  ['so does the first tap into a field that has the focus', () => (field.focus(), tap()), '100'],
  ['a part that was drawn over stays it', () => tap(2), '10']
])('%s', (_, reach, text) => {
  reach()
  vi.runAllTimers()
  expect(selected()).toBe(text)
  tap()
  vi.runAllTimers()
  expect(selected()).toBe('')
})

/** As the browser does it: over the selection, or at the caret; without the focus, nowhere. */
function type(key: string) {
  if (field !== document.activeElement) return
  field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  field.setRangeText(key, field.selectionStart!, field.selectionEnd!, 'end')
  field.dispatchEvent(new InputEvent('input', { bubbles: true }))
}
function tapSlowly() {
  tap()
  vi.runAllTimers()
}
const wait = () => void vi.advanceTimersByTime(1000)
const change = (text: string) => void (field.value = text)
/** As a popup does with what was typed before it had the field. */
function insert(text: string) {
  change(text)
  field.dispatchEvent(new InputEvent('input', { bubbles: true }))
}
/** Stock is being looked up, as after a scan. */
const mask = () => {
  holdFocus()
  wait()
  releaseFocus()
}

test.each<[string, (() => void)[], string]>([
  ['quicker than the selection, it replaces all the same', [tap, () => type('8')], '8'],
  ['what was typed is never selected', [tap, () => type('8'), tapSlowly, () => type('9')], '98'],
  ['nor what the field has corrected', [tap, () => type('8'), () => change('5'), tapSlowly, () => type('9')], '95'],
  [
    'after a scan it is a new one',
    [tap, () => type('2'), endNumber, () => change('3'), tapSlowly, () => type('2')],
    '2'
  ],
  ['with the next tap alone', [tap, () => type('2'), endNumber, tapSlowly, tapSlowly, () => type('4')], '42'],
  ['the piece may come after the tap', [tap, endNumber, tapSlowly, () => change('3'), () => type('2')], '2'],
  ['without a tap it is for nobody', [tap, () => type('5'), wait, endNumber, () => type('3')], '5'],
  ['nor a while after the scan', [tap, () => type('5'), endNumber, wait, () => type('3')], '5'],
  ['nor after a mask', [tap, () => type('5'), endNumber, mask, () => type('3')], '5'],
  [
    'nor where the scan came meanwhile',
    [tap, () => type('5'), holdFocus, wait, endNumber, releaseFocus, () => type('3')],
    '5'
  ],
  [
    'nor what was typed before the field was there',
    [() => change(''), () => field.focus(), () => insert('8'), () => type('9')],
    '89'
  ],
  ['whoever types on loses nothing', [tap, () => type('1'), endNumber, () => type('2'), () => type('3')], '123']
])('a typed number: %s', (_, steps, text) => {
  for (const step of steps) step()
  expect(field.value).toBe(text)
})

test('who comes back to half a password types the rest', () => {
  document.body.innerHTML = '<input type="password" value="Shop">'
  field = document.querySelector('input')!
  tapSlowly()
  expect(selected()).toBe('')
})

test.each([
  ['a card that a terminal’s scanner types', '<p data-scan="fills"><input value="139"></p>'],
  ['a password', '<input type="password">'],
  ['a number', '<input inputmode="decimal">']
])('%s ends with Enter: the next one takes its place', (_, html) => {
  document.body.innerHTML = html
  field = document.querySelector('input')!
  for (const [text, reach] of [
    ['88', tapSlowly],
    ['99', () => {}],
    ['77', tapSlowly]
  ] as const) {
    reach()
    ;[...text].forEach(type)
    expect(field.value).toBe(text)
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    field.dispatchEvent(new InputEvent('beforeinput', { inputType: 'insertLineBreak', bubbles: true }))
  }
})

/** Keyboards on the screen name no key, may put nothing in the place of what is selected, and the caret before it. */
test.each([
  ['Backspace', 'deleteContentBackward'],
  ['Unidentified', 'deleteContentBackward'],
  ['Unidentified', 'insertText']
])('a deletion after Enter takes one digit of a number: %s, %s', (key, inputType) => {
  tapSlowly()
  ;[...'12'].forEach(type)
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  change('12.00')
  field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  const data = inputType === 'insertText' ? '' : null
  field.dispatchEvent(new InputEvent('beforeinput', { inputType, data, bubbles: true }))
  field.setRangeText('', field.selectionStart!, field.selectionEnd!, 'start')
  if (key === 'Unidentified') field.setSelectionRange(0, 0)
  vi.runAllTimers()
  type('5')
  expect(field.value).toBe('15')
})
