import { showFail, showMask } from '@/core/base/messages'
import { locationRefusal } from './locationRefusal'

/** Seconds after which the plugin won't answer any more, and after which a refused permission is why. */
const TIME_OUT = 33
const REFUSED_AFTER = 16

/** Blocks the till while a scan gun is connected or let go, for as long as that may take. */
export function useConnectingMask() {
  let end = () => {}

  async function masked(text: string, work: Promise<unknown>) {
    const closeMask = showMask(text)
    const endThis = () => {
      clearInterval(clock)
      closeMask()
    }
    end = endThis
    const giveUp = (reason: string) => {
      endThis()
      showFail(reason)
    }
    let seconds = 0
    const clock = setInterval(() => {
      seconds++
      if (seconds >= TIME_OUT) giveUp('连接超时，请重试')
      else if (seconds >= REFUSED_AFTER && locationRefusal.isNoted()) giveUp('未得到授权，请重新连接并授权！')
    }, 1000)
    await work.finally(endThis)
  }

  return { masked, endMask: () => end() }
}
