import { expect, test, vi } from 'vitest'
import { dropSecondTap, listenToTaps } from './secondTap'

test('where a tap has opened or closed a popup, the next moment belongs to it; keys cover nothing', () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  listenToTaps()
  dropSecondTap()
  document.body.click()
  dropSecondTap()
  expect(document.body.childElementCount).toBe(0)

  document.body.dispatchEvent(new MouseEvent('click', { clientX: 100, clientY: 50, detail: 1 }))
  dropSecondTap()
  expect((document.body.firstElementChild as HTMLElement).style).toMatchObject({ left: '68px', top: '18px' })
  vi.advanceTimersByTime(400)
  expect(document.body.childElementCount).toBe(0)
  vi.useRealTimers()
})
