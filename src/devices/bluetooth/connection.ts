import { LIMITS } from '@/core/base/limits'
import { appStore } from '@/core/store'
import { askPlugin, nativePlugins, type BleDeviceRecord, type BluetoothPlugin, type DeviceKind } from '../native'
import { checkBlePrinter } from '../printing/printerRules'
import { logStep, whatFailed } from './failures'

export const connectedDevice = (kind: DeviceKind): BleDeviceRecord | null =>
  appStore.getters[kind === 'printer' ? 'bluetooth/connectedPrinterDevice' : 'bluetooth/connectedScannerDevice']

export function forgetDevice(kind: DeviceKind) {
  if (kind === 'printer') appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', {})
  else appStore.commit('bluetooth/SET_CONNECTED_SCANNER_DEVICE', null)
}

/** Whether Bluetooth is switched on. */
export async function getBluetoothStatus() {
  const plugin = nativePlugins().BluetoothDevice
  if (!plugin) return
  const status = await askPlugin<'open' | 'close'>(
    (done, failed) => plugin.getBluetoothStatus(done, failed),
    'Failed to get bluetooth status'
  )
  appStore.commit('bluetooth/SET_BLUETOOTH_status', status)
  return status
}

async function connectPrinter(device: BleDeviceRecord, plugin: BluetoothPlugin) {
  device.type = checkBlePrinter(device.name, 'isUseBle') ? 'ble' : 'classic'
  const log = (outcome: string, details: object) =>
    logStep({ ...details, deviceType: 'printer', action: `connectToDevice-${outcome}` })
  try {
    const data = await askPlugin<unknown>(
      (done, failed) => plugin.connectPrinter(device, done, failed),
      'Failed to connect printer',
      LIMITS.connection
    )
    appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', device)
    log('success', { data })
    return data
  } catch (error) {
    log('error', { error: whatFailed(error) })
    throw error
  }
}

/** The store learns of a scan gun when the plugin reports the connection. */
async function connectScanner(device: BleDeviceRecord, plugin: BluetoothPlugin) {
  logStep('开始连接蓝牙设备...')
  try {
    const data = await askPlugin<unknown>(
      (done, failed) => plugin.connectScanner(device, done, failed),
      'Failed to connect scanner',
      LIMITS.connection
    )
    logStep('连接蓝牙设备成功...')
    return data
  } catch (error) {
    logStep('连接蓝牙设备失败...')
    throw error
  }
}

/** One printer and one scan gun at a time: another one of the kind is disconnected first. */
export async function connectToDevice(device: BleDeviceRecord | undefined, kind: DeviceKind) {
  const plugin = nativePlugins().BluetoothDevice
  if (!plugin) return
  if (!device?.address) return console.info('Invalid device information')
  logStep({ device, deviceType: kind, action: 'connectToDevice' })
  const present = connectedDevice(kind)?.address
  if (present && present !== device.address) await disconnectDevice(kind)
  return kind === 'printer' ? connectPrinter(device, plugin) : connectScanner(device, plugin)
}

/** Never fails. */
export async function disconnectDevice(kind: DeviceKind) {
  const plugin = nativePlugins().BluetoothDevice
  if (!plugin) return
  logStep('开始断开连接')
  try {
    await askPlugin<void>((done, failed) =>
      kind === 'printer' ? plugin.disconnectPrinter(done, failed) : plugin.disconnectScanner(done, failed)
    )
    forgetDevice(kind)
    logStep('断开连接成功')
  } catch {
    logStep('断开连接失败')
  }
}

/** The serial number of the connected printer. */
export async function readDeviceSn() {
  const plugin = nativePlugins().BluetoothDevice
  return plugin && askPlugin<string>((done, failed) => plugin.readDeviceSn(done, failed))
}
