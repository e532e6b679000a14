import { afterEach, expect, test, vi } from 'vitest'
import { hideSavedLogins } from './savedLogins'

afterEach(() => void vi.useRealTimers())

hideSavedLogins()

const click = () => new PointerEvent('pointerdown', { pointerType: 'mouse', bubbles: true })
const tap = () => new PointerEvent('pointerdown', { pointerType: 'touch', bubbles: true })
const press = (key: string) => new KeyboardEvent('keydown', { key, bubbles: true })

test.each<[string, string, Event, boolean]>([
  ['a click on a member’s password', 'one-time-code', click(), true],
  ['an arrow there', 'one-time-code', press('ArrowDown'), true],
  ['its digits', 'one-time-code', press('8'), false],
  ['a finger, which needs a keyboard', 'one-time-code', tap(), false],
  ['the login', 'off', click(), false]
])('a field is locked while the browser would offer its logins: %s', (_, autocomplete, event, isLocked) => {
  vi.useFakeTimers()
  document.body.innerHTML = `<input type="password" autocomplete="${autocomplete}">`
  const field = document.querySelector('input')!
  field.dispatchEvent(event)
  expect(field.readOnly).toBe(isLocked)
  vi.runAllTimers()
  expect(field.readOnly).toBe(false)

  field.dispatchEvent(event)
  field.dispatchEvent(press('8'))
  expect(field.readOnly).toBe(false)
})
