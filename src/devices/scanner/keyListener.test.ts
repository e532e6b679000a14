import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pageOpening } from '@/core/base/pages/navigation'
import { ServerConfig } from '@/core/base/serverConfig'
import { KeyboardScanListener } from './keyListener'
import { noCodes, useKeydownHandler, useScanGun } from './receivers'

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

/** In ms, before the next key: of a hand that goes to the trigger, and of a scanner's late one, or only a little late. */
const PAUSES: Record<string, number> = { ' ': 250, '~': 250, '^': 120 }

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
    if (key in PAUSES) return wait(PAUSES[key]!)
    if (index) wait(gap)
    press(key)
  })
  wait(pause)
  const swallowed = press('Enter', 13)
  wait(100)
  listener.stopListening()
  press('x')
  const text = field?.value.slice(0, -1)
  return { codes: codes.join(), pressed: pressed.join(' '), swallowed, told: told.slice(0, -1).join(), text }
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
])('%s', (_, keys, how, outcome) => expect(type(keys, how)).toMatchObject({ told: '', ...outcome }))

const isTyped = { codes: '', pressed: '', swallowed: false }
test.each<[string, Typing, object]>([
  ['a radio button holds none', { into: '<input type="radio">' }, isCode],
  ['a drop-down holds none', { into: '<input readonly>' }, isCode],
  ['by hand', { into: '<input value="1">', gap: 31 }, { ...isTyped, told: '1A,1AB,1ABC' }],
  ['an Enter by hand', { into: '<input value="1">', pause: 31 }, { ...isTyped, told: '1ABC' }],
  [
    'a word that is being put together',
    { into: '<input>', as: { isComposing: true } },
    { ...isTyped, told: 'A,AB,ABC' }
  ]
])('in a field: %s', (_, how, outcome) => expect(type(ABC, how)).toMatchObject(outcome))

test('a search leaves codes to whoever takes them', () => {
  const into = '<input type="search" value="12">'
  const release = [useScanGun(() => {})]
  expect(type(ABC, { into })).toMatchObject(isCode)
  release.push(useScanGun(noCodes('请先关闭')))
  expect(type(ABC, { into }).told).toBe('ABC')
  release.forEach((one) => one())
})

const PIECE = '6900000010020'
const OWN = 'T1001-02XL'
/** On a ticket. */
const SALE = 'PF20261225008399'
const CARTON = '16900000010027'
const LANDLINE = '073188886666'
const FIELDS = {
  none: '',
  number: '<input inputmode="decimal" value="5">',
  'bar code': '<input data-scan="fills" value="20">',
  search: '<input type="search" value="短">',
  name: '<input value="短袖">',
  phone: '<input type="tel" value="">',
  remark: '<textarea>12</textarea>',
  password: '<input type="password" value="12">'
}
type Fate = 'code' | 'typed' | 'fills'
/*
 * Paces are in ms for each key. What comes before a space is typed by hand, and one key is late at the ~ or ^. A code leaves
 * its field as it was, or fills it; what is typed stands behind what was there.
 */
