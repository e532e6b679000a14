import axios from 'axios'
import { inTime, LIMITS, NoAnswer } from '@/core/base/answers'
import { showFail, showText } from '@/core/base/messages'
import { Storage } from '@/core/base/storage'

/** The print service on this PC listens on one of these; the one that answered last is asked first. */
const PORTS = [8900, 8902, 8903]
const DEFAULT_PRINTER = 'LH-T80S 票据打印机'

const client = axios.create({ withCredentials: false })
const address = (index: number) => `http://127.0.0.1:${PORTS[index]}`
const validIndex = (index: unknown) => (PORTS[Number(index)] ? Number(index) : 0)
const rememberedIndex = () => validIndex(Storage.localStorage.get('localPrintPointIndex'))

/** The print service had the job when something went wrong: nobody here knows whether it is on paper. */
export class Interrupted extends Error {}

const remember = (index: number) => Storage.localStorage.set('localPrintPointIndex', index)

/** The ports in turn, from `start` on, until `stop` would be next. */
function portsFrom(start: number, stop = start) {
  const count = (validIndex(stop) - validIndex(start) + PORTS.length - 1) % PORTS.length
  return Array.from({ length: count + 1 }, (_, step) => (validIndex(start) + step) % PORTS.length)
}

/** Asks all ports at once: one that takes the connection and is silent keeps nobody waiting. */
export async function getLocalPrinters(start = rememberedIndex(), stop = start): Promise<{ printers?: string[] }> {
  const others = new AbortController()
  const ask = async (index: number) => {
    const list = client.get(`${address(index)}/getLocalPrinters`, { signal: others.signal })
    const { data } = await inTime(list, LIMITS.pcPrinters)
    return { index, data }
  }
  try {
    const { index, data } = await Promise.any(portsFrom(start, stop).map(ask))
    remember(index)
    return data
  } catch (failures) {
    showText('所有端口无法获取打印机')
    throw (failures as AggregateError).errors[0]
  } finally {
    others.abort()
  }
}

async function print(base: string, job: { printerName: string; content: string }) {
  let hasLeft = false
  try {
    await inTime(client.post(`${base}/print`, job, { onUploadProgress: () => (hasLeft = true) }), LIMITS.pcPrinting)
  } catch (error) {
    // Another program listens there, or a print service that doesn't know this job.
    const isUnknown = axios.isAxiosError(error) && error.response?.status === 404
    const isWithPrinter = error instanceof NoAnswer || (hasLeft && !isUnknown)
    throw isWithPrinter ? new Interrupted('打印中断，可能已经打印，请核对后再补打') : error
  }
}

/** One port after the other: a job must not come out twice. */
async function printOnFirst(start: number, job: Parameters<typeof print>[1]) {
  let failure: unknown
  for (const index of portsFrom(start))
    try {
      await print(address(index), job)
      return remember(index)
    } catch (error) {
      if (error instanceof Interrupted) throw error
      failure = error
    }
  throw failure
}

/**
 * Prints command text on a printer of this PC; when no port can be reached, the user may choose another printer. What
 * may have been printed isn't sent again.
 */
export async function printByLocalService(content: string, start = rememberedIndex(), printerName?: string) {
  if (!content) return
  const printer = printerName || Storage.localStorage.get<string>('ticketPrinterName') || DEFAULT_PRINTER
  const silence = setTimeout(() => showFail('打印服务没有响应，请检查打印机'), LIMITS.pcPrintingSilent)
  try {
    await printOnFirst(start, { printerName: printer, content })
  } catch (error) {
    if (error instanceof Interrupted) throw error
    window.handleOpenPrintDialog?.()
    showText('所有端口都打印失败')
    throw error
  } finally {
    clearTimeout(silence)
  }
}
