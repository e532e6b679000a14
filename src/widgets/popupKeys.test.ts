import { expect, test, vi } from 'vitest'
import { listenToPopupKeys } from './popupKeys'

test.each<[string, KeyboardEventInit, boolean]>([
  ['a word', { key: 'Process', code: 'Escape', isComposing: true }, false],
  ['a word, of which only the key code tells', { key: 'Escape', code: 'Escape', keyCode: 229 }, false],
  ['nothing', { key: 'Escape', code: 'Escape', keyCode: 27 }, true]
])('an Esc that takes back %s: whether the list that is being searched hears of it', (_, as, isHeard) => {
  listenToPopupKeys()
  const close = vi.fn()
  document.body.addEventListener('keydown', close, { once: true })
  document.body.dispatchEvent(new KeyboardEvent('keydown', { ...as, bubbles: true }))
  expect(close).toHaveBeenCalledTimes(Number(isHeard))
})
