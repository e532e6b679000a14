import { mount } from '@vue/test-utils'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { h, withDirectives } from 'vue'
import { showMore, showScrollTip } from './directives'

const { showAlert } = vi.hoisted(() => ({ showAlert: vi.fn() }))
vi.mock('@/core/base/messages', () => ({ showAlert }))

afterEach(() => document.body.replaceChildren())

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
