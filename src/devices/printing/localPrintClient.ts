import axios from 'axios'
import { Storage } from '@/core/base/kept/storage'
import { inTime, LIMITS, NoAnswer } from '@/core/base/limits'
import { showFail, showText } from '@/core/base/messages'

/** The print service on this PC listens on one of these; the one that answered last is asked first. */
const PORTS = [8900, 8902, 8903]
const DEFAULT_PRINTER = 'LH-T80S 票据打印机'

const client = axios.create({ withCredentials: false })
const address = (index: number) => `http://127.0.0.1:${PORTS[index]}`
const validIndex = (index: unknown) => (PORTS[Number(index)] ? Number(index) : 0)
const rememberedIndex = () => validIndex(Storage.localStorage.get('localPrintPointIndex'))

/** The print service had the job when something went wrong: nobody here knows whether it is on paper. */
export class Interrupted extends Error {}
/** No print service has taken the job: it can still be printed. */
export class Unreached extends Error {}
/** The print service doesn't know the job, and has printed nothing: another one on this PC may. */
class Unknown extends Error {}

const remember = (index: number) => Storage.localStorage.set('localPrintPointIndex', index)

/** The ports in turn, from `start` on, until `stop` would be next. */
function portsFrom(start = rememberedIndex(), stop = start) {
  const count = (validIndex(stop) - validIndex(start) + PORTS.length - 1) % PORTS.length
  return Array.from({ length: count + 1 }, (_, step) => (validIndex(start) + step) % PORTS.length)
}

/**
 * Asks the ports at once: one that takes the connection and is silent keeps nobody waiting. Who answers without a list of
 * printers is another program.
 */
async function findService(ports: number[]): Promise<{ index: number; printers: string[] }> {
  const others = new AbortController()
  const ask = async (index: number) => {
    const list = client.get(`${address(index)}/getLocalPrinters`, { signal: others.signal })
    const { data } = await inTime(list, LIMITS.pcPrinters)
    if (!Array.isArray(data?.printers)) throw new Error('no print service')
    return { index, printers: data.printers }
  }
  try {
    const found = await Promise.any(ports.map(ask))
    remember(found.index)
    return found
  } catch (failures) {
    throw (failures as AggregateError).errors[0]
  } finally {
    others.abort()
  }
}

export async function getLocalPrinters(start?: number, stop?: number): Promise<{ printers: string[] }> {
  try {
    const { printers } = await findService(portsFrom(start, stop))
    return { printers }
  } catch (failure) {
    showText('所有端口无法获取打印机')
    throw failure
  }
}

async function print(base: string, job: { printerName: string; content: string }) {
  let hasLeft = false
  try {
    await inTime(client.post(`${base}/print`, job, { onUploadProgress: () => (hasLeft = true) }), LIMITS.pcPrinting)
  } catch (error) {
    if (axios.isAxiosError(error) && error.response?.status === 404) throw new Unknown(error.message)
    const isWithPrinter = error instanceof NoAnswer || hasLeft
    throw isWithPrinter ? new Interrupted('打印中断，可能已经打印，请核对后再补打') : error
  }
}

async function printOnOneOf(ports: number[], job: { printerName: string; content: string }): Promise<void> {
  const { index } = await findService(ports)
  try {
    await print(address(index), job)
  } catch (error) {
    const others = ports.filter((port) => port !== index)
    if (!(error instanceof Unknown) || !others.length) throw error
    await printOnOneOf(others, job)
  }
}

/**
 * Prints command text on a printer of this PC. Fails as Unreached where no print service has taken it; what may have been
 * printed isn't sent again.
 */
export async function printByLocalService(content: string, start?: number, printerName?: string) {
  if (!content) return
  const printer = printerName || Storage.localStorage.get<string>('ticketPrinterName') || DEFAULT_PRINTER
  const silence = setTimeout(() => showFail('打印服务没有响应，请检查打印机'), LIMITS.pcPrintingSilent)
  try {
    // Each time anew: it may have been started again on another port since the last job.
    await printOnOneOf(portsFrom(start), { printerName: printer, content })
  } catch (error) {
    throw error instanceof Interrupted ? error : new Unreached((error as Error).message)
  } finally {
    clearTimeout(silence)
  }
}
