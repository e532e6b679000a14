import type { PrintCommand, PrinterChoice } from '@/api/printing'
import type { Attempt } from '../attempts'

/** A way to a printer. Three stand beside this file: Bluetooth, USB and the PC's print service. */
export interface PrintChannel {
  /** Which printer it leads to: jobs reach it one after another. */
  printer: string
  /** What the renderer is told of the printer. */
  printerFor: (job: 'document' | 'label') => PrinterChoice
  /** Milliseconds between the starts of two copies. */
  spacing: number
  /** Resolves when the printer has the data. */
  print: (command: PrintCommand, attempt: Attempt) => Promise<void>
}
