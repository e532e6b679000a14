import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { KeyboardScanListener } from './keyListener'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  window.isPC = true
})
afterEach(() => {
  vi.useRealTimers()
  document.body.innerHTML = ''
})

/** Types the keys this far apart, Enter last, and tells what became of them. */
function type(keys: string[], { gap = 10, pause = 0, decodes = true, inInput = false }) {
  if (inInput) document.body.appendChild(document.createElement('input')).focus()
  const listener = new KeyboardScanListener(decodes)
  const codes: string[] = []
  const pressed: string[] = []
  listener.anotherMethod = (code) => void codes.push(code)
  listener.getKeydownEvent = ({ key }) => void pressed.push(key)
  listener.startListening()
  listener.startListening()
  const press = (key: string, keyCode = 0) => {
    const event = new KeyboardEvent('keydown', { key, keyCode, cancelable: true })
    window.dispatchEvent(event)
    return event.defaultPrevented
  }
  for (const key of keys) {
    press(key)
    vi.advanceTimersByTime(gap)
  }
  vi.advanceTimersByTime(pause)
  const swallowed = press('Enter', 13)
  listener.stopListening()
  press('x')
  return { codes, pressed: pressed.join(' '), swallowed }
}

const ABC = ['A', 'B', 'C']
test.each([
  ['a scan, its Enter late', ABC, { pause: 2000 }, { codes: ['ABC'], pressed: 'A B C', swallowed: true }],
  [
    'Shift is no part of a scan',
    ['Shift', 'A', 'B', '1'],
    {},
    { codes: ['AB1'], pressed: 'Shift A B 1', swallowed: true }
  ],
  ['two keys are no scan', ['A', 'B'], {}, { codes: [], pressed: 'A B Enter', swallowed: false }],
  ['as slow as a scan may be', ABC, { gap: 30 }, { codes: ['ABC'], pressed: 'A B C', swallowed: true }],
  ['too slow for a scan', ABC, { gap: 31 }, { codes: [], pressed: 'A B C Enter', swallowed: false }],
  ['typed into a field', ABC, { inInput: true }, { codes: [], pressed: '', swallowed: false }],
  ['plain', ABC, { decodes: false }, { codes: [], pressed: 'A B C', swallowed: true }],
  ['plain, in a field', ABC, { decodes: false, inInput: true }, { codes: [], pressed: '', swallowed: true }],
  [
    'plain, one key in a field',
    ['A'],
    { decodes: false, inInput: true },
    { codes: [], pressed: 'Enter', swallowed: false }
  ]
])('%s', (_, keys, how, outcome) => expect(type(keys, how)).toEqual(outcome))

test('a built-in scanner may take half a second per key', () => {
  window.isPC = false
  expect(type(ABC, { gap: 500 }).codes).toEqual(['ABC'])
})

test.each([
  ['a busy page handles a scan in fits and starts', [0, 10, 20], [0, 400, 401], ['ABC']],
  ['keys typed by hand reach a busy page at once', [0, 200, 400], [0, 1, 2], []]
])('%s', (_, pressed, handled, codes) => {
  const listener = new KeyboardScanListener(true)
  const heard: string[] = []
  listener.anotherMethod = (code) => void heard.push(code)
  const handle = (key: string, timeStamp: number, keyCode = 0) =>
    listener.handleKeyDown(
      Object.defineProperty(new KeyboardEvent('keydown', { key, keyCode }), 'timeStamp', { value: timeStamp })
    )
  const start = Date.now()
  ABC.forEach((key, index) => {
    vi.setSystemTime(start + handled[index]!)
    handle(key, 1000 + pressed[index]!)
  })
  handle('Enter', 1500, 13)
  expect(heard).toEqual(codes)
})

test('the console never learns what was scanned', () => {
  type([...'134567890123456789'], {})
  expect(JSON.stringify(vi.mocked(console.info).mock.calls)).not.toContain('1345')
})
