import { debounce } from 'es-toolkit'
import type { OrderHeader } from '@/api/documents'
import { Constants } from '@/core/base/constants'
import { usePrint } from '@/devices/printing/usePrint'

/** Prints a document's ticket once, however often it is tapped in a row. */
export function useTicketButton(order: () => OrderHeader | undefined) {
  const { gotoPrint } = usePrint()
  const print = () => {
    const orderSn = order()?.ordersSn
    if (orderSn) void gotoPrint({ orderSn, printType: Constants.PrintType.printTicket })
  }
  return debounce(print, 1500, { edges: ['leading'] })
}
