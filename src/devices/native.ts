import { callInTime } from '@/core/base/limits'
import type { BleDeviceRecord } from '@/core/store/bluetooth'

/**
 * The native host's device plugins, as the app calls them. A container that names or shapes them otherwise is
 * fitted in here; nothing else touches them.
 */

type Done<T = void> = (result: T) => void
type Failed = (error?: unknown) => void

export type { BleDeviceRecord }
export type DeviceKind = 'printer' | 'scanner'

export interface BluetoothPlugin {
  getBluetoothStatus(done: Done<'open' | 'close'>, failed: Failed): void
  /** Reconnects the scan gun that the plugin remembers. */
  autoStart(done: Done<unknown>, failed: Failed): void
  scanPrinters(found: Done<BleDeviceRecord>, failed: Failed): void
  scanScanners(found: Done<BleDeviceRecord>, failed: Failed): void
  stopScanPrinters(done: Done, failed: Failed): void
  stopScanScanners(done: Done, failed: Failed): void
  connectPrinter(device: BleDeviceRecord, done: Done<unknown>, failed: Failed): void
  connectScanner(device: BleDeviceRecord, done: Done<unknown>, failed: Failed): void
  disconnectPrinter(done: Done, failed: Failed): void
  disconnectScanner(done: Done, failed: Failed): void
  readDeviceSn(done: Done<string>, failed: Failed): void
  getPairedPrinters(done: Done<BleDeviceRecord[]>, failed: Failed): void
  enableNotificationService(
    kind: DeviceKind,
    data: Done<unknown>,
    failed: Failed,
    service: string,
    characteristic: string
  ): void
  fromUtf8(data: unknown): string
  /** Type 1 is Bluetooth Low Energy, 0 the classic kind. */
  printInstructions(done: Done, failed: Failed, data: unknown, copies: number, type: 0 | 1): void
  /** Sends the bytes of a hexadecimal text to the printer; its answer comes back the same way. */
  sendCmd?(done: Done<string>, failed: Failed, command: string): void
  openCashDrawer?(): void
}

export interface UsbDevice {
  deviceId?: string | number
  productName?: string
  serialNumber?: string
}
interface UsbPlugin {
  usbDeviceList(done: Done<UsbDevice[]>, failed: Failed): void
  openUsbDevice(done: Done, failed: Failed, deviceId: string | number, category: number): void
  sendData(done: Done, failed: Failed, command: string): void
}
interface ScanView {
  dialogScan(done: Done<{ cancelled?: boolean; text?: string }>, failed: Failed): void
}
/** Knows the app's package and installs newer ones. */
export interface UpdatePlugin {
  getMetaData(done: Done<string>, failed: Failed, name: string): void
  getAppVersion(done: Done<string>, failed: Failed): void
  /** Fetches and reads a version file. */
  getServerVerInfo(done: Done<unknown>, failed: Failed, address: string): void
  startUpdate(): void
}
interface NativePlugins {
  Analytics?: { start(): void }
  AppUpdate?: UpdatePlugin
  BluetoothDevice?: BluetoothPlugin
  DeviceInformation?: { start(told: Done<{ serialNumber?: string; model?: string }>): void }
  usbPlugin?: UsbPlugin
  bluetoothPrinter?: { openCashDrawer?(): void }
  CashDrawer?: { open?(done: Done, failed: Failed): void }
  LanheQrcodeScan?: ScanView
}

/** The container's plugins; each is missing where the host doesn't bring it, all of them in a browser. */
export const nativePlugins = (): NativePlugins => window.cordova?.plugins ?? {}

/** The plugin failed without saying why: the message is for the log. */
class Unexplained extends Error {}

/** A callback-style call as a promise that fails with the plugin's value as its message, or after a time. */
export const askPlugin = <T>(call: (done: Done<T>, failed: Failed) => void, fallback = '', limit?: number) =>
  callInTime<T>(call, limit).catch((error: unknown) => {
    if (error instanceof Error) throw error
    const reason = typeof error === 'object' ? (error as Partial<Error> | null)?.message : error
    throw reason ? new Error(String(reason)) : new Unexplained(fallback)
  })

/** Why a call has failed, for the user to read; these words where the plugin has none. */
export const reasonOf = (error: unknown, otherwise: string) =>
  error instanceof Unexplained ? otherwise : (error as Error).message || otherwise
