import { delay } from 'es-toolkit'
import { tellFailure } from '../backend/answer'
import { whileBusy } from '../messages'

/**
 * For buttons that save. They count from the first tap on: it's that which is saved, and nobody can write, tap or leave
 * before the end. The work begins half a second later, when the other taps of a burst have met nothing but the mask.
 */
export function afterTaps<A extends unknown[]>(work: (...args: A) => Promise<unknown> | unknown) {
  let isRunning = false
  return async (...args: A) => {
    if (isRunning) return
    isRunning = true
    try {
      await whileBusy('保存中...', () => delay(500).then(() => work(...args)))
    } catch (failure) {
      tellFailure(failure)
    } finally {
      isRunning = false
    }
  }
}
