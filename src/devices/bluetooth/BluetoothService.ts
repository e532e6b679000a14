import { setErrorAliLog } from '@/core/base/log'
import type { BleDeviceRecord, DeviceKind } from '../native'
import { getScannerDeviceInfo, getY6Name, loadCompatibleRules } from './compatibleRules'
import { connectToDevice, disconnectDevice, getBluetoothStatus, readDeviceSn } from './connection'
import { getPairedBlueList, handleScanError, startScan, stopScan } from './discovery'
import { whatFailed, type BluetoothFailure, type HandleError } from './failures'
import { autoConnectToDevice, initBluetoothService, startBluetoothStateMonitor } from './monitor'
import { afterConnectScanner, enableNotification } from './scanGun'

/**
 * Bluetooth scan guns and printers. What is known of them stands in the store, so whoever needs the service makes one.
 * Without the native plugin, on a PC or in a browser, its calls give nothing.
 */
export class BluetoothService {
  constructor(
    readonly errorCallback = (failure: BluetoothFailure): void => console.error('blueTooth Error', failure)
  ) {}

  handleError: HandleError = (error, method, deviceType) => {
    const failure: BluetoothFailure = {
      method,
      message: whatFailed(error),
      timestamp: new Date().toISOString(),
      deviceType: deviceType ?? ''
    }
    this.errorCallback(failure)
    setErrorAliLog(method, failure)
  }

  getY6Name = getY6Name
  getCompatibleScanner = () => loadCompatibleRules('scanner', this.handleError)
  getCompatiblePrinter = () => loadCompatibleRules('printer', this.handleError)
  getScannerDeviceInfo = getScannerDeviceInfo

  initBluetoothService = (ready?: () => void) => initBluetoothService(this.handleError, ready)
  startBluetoothStateMonitor = () => startBluetoothStateMonitor(this.handleError)
  autoConnectToDevice = () => autoConnectToDevice(this.handleError)
  getBluetoothStatus = getBluetoothStatus

  startScan = (kind: DeviceKind = 'printer', found: (device: BleDeviceRecord) => void) =>
    startScan(kind, found, this.handleError)
  stopScan = (kind: DeviceKind = 'printer') => stopScan(kind)
  handleScanError = (error: unknown, kind: DeviceKind) => handleScanError(error, kind, this.handleError)
  getPairedBlueList = () => getPairedBlueList(this.handleError)

  connectToDevice = (device?: BleDeviceRecord, kind: DeviceKind = 'printer') => connectToDevice(device, kind)
  disconnectDevice = (kind: DeviceKind = 'printer') => disconnectDevice(kind)
  readDeviceSn = readDeviceSn

  afterConnectScanner = (device: BleDeviceRecord) => afterConnectScanner(device, this.handleError)
  enableNotification = (kind: DeviceKind = 'scanner', service: string, characteristic: string) =>
    enableNotification(kind, service, characteristic)
}
