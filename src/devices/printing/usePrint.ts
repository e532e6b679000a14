import { cloneDeep, delay, omit } from 'es-toolkit'
import type { PrintCommand } from '@/api/printing'
import { on } from '@/core/base/events'
import { showFail, showText } from '@/core/base/messages'
import { isPC } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { disconnectDevice } from '../bluetooth/connection'
import { isAlertOpen, logPrint, startAttempt, tellPrintFailure, tellInPassing, type Attempt } from './attempts'
import { CashDrawerService } from './cashDrawer'
import { bluetoothChannel, bluetoothPrinter, forgetBluetoothPrinter } from './channels/bluetooth'
import type { PrintChannel } from './channels/channel'
import { localServiceChannel } from './channels/localService'
import {
  forgetUsbPrinter,
  isUsbPrinterAttached,
  openUsbPrinter,
  rememberedUsbPrinter,
  usbChannel
} from './channels/usb'
import { Unreached } from './localPrintClient'
import { isPrintable, isSameJob, isTicket, leftOut, pcPrinterOf, type PrintJob } from './printJob'
import { getPrintCommandType } from './printerRules'
import { RenderRefusal, render } from './render'

const BUSY = '正在发送打印数据，请稍候...'
const BAD_DATA = '打印数据异常，请重试！'

/** The job that waits for the user to choose a printer; the chooser settles it. */
export const printerPromise = {
  resolve: () => {},
  reject: (_reason?: unknown) => {}
}
let chosenFor: PrintJob | undefined
/** Jobs on their way to a printer that is known, and those it has just taken. */
const running = new Set<PrintJob>()
/** As quick as a printer may be, the same job isn't taken again for so long, in ms. */
const PAUSE = 1500

function logConnection() {
  const { address, name: printerName } = bluetoothPrinter()
  const hasAddress = Boolean(address)
  const isPrinterConnectedFlag = appStore.getters['bluetooth/isPrinterConnected']
  const isConnected = isPrinterConnectedFlag || hasAddress
  logPrint('gotoPrintConnectState', { hasAddress, isConnected, isPrinterConnectedFlag, printerName })
}

const tellLeftOut = (job: PrintJob) => showFail(leftOut(job), 5000)

function openChooser(job: PrintJob, attempt: Attempt, reason: string) {
  logPrint('gotoPrint-openPrinterList', { reason })
  running.delete(job)
  attempt.hideSpinner()
  showText('请选择打印机')
  // The chooser has room for one job.
  if (chosenFor) tellLeftOut(chosenFor)
  printerPromise.reject()
  chosenFor = job
  return new Promise<void>((resolve, reject) => {
    Object.assign(printerPromise, { resolve, reject })
    window.handleOpenPrintDeviceDialog?.(job)
  }).finally(() => void (chosenFor === job && (chosenFor = undefined)))
}

/** The job waits until a printer of this PC has been chosen for its kind. */
function waitForPcPrinter(job: PrintJob) {
  const waiting: PrintJob = ServerConfig.usbPrinterParams
  const whole = (one: PrintJob) => omit(one, ['pieces'])
  // What was left of the same job comes with it.
  if (Object.keys(waiting).length && !isSameJob(whole(waiting), whole(job))) tellLeftOut(waiting)
  ServerConfig.usbPrinterParams = { ...job }
  window.handleOpenPrintDialog?.()
}
on('signedOut', () => void (ServerConfig.usbPrinterParams = {}))

const turns = new Map<string, Promise<unknown>>()
/** A printer that is silent holds up the next job no longer, in ms. */
const LONGEST_TURN = 30_000

/** Jobs reach a printer one after another. */
function inTurn<T>(printer: string, work: () => Promise<T>): Promise<T> {
  const turn = turns.get(printer) ?? Promise.resolve()
  const done = turn.then(work)
  const over = turn.then(() => Promise.race([done, delay(LONGEST_TURN)]))
  turns.set(
    printer,
    over.catch(() => {})
  )
  return done
}

let jobsUnderWay = 0
/** What has been sent may still be on its way to the paper for so long, in ms. */
const COMES_OUT_IN = 1500

