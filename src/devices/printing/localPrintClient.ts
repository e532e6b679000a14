import axios from 'axios'
import { withTimeout } from 'es-toolkit'
import { showFail, showText } from '@/core/base/messages'
import { Storage } from '@/core/base/storage'

/** The print service on this PC listens on one of these; the one that answered last is asked first. */
const PORTS = [8900, 8902, 8903]
const DEFAULT_PRINTER = 'LH-T80S 票据打印机'
/** The user waits for the list. */
const LIST_LIMIT = 10_000
/** A print may take its time: after this one the user is told, but it isn't tried again, or it might come out twice. */
const SILENT_AFTER = 30_000

const client = axios.create({ withCredentials: false })
const address = (index: number) => `http://127.0.0.1:${PORTS[index]}`
const validIndex = (index: unknown) => (PORTS[Number(index)] ? Number(index) : 0)
const rememberedIndex = () => validIndex(Storage.localStorage.get('localPrintPointIndex'))

/** The print service had the job when something went wrong: nobody here knows whether it is on paper. */
export class Interrupted extends Error {}

/** Asks the ports in turn, beginning at `start`; gives up when `stop` would be next. */
async function firstThatAnswers<T>(start: number, stop: number, ask: (base: string) => Promise<T>) {
  for (let index = validIndex(start); ;) {
    try {
      const answer = await ask(address(index))
      Storage.localStorage.set('localPrintPointIndex', index)
      return answer
    } catch (error) {
      if (error instanceof Interrupted) throw error
      index = (index + 1) % PORTS.length
      if (index === validIndex(stop)) throw error
    }
  }
}

export async function getLocalPrinters(start = rememberedIndex(), stop = start): Promise<{ printers?: string[] }> {
  try {
    const list = (base: string) => withTimeout(() => client.get(`${base}/getLocalPrinters`), LIST_LIMIT)
    return (await firstThatAnswers(start, stop, list)).data
  } catch (error) {
    showText('所有端口无法获取打印机')
    throw error
  }
}

async function print(base: string, job: { printerName: string; content: string }) {
  let hasLeft = false
  try {
    await client.post(`${base}/print`, job, { onUploadProgress: () => (hasLeft = true) })
  } catch (error) {
    // Another program listens there, or a print service that doesn't know this job.
    const isUnknown = axios.isAxiosError(error) && error.response?.status === 404
    throw hasLeft && !isUnknown ? new Interrupted('打印中断，可能已经打印，请核对后再补打') : error
  }
}

/**
 * Prints command text on a printer of this PC; when no port can be reached, the user may choose another printer. What
 * may have been printed isn't sent again.
 */
export async function printByLocalService(content: string, start = rememberedIndex(), printerName?: string) {
  if (!content) return
  const printer = printerName || Storage.localStorage.get<string>('ticketPrinterName') || DEFAULT_PRINTER
  const silence = setTimeout(() => showFail('打印服务没有响应，请检查打印机'), SILENT_AFTER)
  try {
    await firstThatAnswers(start, start, (base) => print(base, { printerName: printer, content }))
  } catch (error) {
    if (error instanceof Interrupted) throw error
    window.handleOpenPrintDialog?.()
    showText('所有端口都打印失败')
    throw error
  } finally {
    clearTimeout(silence)
  }
}
