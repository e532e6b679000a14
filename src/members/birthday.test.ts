import { expect, test, vi } from 'vitest'
import { readBirthday } from './birthday'

test.each([
  ['1990-3-5', '1990-03-05'],
  ['1990/03/05', '1990-03-05'],
  ['1990.3.5', '1990-03-05'],
  ['1990年3月5日', '1990-03-05'],
  ['１９９０ 3 5', '1990-03-05'],
  ['19900305', '1990-03-05'],
  ['900305', '1990-03-05'],
  ['90年3月5日', '1990-03-05'],
  // Today, tomorrow a hundred years ago, and the day before that.
  ['261225', '2026-12-25'],
  ['261226', '1926-12-26'],
  ['1926-12-25', '1926-12-25'],
  ['1926-12-24', undefined],
  ['2026-12-26', undefined],
  ['000229', '2000-02-29'],
  ['010229', undefined],
  ['0305', undefined],
  ['3月5日', undefined],
  ['1990-13-05', undefined],
  ['1990', undefined],
  ['明天', undefined]
])('%s is %s', (typed, day) => {
  vi.useFakeTimers({ now: new Date(2026, 11, 25, 12) })
  expect(readBirthday(typed)).toBe(day)
  vi.useRealTimers()
})