test.each<[device: 'PC' | 'terminal', typed: string, pace: number, into: keyof typeof FIELDS, becomes: Fate]>([
  // Guns: whatever it is.
  ['PC', 'A01', 30, 'number', 'code'],
  ['PC', 'A01', 30, 'name', 'code'],
  ['PC', 'A01', 30, 'search', 'code'],
  ['PC', 'A01', 30, 'bar code', 'fills'],
  ['PC', 'A01', 30, 'remark', 'typed'],
  ['PC', 'A01', 30, 'password', 'typed'],
  ['PC', `LH${PIECE}`, 30, 'name', 'code'],
  ['PC', `5 ${PIECE}`, 10, 'number', 'code'],
  ['PC', `5 ${OWN}`, 10, 'number', 'code'],
  ['PC', `20 ${PIECE}`, 10, 'none', 'code'],
  ['PC', '6~900000010020', 10, 'none', 'code'],
  ['PC', 'T1001-0~2XL', 10, 'name', 'code'],
  ['PC', 'T1001-02X~L', 10, 'none', 'code'],
  ['PC', 'S^1004', 10, 'none', 'code'],
  ['PC', '10^04', 10, 'number', 'code'],
  ['PC', '8^800101', 10, 'bar code', 'fills'],
  ['PC', `250 ${PIECE}`, 10, 'none', 'code'],
  ['PC', 'A7', 10, 'none', 'code'],
  // Slower ones.
  ['PC', PIECE, 400, 'none', 'code'],
  ['PC', OWN, 60, 'none', 'code'],
  ['PC', 'T1001-0~2XL', 60, 'none', 'code'],
  ['PC', '69012345', 60, 'none', 'code'],
  ['PC', 'S1004', 60, 'none', 'code'],
  ['PC', '8800101', 60, 'none', 'code'],
  ['PC', '8801000', 45, 'none', 'code'],
  ['PC', '8801000', 45, 'number', 'code'],
  ['PC', 'S1004', 110, 'none', 'code'],
  ['PC', CARTON, 60, 'none', 'code'],
  ['PC', `5 ${PIECE}`, 45, 'none', 'code'],
  ['PC', '50 134567890123456789', 80, 'none', 'code'],
  ['PC', PIECE, 400, 'number', 'code'],
  ['PC', '69012345', 60, 'number', 'code'],
  ['PC', 'S1004', 60, 'number', 'code'],
  ['PC', '8800101', 60, 'number', 'code'],
  ['PC', PIECE, 60, 'search', 'code'],
  ['PC', PIECE, 60, 'name', 'code'],
  ['PC', OWN, 60, 'name', 'code'],
  ['PC', SALE, 60, 'none', 'code'],
  ['PC', PIECE, 60, 'bar code', 'fills'],
  ['PC', PIECE, 60, 'remark', 'typed'],
  // People.
  ['PC', '12800.50', 60, 'none', 'typed'],
  ['PC', '25^0', 10, 'none', 'typed'],
  ['PC', '1000000', 90, 'number', 'typed'],
  ['PC', 'S1004', 150, 'none', 'typed'],
  ['PC', 'S1004', 60, 'name', 'typed'],
  ['PC', '10000000', 150, 'number', 'typed'],
  ['PC', PIECE, 150, 'search', 'typed'],
  ['PC', OWN, 70, 'search', 'typed'],
  ['PC', LANDLINE, 60, 'phone', 'typed'],
  // Terminals, whose keyboard is on the screen.
  ['terminal', 'A01', 500, 'none', 'code'],
  ['terminal', '690', 50, 'none', 'code'],
  ['terminal', '13911220001', 50, 'none', 'code'],
  ['terminal', `LH${PIECE}`, 250, 'none', 'code'],
  ['terminal', PIECE, 550, 'number', 'code'],
  ['terminal', '69012345', 300, 'number', 'code'],
  ['terminal', 'A01', 300, 'number', 'code'],
  ['terminal', `9.5 ${PIECE}`, 250, 'number', 'code'],
  ['terminal', `5 ${PIECE}`, 250, 'number', 'code'],
  ['terminal', '12800.50', 50, 'number', 'typed'],
  ['terminal', '690', 50, 'number', 'typed'],
  ['terminal', '1000000', 200, 'number', 'typed'],
  ['terminal', PIECE, 500, 'search', 'code'],
  ['terminal', OWN, 500, 'search', 'code'],
  ['terminal', SALE, 300, 'search', 'code'],
  ['terminal', '13911220001', 50, 'search', 'typed'],
  ['terminal', PIECE, 500, 'name', 'code'],
  ['terminal', OWN, 500, 'name', 'code'],
  ['terminal', `ab ${PIECE}`, 250, 'name', 'code'],
  ['terminal', PIECE, 500, 'bar code', 'fills'],
  ['terminal', PIECE, 60, 'remark', 'typed'],
  ['terminal', LANDLINE, 50, 'phone', 'typed'],
  ['terminal', '8613911220001', 50, 'phone', 'typed']
])('on a %s, %s at %d ms into %s: %s', (device, typed, gap, into, becomes) => {
  window.isPC = device === 'PC'
  const release = useScanGun(() => {})
  const { codes, text, pressed, told } = type([...typed], { into: FIELDS[into], gap })
  release()
  const [byHand, code] = typed.includes(' ') ? (typed.split(' ') as [string, string]) : ['', typed]
  const scanned = code.replace(/[~^]/, '')
  expect(codes).toBe(becomes === 'code' ? scanned : '')
  if (into === 'none') return expect(pressed.endsWith('Enter')).toBe(becomes === 'typed')
  const before = /value="(.*)"|>(.+)</.exec(FIELDS[into])!.slice(1).join('')
  expect(text).toBe({ code: before + byHand, typed: before + scanned, fills: scanned }[becomes])
  // Nobody hears of what a gun types on its way through a field.
  if (gap <= 30 && becomes === 'code' && !/[~^]/.test(typed)) expect(told).toBe(byHand && before + byHand)
})

