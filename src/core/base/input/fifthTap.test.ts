import { afterEach, expect, test, vi } from 'vitest'
import { onFifthTap } from './fifthTap'

afterEach(() => void vi.useRealTimers())

test('five taps within two seconds count once; a late one starts anew', () => {
  vi.useFakeTimers()
  const action = vi.fn()
  const tap = onFifthTap(action)
  const taps = (times: number) => Array.from({ length: times }, tap)
  taps(4)
  vi.advanceTimersByTime(2001)
  taps(5)
  expect(action).not.toHaveBeenCalled()
  taps(2)
  expect(action).toHaveBeenCalledOnce()
})
