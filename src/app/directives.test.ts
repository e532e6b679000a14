import { mount } from '@vue/test-utils'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { h, withDirectives } from 'vue'
import { showMore, showScrollTip, touch } from './directives'

const { showAlert } = vi.hoisted(() => ({ showAlert: vi.fn() }))
vi.mock('@/core/base/messages', () => ({ showAlert }))

afterEach(() => (document.body.textContent = ''))

describe('showScrollTip', () => {
  /** Nothing is laid out here, so the container's sizes are given. */
  const container = (id: string, sizes: Record<string, number>) => {
    const element = Object.assign(document.createElement('div'), { id })
    for (const [name, value] of Object.entries(sizes)) Object.defineProperty(element, name, { value, writable: true })
    document.body.append(element)
    return element
  }
  const tipFor = (scrollDom: string, horizon?: boolean) => {
    const tip = mount(() => withDirectives(h('i'), [[showScrollTip, { scrollDom, horizon }]]))
    return { ...tip, isShown: () => (tip.element as HTMLElement).style.visibility !== 'hidden' }
  }

  test.each([
    { scrollHeight: 300, shown: false },
    { scrollHeight: 350, shown: false },
    { scrollHeight: 351, shown: true }
  ])('of 300 px seen and $scrollHeight px there: $shown', ({ scrollHeight, shown }) => {
    container('list', { scrollHeight, clientHeight: 300, scrollTop: 0 })
    expect(tipFor('#list').isShown()).toBe(shown)
  })

  test('each follows its own container, whichever way that scrolls', () => {
    const list = container('list', { scrollHeight: 900, clientHeight: 300, scrollTop: 0 })
    const row = container('row', { scrollWidth: 900, clientWidth: 300, scrollLeft: 0 })
    const [down, along] = [tipFor('#list'), tipFor('#row', true)]

    list.scrollTop = 560
    list.dispatchEvent(new Event('scroll'))
    expect([down.isShown(), along.isShown()]).toEqual([false, true])

    row.scrollLeft = 600
    list.scrollTop = 0
    row.dispatchEvent(new Event('scroll'))
    expect([down.isShown(), along.isShown()]).toEqual([true, false])
  })
})

test('a tap on a shortened cell shows its text in one line, two taps show it once', () => {
  vi.useFakeTimers()
  const cell = mount(() => withDirectives(h('div', '羊毛\n大衣'), [[showMore]]), { attachTo: document.body })
  cell.element.dispatchEvent(new Event('click'))
  cell.element.dispatchEvent(new Event('click'))
  vi.advanceTimersByTime(200)
  expect(showAlert.mock.calls).toEqual([['羊毛大衣']])
  vi.useRealTimers()
})

test.each<[string, [pause: number, event: string, x?: number][], string[]]>([
  [
    'a tap',
    [
      [0, 'pointerdown'],
      [999, 'pointerup'],
      [0, 'click']
    ],
    ['tap']
  ],
  [
    'a press of a second',
    [
      [0, 'pointerdown'],
      [1000, 'pointerup'],
      [0, 'click']
    ],
    ['hold']
  ],
  [
    'a press of a finger that trembles',
    [
      [0, 'pointerdown'],
      [500, 'pointermove', 8],
      [500, 'pointerup']
    ],
    ['hold']
  ],
  [
    'scrolling',
    [
      [0, 'pointerdown'],
      [500, 'pointermove', 30],
      [900, 'pointerup']
    ],
    []
  ],
  [
    'a tap after a press',
    [
      [0, 'pointerdown'],
      [1000, 'pointerup'],
      [0, 'pointerdown'],
      [9, 'pointerup'],
      [0, 'click']
    ],
    ['hold', 'tap']
  ]
])('%s', (_, events, told) => {
  vi.useFakeTimers()
  const happened: string[] = []
  const button = () => h('button', { onClick: () => happened.push('tap') })
  const { element } = mount(() => withDirectives(button(), [[touch, () => void happened.push('hold'), 'hold']]))
  for (const [pause, name, clientX = 0] of events) {
    vi.advanceTimersByTime(pause)
    element.dispatchEvent(Object.assign(new Event(name), { button: 0, clientX, clientY: 0 }))
  }
  vi.advanceTimersByTime(2000)
  expect(happened).toEqual(told)
  vi.useRealTimers()
})
