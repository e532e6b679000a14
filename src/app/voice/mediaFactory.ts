import { isPC } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import { getArrayByNumber, MANY_PAYMENTS_MARKER } from './clips'
import { playClips } from './playClips'

/** Payments that come within this time, in ms, count as one rush; of more than so many only the fact is told. */
const BATCH = 1500
const MOST_AMOUNTS = 3

/** Speaks the amounts that customers have paid, one after another. */
export function createMediaFactory() {
  let batch: number[] | undefined
  let announceQueue: number[] = []
  let speaking = false

  async function speak() {
    if (speaking) return
    speaking = true
    try {
      while (announceQueue.length) {
        if (announceQueue.length > MOST_AMOUNTS) announceQueue = [MANY_PAYMENTS_MARKER]
        const amount = announceQueue[0]!
        await playClips(getArrayByNumber(amount))
        announceQueue = amount === MANY_PAYMENTS_MARKER ? [] : announceQueue.slice(1)
      }
    } catch (error) {
      // The amount stays in front and is tried again with the next payment.
      console.warn('语音播报失败:', error)
    }
    speaking = false
  }

  function start(amount: number | string, _unused?: unknown, onError?: (reason: string) => void) {
    if (!isPC() && !ServerConfig.deviceready) return onError?.('设备未准备好!')
    if (!isPC() && !window.Media) return onError?.('media未准备好!')
    if (batch) return void batch.push(Number(amount))
    batch = [Number(amount)]
    setTimeout(() => {
      announceQueue.push(...batch!)
      batch = undefined
      void speak()
    }, BATCH)
  }

  return { audio: { start, getArrayByNumber } }
}
