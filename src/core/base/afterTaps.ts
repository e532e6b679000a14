import { debounce } from 'es-toolkit'
import { tellFailure } from './answer'

/**
 * For buttons that save: a burst of taps is one, the work begins half a second after the last, and it never runs twice
 * at once.
 */
export function afterTaps<A extends unknown[]>(work: (...args: A) => Promise<unknown> | unknown) {
  let isRunning = false
  return debounce(async (...args: A) => {
    if (isRunning) return
    isRunning = true
    try {
      await work(...args)
    } catch (failure) {
      tellFailure(failure)
    } finally {
      isRunning = false
    }
  }, 500)
}
