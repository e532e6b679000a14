import { afterEach, beforeEach, expect, test, vi } from 'vitest'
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
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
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

test('a key that is quicker than the selection replaces all the same; what was typed is never selected', () => {
  tap()
  field.dispatchEvent(new KeyboardEvent('keydown', { key: '8', bubbles: true }))
  expect(selected()).toBe('100')
  field.value = '8'
  field.dispatchEvent(new InputEvent('input', { bubbles: true }))
  vi.runAllTimers()
  tap()
  vi.runAllTimers()
  expect(selected()).toBe('')
})
