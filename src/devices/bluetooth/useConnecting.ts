import { ref } from 'vue'
import { LIMITS, NoAnswer } from '@/core/base/limits'
import { showFail, showSpinner } from '@/core/base/messages'
import { reasonOf } from '../native'
import { locationRefusal } from './locationRefusal'

/** Seconds after which a refused permission is why the plugin doesn't answer. */
const REFUSED_AFTER = 16

/** A scan gun is connected or let go. It may take half a minute: whoever doesn't want to wait can leave. */
export function useConnecting() {
  const isConnecting = ref(false)
  let end = () => {}

  /** True when it went well; otherwise the user has been told why not, if it is still of interest. */
  async function whileConnecting(text: string, work: Promise<unknown>, failure: string) {
    const closeSpinner = showSpinner(text)
    let isOpen = true
    isConnecting.value = true
    const endThis = () => {
      if (!isOpen) return
      isOpen = isConnecting.value = false
      clearInterval(clock)
      closeSpinner()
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
      const isWanted = isOpen
      endThis()
      return isWanted
    } catch (error) {
      giveUp(reasonOf(error, failure))
      return false
    }
  }

  return { isConnecting, whileConnecting, stopWaiting: () => end() }
}
