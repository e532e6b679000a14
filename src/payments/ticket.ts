import { shallowRef } from 'vue'
import { Constants } from '@/core/base/constants'
import { setErrorAliLog } from '@/core/base/log'
import { showFail } from '@/core/base/messages'
import { mayOrTell } from '@/core/store/rights'
import { usePrint } from '@/devices/printing/usePrint'

const LONGEST = 15_000

/** The ticket of a sale that is over. Nothing waits for the printer, and one that never answers frees the button. */
export function useTicket() {
  const { gotoPrint } = usePrint()
  /** The ticket on its way to the printer: pressed twice, it is printed once. */
  const printing = shallowRef<{ orderSn: string } | null>(null)

  async function print(orderSn: string, loadingText?: string, said?: () => void) {
    if (printing.value?.orderSn === orderSn) return
    const own = { orderSn }
    printing.value = own
    const release = () => void (printing.value === own && (printing.value = null))
    const timer = setTimeout(() => {
      if (printing.value !== own) return
      release()
      setErrorAliLog('blue-service', { action: 'printLockAutoRelease', orderSn })
    }, LONGEST)
    try {
      await gotoPrint({ orderSn, printType: Constants.PrintType.printTicket }, loadingText, said)
    } catch (error) {
      const { message } = (error ?? {}) as Error
      if (message) setErrorAliLog('printTicketError', { error: message })
    } finally {
      clearTimeout(timer)
      release()
    }
  }

  return {
    isPrinting: (orderSn: string) => printing.value?.orderSn === orderSn,
    /** False when this cashier may not print, which is said. */
    printTicket(orderSn: string, loadingText?: string, said?: () => void) {
      const mayPrint = mayOrTell('wholesaleOrderPrint', '您的权限不足，请联系贵公司负责人授权', showFail)
      if (mayPrint) void print(orderSn, loadingText, said)
      return mayPrint
    }
  }
}