/** Drawer, render, send: the same road for every channel, and for the chooser, which its user may leave meanwhile. */
export async function printOn(channel: PrintChannel, job: PrintJob, attempt: Attempt, isWanted = () => true) {
  jobsUnderWay++
  try {
    if (isTicket(job) && !job.pieces) CashDrawerService.open()
    const pieces = job.pieces ?? (await render(job, channel))
    await inTurn(channel.printer, async () => isWanted() && sendAll(pieces, channel, job, attempt))
    attempt.isPrinted = true
  } catch (error) {
    if (error instanceof RenderRefusal) {
      tellInPassing(error.message, attempt)
      // The printer may be the reason; but it isn't taken away from another job.
      if (jobsUnderWay === 1) void disconnectDevice('printer')
    } else if (!attempt.isTold && !(error instanceof Unreached) && isWanted()) tellInPassing('', attempt)
    throw error
  } finally {
    setTimeout(() => jobsUnderWay--, COMES_OUT_IN)
  }
}

async function sendAll(pieces: PrintCommand[], channel: PrintChannel, job: PrintJob, attempt: Attempt) {
  if (pieces.some(({ cmdContent }) => !cmdContent)) {
    await tellPrintFailure(attempt, { how: 'alert', text: BAD_DATA })
    throw new Error(BAD_DATA)
  }
  const start = async (piece: PrintCommand, index: number) => {
    if (pieces.length > 1) await delay(channel.spacing * (index + 1))
    await channel.print(piece, attempt)
  }
  // A copy that fails doesn't keep the others from the paper.
  const results = await Promise.allSettled(pieces.map(start))
  const reasons = results.map((result) => (result.status === 'rejected' ? result.reason : undefined))
  const unreached = pieces.filter((_, index) => reasons[index] instanceof Unreached)
  if (unreached.length) {
    attempt.hideSpinner()
    waitForPcPrinter({ ...job, pieces: unreached })
    showText('所有端口都打印失败')
  }
  const failure = reasons.find(Boolean)
  if (!failure) return
  if (pieces.length > 1) logPrint('batchPrintFailed', { printCopy: pieces.length, message: failure.message })
  throw failure
}

/** The one road from a screen's print request to a printer. */
export function usePrint() {
  /** `said`: the loading text is gone, or was never there. */
  async function gotoPrint(request: PrintJob, loadingText?: string, said = () => {}): Promise<void> {
    // Pressed twice, it is printed once.
    if (isAlertOpen() || [...running].some((job) => isSameJob(job, request))) {
      said()
      return showText(BUSY)
    }
    if (!isPrintable(request)) throw new Error('不支持的打印类型')
    const job = cloneDeep(request)
    const attempt = startAttempt(job)
    const pause = delay(PAUSE)
    running.add(job)
    logConnection()
    attempt.showSpinner(loadingText || BUSY, said)
    try {
      await printWhereItCan(job, attempt)
    } finally {
      const isOver = () => void running.delete(job)
      // What has failed, or waits for a printer, can be printed at once.
      if (attempt.isPrinted) void pause.then(isOver)
      else isOver()
      attempt.hideSpinner()
    }
  }
  return { gotoPrint }
}

/** A USB printer before the Bluetooth one, before the PC's own; where there is none, the user chooses. */
async function printWhereItCan(job: PrintJob, attempt: Attempt): Promise<void> {
  const usb = rememberedUsbPrinter()
  if (usb.deviceId && !(await isUsbPrinterAttached(usb))) {
    logPrint('gotoPrint-usb-offline-fallback', { usbDeviceId: usb.deviceId })
    forgetUsbPrinter()
  } else if (usb.deviceId) {
    try {
      await openUsbPrinter(usb)
    } catch {
      forgetUsbPrinter()
      openChooser(job, attempt, 'usb-printer-not-opened').catch(() => {})
      return
    }
    return printOn(usbChannel, job, attempt)
  }

  const printer = { ...bluetoothPrinter() }
  if (printer.address) {
    const channel = bluetoothChannel(printer)
    await getPrintCommandType(printer.name)
    return printOn(channel, job, attempt).catch((error) => {
      // What the user has been told needs no second word from the screen.
      if (!attempt.isTold) throw error
    })
  }

  if (!isPC()) {
    const wasConnected = appStore.getters['bluetooth/isPrinterConnected']
    forgetBluetoothPrinter()
    return openChooser(job, attempt, wasConnected ? 'printer-not-selected' : 'printer-disconnected-before-print')
  }
  const printerName = appStore.state.user[pcPrinterOf(job)]
  if (printerName) return printOn(localServiceChannel(printerName), job, attempt)
  attempt.hideSpinner()
  waitForPcPrinter(job)
}