test('a field that waits for its page has its old text back before the code arrives', () => {
  window.isPC = false
  pageOpening.value = 'Home'
  expect(type([...PIECE], { into: FIELDS.number, gap: 60 }).told).toMatch(/,5$/)
  pageOpening.value = undefined
})

test.each([
  ['typed on the screen', { keyCode: 229 }, 'Unidentified'],
  ['corrected', {}, 'Backspace']
])('a terminal’s scan right after something was %s is whole', (_, as, key) => {
  window.isPC = false
  const { codes, press, stop } = keyboard(() => {})
  press('1', 1000)
  press(key, 1200, as)
  ;[...PIECE].forEach((one, index) => press(one, 1400 + 200 * index))
  // Its trigger is still held.
  press('Unidentified', 3900)
  press('Enter', 4000)
  expect(codes).toEqual([PIECE])
  stop()
})

/** Presses keys whose time says nothing about when they are handled. */
function keyboard(getKeydownEvent: (event: KeyboardEvent) => void, decodes = true) {
  const listener = new KeyboardScanListener(decodes)
  const codes: string[] = []
  Object.assign(listener, { anotherMethod: (code: string) => void codes.push(code), getKeydownEvent })
  listener.startListening()
  const press = (key: string, time: number, as: KeyboardEventInit = {}) => {
    const event = new KeyboardEvent('keydown', { key, keyCode: key === 'Enter' ? 13 : 0, cancelable: true, ...as })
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

test.each([
  ['a slow gun', true, 80, 80],
  ['a gun whose Enter is late', true, 10, 100],
  ['the scanner of a terminal', false, 80, 80],
  ['a gun of which a tablet knows nothing', false, 80, 80, false]
])('no bar code is an amount: %s', (_, isPC, gap, pause, decodes = true) => {
  window.isPC = isPC
  let amount = '12'
  const add = (event: KeyboardEvent) => {
    event.preventDefault()
    amount += event.key
  }
  const remember = (before = amount) => {
    return () => void (amount = before)
  }
  const release = useKeydownHandler(add, undefined, { remember })
  const { codes, press, stop } = keyboard(add, decodes)
  let time = 1000
  for (const key of PIECE) {
    vi.advanceTimersByTime(gap)
    press(key, (time += gap))
  }
  vi.advanceTimersByTime(pause)
  press('Enter', time + pause)
  stop()
  release()
  expect([codes, amount]).toEqual([decodes ? [PIECE] : [], '12'])
})

test('nor is a part of it, where a popup opens in the middle', () => {
  const amounts = ['12', '5']
  const open = (index: number) =>
    useKeydownHandler((event) => void (amounts[index] += event.key), undefined, {
      remember:
        (before = amounts[index]!) =>
        () =>
          void (amounts[index] = before)
    })
  const release = [open(0)]
  const { codes, press, stop } = keyboard((event) => ServerConfig.getKeydownEventFunction!(event))
  ;[...PIECE].forEach((key, index) => {
    if (index === 5) release.push(open(1))
    vi.advanceTimersByTime(80)
    press(key, 1000 + 80 * index)
  })
  press('Enter', 1000 + 80 * PIECE.length)
  stop()
  release.forEach((one) => one())
  expect([codes, amounts]).toEqual([[PIECE], ['12', '5']])
})

test.each<[string, string, number[], number, number, string?]>([
  ['very quickly', '2000', [40, 40, 40], 180, 8],
  ['right', '250', [120, 120], 120, 8],
  ['as quickly as a slow gun,', '59', [85], 300, 45],
  ['almost like a slow gun,', '59.5', [139, 81, 95], 460, 45],
  ['without a pause', '100', [100, 100], 110, 60, PIECE]
])(
  'an amount that was typed %s before a scan is no part of its code',
  (_, amount, byHand, pause, gun, code = '20123451') => {
    const { codes, press, stop } = keyboard(() => {})
    const gaps = [0, ...byHand, pause, ...Array<number>(code.length).fill(gun)]
    let time = 1000
    ;[...amount, ...code, 'Enter'].forEach((key, index) => press(key, (time += gaps[index]!)))
    expect(codes).toEqual([code])
    stop()
  }
)

test('Shift comes together with its letter, which is no other pace', () => {
  const { codes, press, stop } = keyboard(() => {})
  let time = 1000
  for (const key of 'T1001-XL') {
    time += 65
    if (/[A-Z]/.test(key)) press('Shift', time - 1)
    press(key, time)
  }
  press('Enter', time + 65)
  expect(codes).toEqual(['T1001-XL'])
  stop()
})

/**
 * An input method takes letters for a word, and the digit that chooses one. What comes before a space is typed by hand,
 * some time before the scan.
 */
test.each<[string, number, string]>([
  ['LH6901234567', 10, 'LH6901234567'],
  ['lh6901234567', 10, 'lh6901234567'],
  ['LH6901234567', 45, 'LH6901234567'],
  ['T1001-XL', 10, 'T1001-XL'],
  ['dx 6901234567892', 10, '6901234567892'],
  ['dx1 690123456789', 10, '690123456789'],
  ['duanxiu1', 60, ''],
  ['d120261225', 50, ''],
  ['wang 113800000001', 90, ''],
  ['xie', 60, '']
])('an input method has some of the keys: %s at %d ms is the code “%s”', (typed, pace, code) => {
  document.body.innerHTML = FIELDS.name
  const field = document.querySelector('input')!
  field.focus()
  const { codes, press, stop } = keyboard(() => {})
  let time = 1000
  let isWord = false
  for (const key of typed) {
    time += key === ' ' ? 250 : pace
    if (key === ' ') continue
    const isLetter = /[a-z]/i.test(key)
    const as = { keyCode: 229, code: `${isLetter ? 'Key' : 'Digit'}${key.toUpperCase()}`, shiftKey: /[A-Z]/.test(key) }
    if (isWord || isLetter) press('Process', time, { ...as, isComposing: isWord })
    else press(key, time)
    isWord = isLetter
  }
  if (isWord) press('Process', time + pace, { keyCode: 229, code: 'Enter', isComposing: true })
  else press('Enter', time + pace)
  expect(codes).toEqual(isWord || !code ? [] : [code])
  // Its last letters come into the field after the Enter.
  window.dispatchEvent(new CompositionEvent('compositionend'))
  vi.runAllTimers()
  expect(codes.join()).toBe(code)
  stop()
})

test.each([
  ['PC', 45],
  ['terminal', 400]
])('the second Enter of a %s’s scanner presses nothing, a person’s does', (device, gap) => {
  window.isPC = device === 'PC'
  const pressed: string[] = []
  const { codes, press, stop } = keyboard(({ key }) => void pressed.push(key))
  ;[...PIECE, 'Enter', 'Enter'].forEach((key, index) => press(key, 1000 + gap * index))
  expect([codes, pressed]).toEqual([[PIECE], []])
  press('Enter', 9000)
  expect(pressed).toEqual(['Enter'])
  stop()
})

test('two amounts with a tap between them are no code', () => {
  const pressed: string[] = []
  const { codes, press, stop } = keyboard(({ key }) => void pressed.push(key))
  ;[...'1299'].forEach((key, index) => press(key, 1000 + 90 * index))
  document.body.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }))
  ;[...'1301', 'Enter'].forEach((key, index) => press(key, 1600 + 90 * index))
  expect([codes, pressed.join('')]).toEqual([[], '12991301Enter'])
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
