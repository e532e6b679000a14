import { cloneDeep } from 'es-toolkit'
import type { PrintCommand } from '@/api/printing'
import { showFail, showText } from '@/core/base/messages'
import { isPC } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import { Storage } from '@/core/base/storage'
import { appStore } from '@/core/store'
import type { BleDeviceRecord } from '../native'
import { isAlertOpen, logPrint, startAttempt, tellFailure, type Attempt } from './attempts'
import { CashDrawerService } from './cashDrawer'
import { bluetoothChannel, forgetBluetoothPrinter, onPrinterDisconnect } from './channels/bluetooth'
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
import { render } from './render'
import { BAD_DATA, DISCONNECTED } from './sending'

const BUSY = '正在发送打印数据，请稍候...'

/** The job that waits for the user to choose a printer; the chooser settles it. */
export const printerPromise = {
  resolve: () => {},
  reject: (_reason?: unknown) => {}
}

function openChooser(job: PrintJob, attempt: Attempt, reason: string) {
  attempt.hideMask()
  forgetBluetoothPrinter()
  logPrint('gotoPrint-openPrinterList', { reason })
  showText('请选择打印机')
  return new Promise<void>((resolve, reject) => {
    Object.assign(printerPromise, { resolve, reject })
    window.handleOpenPrintDeviceDialog?.(job)
  })
}

/** The job waits until a printer of this PC has been chosen for its kind. */
export function waitForPcPrinter(job: PrintJob) {
  ServerConfig.usbPrinterParams = { ...job }
  window.handleOpenPrintDialog?.()
}

/** Drawer, render, send: the same road for every channel, and for the chooser. */
export async function printOn(channel: PrintChannel, job: PrintJob, attempt: Attempt) {
  if (!isPrintable(job)) throw new Error('不支持的打印类型')
  if (isTicket(job)) CashDrawerService.open()
  const pieces = await render(job, channel)
  if (pieces.some(({ cmdContent }) => !cmdContent)) {
    attempt.hideMask()
    showFail(BAD_DATA)
    throw new Error(BAD_DATA)
  }
  const start = async (piece: PrintCommand, index: number) => {
    if (pieces.length > 1 && channel.spacing)
      await new Promise((resolve) => setTimeout(resolve, channel.spacing * (index + 1)))
    return channel.print(piece, attempt)
  }
  // A copy that fails doesn't keep the others from the paper.
  const results = await Promise.allSettled(pieces.map(start))
  const failure = results.find((result) => result.status === 'rejected')
  if (failure) throw failure.reason
}

async function printOverBluetooth(printer: BleDeviceRecord, job: PrintJob, attempt: Attempt) {
  let lost = false
  const stopListening = onPrinterDisconnect(() => (lost = true))
  const mustBeThere = () => {
    if (lost) throw new Error(DISCONNECTED)
  }
  const channel = bluetoothChannel(printer)
  try {
    await getPrintCommandType(printer.name)
    mustBeThere()
    await printOn({ ...channel, print: async (piece, at) => (mustBeThere(), channel.print(piece, at)) }, job, attempt)
  } catch (error) {
    if (lost)
      await tellFailure(attempt, {
        channel: 'printer',
        how: 'alert',
        text: DISCONNECTED,
        forgetPrinter: forgetBluetoothPrinter
      })
    // What the user has been told needs no second word from the screen.
    if (!attempt.hasTold('printer')) throw error
  } finally {
    stopListening()
  }
}

const bluetoothPrinter = () => {
  const device = (appStore.getters['bluetooth/connectedPrinterDevice'] ?? {}) as BleDeviceRecord
  return { device, isConnected: appStore.getters['bluetooth/isPrinterConnected'] || Boolean(device.address) }
}

/** The one road from a screen's print request to a printer. */
export function usePrint() {
  let attempt: Attempt | undefined

  async function gotoPrint(request: PrintJob, loadingText = BUSY): Promise<void> {
    if (attempt?.isBusy() || isAlertOpen()) return showText(BUSY)
    const current = (attempt = startAttempt())
    const job = cloneDeep(request)
    printerPromise.reject()
    if (!isPC() && !rememberedUsbPrinter().deviceId && !bluetoothPrinter().isConnected)
      return openChooser(job, current, 'printer-disconnected-before-print')
    current.showMask(loadingText)
    try {
      await printWhereItCan(job, current)
    } finally {
      current.hideMask()
    }
  }
  return { gotoPrint }
}

async function printWhereItCan(job: PrintJob, attempt: Attempt): Promise<void> {
  const usb = rememberedUsbPrinter()
  if (usb.deviceId && !(await isUsbPrinterAttached(usb))) {
    logPrint('gotoPrint-usb-offline-fallback', { usbDeviceId: usb.deviceId })
    forgetUsbPrinter()
  }
  if (rememberedUsbPrinter().deviceId) {
    try {
      await openUsbPrinter(usb)
    } catch {
      forgetUsbPrinter()
      return openChooser(job, attempt, 'usb-not-opened')
    }
    return printOn(usbChannel, job, attempt)
  }
  const { device, isConnected } = bluetoothPrinter()
  if (device.address && isConnected) return printOverBluetooth({ ...device }, job, attempt)
  if (!isPC()) return openChooser(job, attempt, 'printer-not-selected')
  const printerName = Storage.localStorage.get<string>(pcPrinterOf(job))
  if (printerName) return printOn(localServiceChannel(printerName), job, attempt)
  attempt.hideMask()
  waitForPcPrinter(job)
}
