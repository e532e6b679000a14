import { debounce } from 'es-toolkit'
import { ref } from 'vue'
import { Constants } from '@/core/base/constants'
import { setErrorAliLog } from '@/core/base/log'
import { showFail } from '@/core/base/messages'
import { includeAuthority } from '@/core/store/rights'
import { usePrint } from '@/devices/printing/usePrint'

const LONGEST = 15_000

/** The ticket of a sale that is over. Nothing waits for the printer, and one that never answers frees the button. */
export function useTicket() {
  const { gotoPrint } = usePrint()
  const printingOrder = ref(false)
  let latestPrint = 0

  async function print(orderSn: string, loadingText?: string) {
    if (printingOrder.value) return
    const own = ++latestPrint
    const release = () => void (own === latestPrint && (printingOrder.value = false))
    printingOrder.value = true
    const timer = setTimeout(() => {
      if (own !== latestPrint || !printingOrder.value) return
      release()
      setErrorAliLog('blue-service', { action: 'printLockAutoRelease', orderSn })
    }, LONGEST)
    try {
      await gotoPrint({ orderSn, printType: Constants.PrintType.printTicket }, loadingText)
    } catch (error) {
      const { message } = (error ?? {}) as Error
      if (message) setErrorAliLog('printTicketError', { error: message })
    } finally {
      clearTimeout(timer)
      release()
    }
  }
  const once = debounce(print, 200, { edges: ['leading'] })

  return {
    printingOrder,
    /** False when this cashier may not print, which is said. */
    printTicket(orderSn: string, loadingText?: string) {
      const mayPrint = includeAuthority('wholesaleOrderPrint')
      if (mayPrint) void once(orderSn, loadingText)
      else showFail('您的权限不足，请联系贵公司负责人授权')
      return mayPrint
    }
  }
}
export type Ticket = ReturnType<typeof useTicket>
