import { expect, test, vi } from 'vitest'
import { listenToTab } from './reachedByTab'

listenToTab()

/** What the screen hears, and what is pressed by it. */
test.each<[string, string, (string | 'tap')[], { heard: string; clicks?: number }]>([
  ['a button that Tab has led to', '<button>', ['Tab', 'focus', 'Enter', 'Enter'], { heard: 'Tab' }],
  [
    'a switch, which browsers don’t press',
    '<i role="switch" tabindex="0">',
    ['Tab', 'focus', 'Enter', ' '],
    { heard: 'Tab', clicks: 2 }
  ],
  ['one that was tapped last', '<button>', ['tap', 'focus', 'Enter'], { heard: 'Enter' }],
  ['one that was tapped after Tab had led to it', '<button>', ['Tab', 'focus', 'tap', 'Enter'], { heard: 'Tab Enter' }],
  ['an amount that was typed since', '<button>', ['Tab', 'focus', '5', 'Enter'], { heard: 'Tab 5 Enter' }],
  [
    'one that has lost the focus to a mask',
    '<button>',
    ['Tab', 'focus', 'Enter', 'blur', 'focus', 'Enter'],
    { heard: 'Tab' }
  ],
  ['a field', '<input>', ['Tab', 'focus', 'Enter'], { heard: 'Tab Enter' }]
])('Enter and %s', (_, html, steps, { heard, clicks = 0 }) => {
  document.body.innerHTML = html
  const target = document.body.firstElementChild as HTMLElement
  const [keys, click] = [vi.fn(), vi.fn()]
  const hear = ({ key }: KeyboardEvent) => keys(key)
  window.addEventListener('keydown', hear)
  target.onclick = click
  for (const step of steps)
    if (step === 'focus' || step === 'blur') target[step]()
    else if (step === 'tap') target.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }))
    else target.dispatchEvent(new KeyboardEvent('keydown', { key: step, bubbles: true }))
  window.removeEventListener('keydown', hear)
  expect(keys.mock.calls.join(' ')).toBe(heard)
  expect(click).toHaveBeenCalledTimes(clicks)
})
