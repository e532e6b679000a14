import { ServerConfig } from '@/core/base/serverConfig'
import { printByLocalService } from '../localPrintClient'
import type { PrintChannel } from './channel'

/** One of this PC's own printers, through the print service that runs on it. */
export const localServiceChannel = (printerName: string): PrintChannel => ({
  spacing: 0,
  printerFor: () => ({ commandType: ServerConfig.printCommandType }),
  print({ cmdContent }, attempt) {
    // It may take its time, and has dialogs of its own when it can't.
    attempt.hideMask()
    return printByLocalService(cmdContent, undefined, printerName)
  }
})
