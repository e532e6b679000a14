import { cloneDeep, delay, isEqual } from 'es-toolkit'
import type { PrintCommand } from '@/api/printing'
import { on } from '@/core/base/events'
import { showFail, showText } from '@/core/base/messages'
import { isPC } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { disconnectDevice } from '../bluetooth/connection'
import { isAlertOpen, logPrint, startAttempt, tellFailure, type Attempt } from './attempts'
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
import { isPrintable, isTicket, pcPrinterOf, type PrintJob } from './printJob'
import { getPrintCommandType } from './printerRules'
import { Refusal, render } from './render'

const BUSY = '正在发送打印数据，请稍候...'
const BAD_DATA = '打印数据异常，请重试！'
const REPLACED = '前一个打印任务已取消，请稍后补打'

/** The job that waits for the user to choose a printer; the chooser settles it. */
export const printerPromise = {
  resolve: () => {},
  reject: (_reason?: unknown) => {}
}
let waitingJobs = 0

function logConnection() {
  const { address, name: printerName } = bluetoothPrinter()
  const hasAddress = Boolean(address)
  const isPrinterConnectedFlag = appStore.getters['bluetooth/isPrinterConnected']
  const isConnected = isPrinterConnectedFlag || hasAddress
  logPrint('gotoPrintConnectState', { hasAddress, isConnected, isPrinterConnectedFlag, printerName })
}

function openChooser(job: PrintJob, attempt: Attempt, reason: string) {
  logPrint('gotoPrint-openPrinterList', { reason })
  attempt.hideMask()
  showText('请选择打印机')
  // The chooser has room for one job.
  if (waitingJobs) showFail(REPLACED)
  printerPromise.reject()
  waitingJobs++
  return new Promise<void>((resolve, reject) => {
    Object.assign(printerPromise, { resolve, reject })
    window.handleOpenPrintDeviceDialog?.(job)
  }).finally(() => waitingJobs--)
}

/** The job waits until a printer of this PC has been chosen for its kind. */
function waitForPcPrinter(job: PrintJob) {
  const waiting = ServerConfig.usbPrinterParams
  if (Object.keys(waiting).length && !isEqual(waiting, job)) showFail(REPLACED)
  ServerConfig.usbPrinterParams = { ...job }
  window.handleOpenPrintDialog?.()
}
on('signedOut', () => void (ServerConfig.usbPrinterParams = {}))

let jobsUnderWay = 0
/** What has been sent may still be on its way to the paper for so long, in ms. */
const COMES_OUT_IN = 1500

/** Drawer, render, send: the same road for every channel, and for the chooser, which its user may leave meanwhile. */
export async function printOn(channel: PrintChannel, job: PrintJob, attempt: Attempt, isWanted = () => true) {
  jobsUnderWay++
  try {
    if (isTicket(job)) CashDrawerService.open()
    const pieces = await render(job, channel)
    if (isWanted()) await sendAll(pieces, channel, attempt)
  } catch (error) {
    if (error instanceof Refusal) {
      showFail(error.message)
      // The printer may be the reason; but it isn't taken away from another job.
      if (jobsUnderWay === 1) void disconnectDevice('printer')
    }
    throw error
  } finally {
    setTimeout(() => jobsUnderWay--, COMES_OUT_IN)
  }
}

async function sendAll(pieces: PrintCommand[], channel: PrintChannel, attempt: Attempt) {
  if (pieces.some(({ cmdContent }) => !cmdContent)) {
    await tellFailure(attempt, { how: 'alert', text: BAD_DATA })
    throw new Error(BAD_DATA)
  }
  const start = async (piece: PrintCommand, index: number) => {
    if (pieces.length > 1) await delay(channel.spacing * (index + 1))
    await channel.print(piece, attempt)
    // The till is free when the last one is out, though one before it may still wait for its answer.
    if (index === pieces.length - 1) attempt.hideMask()
  }
  // A copy that fails doesn't keep the others from the paper.
  const results = await Promise.allSettled(pieces.map(start))
  const failure = results.find((result) => result.status === 'rejected')
  if (!failure) return
  if (pieces.length > 1) logPrint('batchPrintFailed', { printCopy: pieces.length, message: failure.reason.message })
  throw failure.reason
}

/** The one road from a screen's print request to a printer. */
export function usePrint() {
  let attempt: Attempt | undefined

  async function gotoPrint(request: PrintJob, loadingText?: string): Promise<void> {
    if (attempt?.isBusy() || isAlertOpen()) return showText(BUSY)
    if (!isPrintable(request)) throw new Error('不支持的打印类型')
    const current = (attempt = startAttempt(request.orderSn))
    const job = cloneDeep(request)
    logConnection()
    current.showMask(loadingText || BUSY)
    try {
      await printWhereItCan(job, current)
    } finally {
      current.hideMask()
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
  attempt.hideMask()
  waitForPcPrinter(job)
}
