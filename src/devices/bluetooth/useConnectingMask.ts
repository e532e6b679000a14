import { LIMITS, NoAnswer } from '@/core/base/answers'
import { showFail, showMask } from '@/core/base/messages'
import { reasonOf } from '../native'
import { locationRefusal } from './locationRefusal'

/** Seconds after which a refused permission is why the plugin doesn't answer. */
const REFUSED_AFTER = 16

/** Blocks the till while a scan gun is connected or let go, for as long as that may take. */
export function useConnectingMask() {
  let end = () => {}

  /** True when it went well; otherwise the user has been told why not, if it is still of interest. */
  async function masked(text: string, work: Promise<unknown>, failure: string) {
    const closeMask = showMask(text)
    let isOpen = true
    const endThis = () => {
      isOpen = false
      clearInterval(clock)
      closeMask()
    }
    end = endThis
    const giveUp = (reason: string) => {
      if (!isOpen) return
      endThis()
      showFail(reason)
    }
    let seconds = 0
    const clock = setInterval(() => {
      seconds++
      if (seconds * 1000 >= LIMITS.connection) giveUp(new NoAnswer().message)
      else if (seconds >= REFUSED_AFTER && locationRefusal.isNoted()) giveUp('未得到授权，请重新连接并授权！')
    }, 1000)
    try {
      await work
      endThis()
      return true
    } catch (error) {
      giveUp(reasonOf(error, failure))
      return false
    }
  }

  return { masked, endMask: () => end() }
}
