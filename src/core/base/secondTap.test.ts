import { expect, test, vi } from 'vitest'
import { dropSecondTap, listenToTaps } from './secondTap'

const clock = vi.spyOn(performance, 'now')
/** Whether anybody hears of a tap that was made at this time, or of a swipe from elsewhere that ended there. */
function isHeard(time: number, x = 100, from = x) {
  clock.mockReturnValue(time)
  const heard = vi.fn()
  document.addEventListener('click', heard, { once: true })
  for (const name of ['pointerdown', 'mousedown', 'click']) {
    const clientX = name === 'pointerdown' ? from : x
    const event = new MouseEvent(name, { clientX, clientY: 50, detail: 1, bubbles: true })
    Object.defineProperties(event, { timeStamp: { value: time }, isPrimary: { value: true } })
    document.body.dispatchEvent(event)
  }
  document.removeEventListener('click', heard)
  return heard.mock.calls.length > 0
}

test('where a tap has opened or closed a popup, the next moment belongs to it, and a second at most to who taps on', () => {
  listenToTaps()
  expect(isHeard(1000)).toBe(true)
  dropSecondTap()
  expect([1100, 1450, 1800, 1990].map((time) => isHeard(time))).toEqual([false, false, false, false])
  expect(isHeard(2010, 100, 300)).toBe(true)

  dropSecondTap()
  expect(isHeard(2100, 140)).toBe(true)

  // Nor is a tap a second one after another elsewhere.
  expect(isHeard(3000)).toBe(true)
  dropSecondTap()
  expect([isHeard(3100, 300), isHeard(3200)]).toEqual([true, true])

  // Rows are removed one after another.
  expect(isHeard(5000)).toBe(true)
  dropSecondTap(true)
  expect([5300, 5450].map((time) => isHeard(time))).toEqual([false, true])

  // A slow tablet closes the popup late, and comes to the tap later still.
  clock.mockReturnValue(6000)
  dropSecondTap()
  expect(isHeard(5700)).toBe(false)
})
