import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pageOpening } from '@/core/base/pages/navigation'
import { KeyboardScanListener } from './keyListener'
import { noCodes, useScanGun } from './receivers'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  window.isPC = true
})
afterEach(() => {
  vi.useRealTimers()
  document.body.innerHTML = ''
})

interface Typing {
  /** Between two keys, in ms. */
  gap?: number
  /** Before Enter; as long as between the others, if nothing is said. */
  pause?: number
  decodes?: boolean
  /** What has the focus. */
  into?: string
  /** Of each key. */
  as?: KeyboardEventInit
}

/** Types the keys, Enter last, and tells what became of them. */
function type(keys: string[], { gap = 10, pause = gap, decodes = true, into = '', as }: Typing) {
  document.body.innerHTML = into
  const field = document.querySelector<HTMLInputElement>('input, textarea')
  field?.focus()
  const told: string[] = []
  field?.addEventListener('input', () => told.push(field.value))
  const listener = new KeyboardScanListener(decodes)
  const codes: string[] = []
  const pressed: string[] = []
  listener.anotherMethod = (code) => void codes.push(code)
  listener.getKeydownEvent = ({ key }) => void pressed.push(key)
  listener.startListening()
  listener.startListening()
  let time = 1000
  function press(key: string, keyCode = 0) {
    const event = new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true, ...as })
    Object.defineProperty(event, 'timeStamp', { value: time })
    const isWanted = (document.activeElement ?? document.body).dispatchEvent(event)
    if (isWanted && key.length === 1 && field?.matches(':not([type=radio]):not([readonly])')) {
      field.setRangeText(key, field.selectionStart!, field.selectionEnd!, 'end')
      field.dispatchEvent(new InputEvent('input', { inputType: 'insertText', bubbles: true }))
    }
    return !isWanted
  }
  const wait = (ms: number) => {
    time += ms
    vi.advanceTimersByTime(ms)
  }
  keys.forEach((key, index) => {
    if (index) wait(gap)
    press(key)
  })
  wait(pause)
  const swallowed = press('Enter', 13)
  wait(100)
  listener.stopListening()
  press('x')
  return { codes: codes.join(), pressed: pressed.join(' '), swallowed, told: told.slice(0, -1).join() }
}

const ABC = ['A', 'B', 'C']
const isCode = { codes: 'ABC', pressed: '', swallowed: true, told: '' }
const isByHand = { codes: '', pressed: 'A B C Enter', swallowed: false, told: '' }

test.each<[string, string[], Typing, object]>([
  ['a scan', ABC, {}, isCode],
  ['as slow as a scan may be', ABC, { gap: 30 }, isCode],
  ['too slow for a scan', ABC, { gap: 31 }, isByHand],
  ['an Enter that comes late', ABC, { pause: 2000 }, { ...isCode, pressed: 'A B C' }],
  ['Shift is no part of a scan', ['Shift', 'A', 'Shift', 'B', 'C'], {}, isCode],
  ['two keys', ['A', 'B'], {}, { ...isByHand, pressed: 'A B Enter' }],
  ['a held key', ABC, { as: { repeat: true } }, isByHand],
  ['commands', ABC, { as: { ctrlKey: true } }, isByHand],
  ['without decoding, only the Enter is kept away', ABC, { decodes: false }, { ...isCode, codes: '' }]
])('%s', (_, keys, how, outcome) => expect(type(keys, how)).toEqual({ told: '', ...outcome }))

