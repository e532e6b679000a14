import { ServerConfig } from '@/core/base/serverConfig'
import { tellPrintFailure } from '../attempts'
import { Interrupted, printByLocalService } from '../localPrintClient'
import type { PrintChannel } from './channel'

/** One of this PC's own printers, through the print service that runs on it. */
export const localServiceChannel = (printerName: string): PrintChannel => ({
  printer: printerName,
  spacing: 0,
  printerFor: () => ({ commandType: ServerConfig.printCommandType }),
  async print({ cmdContent }, attempt) {
    try {
      await printByLocalService(cmdContent, undefined, printerName)
    } catch (error) {
      if (error instanceof Interrupted) await tellPrintFailure(attempt, { how: 'alert', text: error.message })
      throw error
    }
  }
})
