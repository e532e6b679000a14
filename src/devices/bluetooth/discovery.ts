import { delay } from 'es-toolkit'
import { LIMITS } from '@/core/base/limits'
import { showFail } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { askPlugin, nativePlugins, type BleDeviceRecord, type BluetoothPlugin, type DeviceKind } from '../native'
import { logStep, whatFailed, type HandleError } from './failures'
import { locationRefusal } from './locationRefusal'

type Found = (device: BleDeviceRecord) => void

/** Scan guns aren't found when their search starts right after another one. */
const SCANNER_PAUSE = 450

/** The searches that screens want now. One that is stopped or replaced while it is being prepared doesn't begin. */
const wanted: Partial<Record<DeviceKind, symbol>> = {}
export const isSearching = (kind: DeviceKind) => Boolean(wanted[kind])

async function stopNativeScan(kind: DeviceKind, plugin: BluetoothPlugin) {
  logStep({ deviceType: kind, action: 'stopScan' })
  // A stop that the plugin doesn't confirm counts as done.
  await askPlugin<void>(
    (done, failed) =>
      kind === 'printer' ? plugin.stopScanPrinters(done, failed) : plugin.stopScanScanners(done, failed),
    '停止扫描失败',
    LIMITS.endOfSearch
  ).then(
    () => logStep({ deviceType: kind, action: 'stopScan-cb' }),
    ({ message }: Error) => logStep({ deviceType: kind, action: 'stopScan-error', errMsg: message })
  )
}

/** Never fails, and never takes longer than 8 s. */
export async function stopScan(kind: DeviceKind) {
  const plugin = nativePlugins().BluetoothDevice
  delete wanted[kind]
  if (plugin) await stopNativeScan(kind, plugin)
}

function noteRefusal(error: unknown) {
  if (whatFailed(error) !== 'Location permission not granted') return
  locationRefusal.note()
  showFail('请同意授权位置权限，否则无法连接蓝牙扫码枪！')
}

/** A search that could not be started. */
export async function handleScanError(error: unknown, kind: DeviceKind, handleError: HandleError): Promise<never> {
  noteRefusal(error)
  await stopScan(kind)
  handleError(error, 'startScan', kind)
  throw error
}

/** The plugin gave up a search that it had begun. */
function scanFailed(error: unknown, kind: DeviceKind) {
  logStep({ deviceType: kind, action: 'scanFail', errMsg: error || '' })
  noteRefusal(error)
}

const webViewIdle = () =>
  new Promise<void>((resolve) =>
    window.requestIdleCallback ? window.requestIdleCallback(() => resolve(), { timeout: 500 }) : setTimeout(resolve)
  )

/**
 * Searches until it is stopped; a device may be reported many times. For printers the promise stays open meanwhile and
 * fails with the search, for scan guns it resolves as soon as the search runs.
 */
export async function startScan(kind: DeviceKind, found: Found, handleError: HandleError): Promise<void> {
  const plugin = nativePlugins().BluetoothDevice
  if (!plugin) return
  const search = (wanted[kind] = Symbol(kind))
  appStore.commit(kind === 'printer' ? 'bluetooth/CLEAR_PRINTER_LIST' : 'bluetooth/CLEAR_SCANNER_LIST')
  await stopNativeScan(kind, plugin)
  logStep({ deviceType: kind, action: 'startScan' })
  if (kind === 'scanner') {
    await delay(SCANNER_PAUSE)
    await webViewIdle()
  }
  if (wanted[kind] !== search) return
  if (kind === 'printer')
    return new Promise((_, reject) =>
      plugin.scanPrinters(found, (error) => {
        scanFailed(error, kind)
        reject(new Error(String(error || 'scanPrinters error')))
      })
    )
  try {
    // Reports come in bursts; the plugin doesn't wait for the screen.
    plugin.scanScanners(
      (device) => setTimeout(found, 0, device),
      (error) => scanFailed(error, kind)
    )
  } catch (error) {
    return handleScanError(error, kind, handleError)
  }
}

export async function getPairedBlueList(handleError: HandleError) {
  const plugin = nativePlugins().BluetoothDevice
  if (!plugin) return
  try {
    return await askPlugin<BleDeviceRecord[]>(
      (done, failed) => plugin.getPairedPrinters(done, failed),
      'getPairedBlueList error'
    )
  } catch (error) {
    handleError(error, 'getPairedBlueList')
    throw error
  }
}