const isTyped = { codes: '', pressed: '', swallowed: false }
test.each<[string, Typing, object]>([
  ['an amount stays what it was', { into: '<input inputmode="decimal" value="12">' }, isCode],
  ['a remark keeps the code', { into: '<textarea>12</textarea>' }, { ...isTyped, told: '12A,12AB,12ABC' }],
  ['a password is none', { into: '<input type="password">' }, { ...isTyped, told: 'A,AB,ABC' }],
  ['a bar code takes its place', { into: '<p data-scan="fills"><input value="12"></p>' }, { ...isTyped, told: 'ABC' }],
  [
    'a search finds it where nobody else does',
    { into: '<input type="search" value="12">' },
    { ...isTyped, told: 'ABC' }
  ],
  ['a radio button holds none', { into: '<input type="radio">' }, isCode],
  ['a drop-down holds none', { into: '<input readonly>' }, isCode],
  ['typed by hand', { into: '<input value="1">', gap: 31 }, { ...isTyped, told: '1A,1AB,1ABC' }],
  ['an Enter by hand', { into: '<input value="1">', pause: 31 }, { ...isTyped, told: '1ABC' }],
  [
    'a word that is being put together',
    { into: '<input>', as: { isComposing: true } },
    { ...isTyped, told: 'A,AB,ABC' }
  ]
])('in a field: %s', (_, how, outcome) => expect(type(ABC, how)).toEqual(outcome))

test('a search leaves codes to whoever takes them', () => {
  const into = '<input type="search" value="12">'
  const release = [useScanGun(() => {})]
  expect(type(ABC, { into })).toEqual(isCode)
  release.push(useScanGun(noCodes('请先关闭')))
  expect(type(ABC, { into }).told).toBe('ABC')
  release.forEach((one) => one())
})

test('a built-in scanner may take half a second per key, and fields keep what it types, but for numbers', () => {
  window.isPC = false
  expect(type(ABC, { gap: 500 }).codes).toBe('ABC')
  expect(type(ABC, { gap: 300 })).toEqual(isCode)
  expect(type(ABC, { into: '<input>' })).toEqual({ ...isTyped, told: 'A,AB,ABC' })
  expect(type(ABC, { into: '<input>', decodes: false })).toEqual({ ...isTyped, told: 'A,AB,ABC', swallowed: true })
  const number = '<input inputmode="numeric" value="5">'
  expect(type([...'69000000'], { into: number, gap: 60 })).toMatchObject({
    codes: '69000000',
    told: expect.stringMatching(/,5$/)
  })
  expect(type([...'69'], { into: number, gap: 60 })).toMatchObject({ codes: '', told: '56,569' })
  expect(type(ABC, { into: number, gap: 60 })).toMatchObject({ codes: 'ABC', told: expect.stringMatching(/,5$/) })
  expect(type([...'12800.50'], { into: number, gap: 300 })).toMatchObject({
    codes: '',
    told: expect.stringMatching(/,512800.50$/)
  })
  // It waits for the next page, and the number is what it was all the same.
  pageOpening.value = 'Home'
  expect(type([...'69000000'], { into: number, gap: 60 }).told).toMatch(/,5$/)
  pageOpening.value = undefined

  // The register takes pieces whatever has been searched for; a phone number is searched for.
  const search = '<input type="search" value="短">'
  const piece = { into: search, gap: 60 }
  expect(type([...'6900000010020'], piece).codes).toBe('')
  const release = useScanGun(() => {})
  expect(type([...'6900000010020'], piece)).toMatchObject({
    codes: '6900000010020',
    told: expect.stringMatching(/,短$/)
  })
  expect(type([...'13911220001'], piece).codes).toBe('')
  release()
})

const PIECE = '6900000010020'
// A field that tells its old text before the code would keep the old one: its page hasn't been drawn in between.
test.each([
  [true, '', PIECE, PIECE, []],
  [true, '<input inputmode="decimal" value="5">', PIECE, PIECE, ['5']],
  [true, '<input type="search" value="短">', PIECE, PIECE, ['短']],
  [true, '<textarea></textarea>', PIECE, '', []],
  [false, '<input value="短袖">', PIECE, PIECE, ['短袖']],
  [false, '<input data-scan="fills" value="20">', PIECE, '', [PIECE]],
  [false, '<textarea>12</textarea>', PIECE, '', []],
  [false, '<input type="search" value="短">', 'T1001-02XL', 'T1001-02XL', ['短']],
  [false, '<input>', 'T1001-02XL', '', []]
])('a slow scanner, on a PC: %s, into "%s": %s', (isPC, into, typed, code, toldAtEnter) => {
  window.isPC = isPC
  const release = useScanGun(() => {})
  const { codes, told } = type([...typed], { into, gap: 60 })
  expect([codes, told.split(',').slice(typed.length)]).toEqual([code, toldAtEnter])
  release()
})

