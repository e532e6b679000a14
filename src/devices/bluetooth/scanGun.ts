import { latest } from '@/core/base/latest'
import { setErrorAliLog } from '@/core/base/log'
import { showFail } from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { nativePlugins, type BleDeviceRecord, type DeviceKind } from '../native'
import { getScannerDeviceInfo, getY6Name, loadCompatibleRules } from './compatibleRules'
import { connectedDevice, disconnectDevice, forgetDevice } from './connection'
import { deliverCode } from '../scanner/receivers'
import { logStep, whatFailed, type HandleError } from './failures'

const newConnection = latest()

/** Keeps a scan gun that has connected and takes its codes, if it is a model that the till knows. */
export async function afterConnectScanner(device: BleDeviceRecord, handleError: HandleError) {
  const isNewest = newConnection()
  try {
    // A remembered gun can be back before the list of models has arrived.
    await loadCompatibleRules('scanner', handleError)
    if (!isNewest()) return false
    const gun = { ...device, deviceFullName: device.deviceFullName || getY6Name(device) }
    appStore.commit('bluetooth/SET_CONNECTED_SCANNER_DEVICE', gun)
    const model = getScannerDeviceInfo(device.name!)
    if (!model) {
      void disconnectDevice('scanner')
      showFail('当前设备不是已对接的蓝牙扫码枪，请重新连接！')
      return false
    }
    const source = window.isIpad
      ? ([model.serviceUuidForIOS, model.characteristicsUuidForIOS] as const)
      : ([model.serviceUuidForAndroid, model.characteristicsUuidForAndroid] as const)
    // A failure needs no message: it disconnects the gun, and the screens show that.
    enableNotification('scanner', ...source).catch(() => {})
    return true
  } catch (error) {
    handleError(error, 'afterConnectScanner', 'scanner')
    return false
  }
}

export function scanGunLeft() {
  newConnection()
  forgetDevice('scanner')
}

/** One notification is one code. */
function deliver(code: string) {
  // Customers' payment codes are among them: only the length is told.
  logStep({ codeLength: code.length, scanFn: Boolean(ServerConfig.scannerCallbackFunction) })
  if (code && !window.isPC) deliverCode(code)
}

/** Takes what the connected device sends, for as long as it sends. The promise only ever fails. */
export async function enableNotification(kind: DeviceKind, service: string, characteristic: string) {
  const plugin = nativePlugins().BluetoothDevice
  if (!plugin) return
  const device = connectedDevice(kind)
  if (!device?.address) throw new Error('No device connected')
  logStep('启用通知')
  const receive = (data: unknown) => {
    const isConfirmation = !data || (typeof data === 'string' && !data.trim())
    if (isConfirmation) logStep('通知启用成功')
    else deliver(plugin.fromUtf8(data).trim())
  }
  try {
    // No call that has an answer: it ends with the connection.
    await new Promise<never>((_, failed) =>
      plugin.enableNotificationService(kind, receive, failed, service, characteristic)
    )
  } catch (error) {
    setErrorAliLog('blue-service-notification', whatFailed(error))
    // A device that has been exchanged may say so when the new one is already there.
    if (connectedDevice(kind) === device) void disconnectDevice(kind)
    throw error instanceof Error ? error : new Error(String(error || 'Failed to enable notification'))
  }
}