test.each([true, false])('a phone number with its area code is typed by hand, on a PC: %s', (isPC) => {
  window.isPC = isPC
  const { codes, told } = type([...'073188886666'], { into: '<input type="tel">', gap: 120 })
  expect([codes, told]).toEqual(['', expect.stringMatching(/,073188886666$/)])
})

/** Presses keys whose time says nothing about when they are handled. */
function keyboard(getKeydownEvent: (event: KeyboardEvent) => void, decodes = true) {
  const listener = new KeyboardScanListener(decodes)
  const codes: string[] = []
  Object.assign(listener, { anotherMethod: (code: string) => void codes.push(code), getKeydownEvent })
  listener.startListening()
  const press = (key: string, time: number) => {
    const event = new KeyboardEvent('keydown', { key, keyCode: key === 'Enter' ? 13 : 0, cancelable: true })
    window.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: time }))
  }
  return { codes, press, stop: () => listener.stopListening() }
}

test('when keys were pressed counts, not when a busy page handles them', () => {
  const pressed: string[] = []
  const { codes, press, stop } = keyboard(({ key }) => void pressed.push(key))
  ABC.forEach((key, index) => {
    press(key, 1000 + 10 * index)
    vi.advanceTimersByTime(50)
  })
  press('Enter', 1030)
  expect([codes, pressed]).toEqual([['ABC'], []])
  ABC.forEach((key, index) => press(key, 3000 + 80 * index))
  press('Enter', 3240)
  expect([codes, pressed]).toEqual([['ABC'], [...ABC, 'Enter']])
  stop()
})

test('a code is whole though its gun has paused, and begins after what was typed by hand', () => {
  const { codes, press, stop } = keyboard(() => {})
  ;[...PIECE].forEach((key, index) => press(key, 1000 + 10 * index + (index > 5 ? 40 : 0)))
  press('Enter', 1170)
  press('5', 3000)
  ;[...PIECE].forEach((key, index) => press(key, 3300 + 10 * index))
  press('Enter', 3430)
  press('5', 5000)
  ;[...PIECE].forEach((key, index) => press(key, 5300 + 45 * index))
  press('Enter', 5885)
  ;[...'T1001'].forEach((key, index) => press(key, 7000 + 10 * index + (index > 1 ? 25 : 0)))
  press('Enter', 7075)
  expect(codes).toEqual([PIECE, PIECE, PIECE, 'T1001'])
  stop()
})

test.each([
  ['a slow gun', true, 80, 80],
  ['a gun whose Enter is late', true, 10, 100],
  ['the scanner of a terminal', false, 80, 80],
  ['a gun of which a tablet knows nothing', false, 80, 80, false]
])('no bar code is an amount: %s', (_, isPC, gap, pause, decodes = true) => {
  window.isPC = isPC
  let amount = '12'
  const { codes, press, stop } = keyboard((event) => {
    event.preventDefault()
    amount = event.key === 'Backspace' ? amount.slice(0, -1) : amount + event.key
  }, decodes)
  let time = 1000
  for (const key of PIECE) {
    vi.advanceTimersByTime(gap)
    press(key, (time += gap))
  }
  vi.advanceTimersByTime(pause)
  press('Enter', time + pause)
  expect([codes, amount]).toEqual([decodes ? [PIECE] : [], '12'])
  stop()
})

test('what a keypad has typed is no code, even if Enter follows', () => {
  const amount: string[] = []
  const { codes, press, stop } = keyboard((event) => {
    event.preventDefault()
    amount.push(event.key)
  })
  for (const key of '123') press(key, 1000)
  vi.advanceTimersByTime(500)
  press('Enter', 1500)
  expect([codes, amount]).toEqual([[], ['1', '2', '3', 'Enter']])
  stop()
})

test('the console never learns what was scanned', () => {
  type([...'134567890123456789'], {})
  expect(JSON.stringify(vi.mocked(console.info).mock.calls)).not.toContain('1345')
})
