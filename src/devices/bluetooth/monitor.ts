import { PermissionService } from '@/core/base/host/permissions'
import { setErrorAliLog } from '@/core/base/log'
import { appStore } from '@/core/store'
import { askPlugin, nativePlugins, type BleDeviceRecord, type DeviceKind } from '../native'
import { loadCompatibleRules } from './compatibleRules'
import { disconnectDevice, forgetDevice, getBluetoothStatus } from './connection'
import { isSearching, stopScan } from './discovery'
import { logStep, type HandleError } from './failures'
import { locationRefusal } from './locationRefusal'
import { afterConnectScanner, scanGunLeft } from './scanGun'

/**
 * A scanner that types counts as connected whatever Bluetooth does. Without the mark, its codes would arrive a second
 * time from the USB plugin.
 */
function markScanner(isGunConnected: boolean) {
  const keyboard = window.scannerListener
  const isTyping = Boolean(keyboard?.decodes && keyboard.isListening)
  appStore.commit('bluetooth/UPDATE_SCANNER_CONNECTION', isGunConnected || isTyping)
}

/** Asks the plugin for the scan gun that it remembers; once, and only while Bluetooth is on and may be used. */
export async function autoConnectToDevice(handleError: HandleError) {
  const plugin = nativePlugins().BluetoothDevice
  if (!plugin || locationRefusal.isNoted()) return
  if (appStore.getters['bluetooth/bluetoothStatus'] !== 'open') return console.info('未开启蓝牙，无法触发自动连接设备')
  try {
    await PermissionService.checkFeaturePermission('bleScan')
  } catch (error) {
    return handleError(error, 'autoConnectToDevice', 'scanner')
  }
  logStep({ deviceType: 'scanner', action: 'autoStart' })
  askPlugin<unknown>((done, failed) => plugin.autoStart(done, failed)).then(
    () => console.info('存在记忆设备，自动连接设备...'),
    (error) => {
      handleError(error, 'autoConnectToDevice-autoStart', 'scanner')
      // The plugin may go on looking for it. What a user has begun to look for since is another matter.
      if (!isSearching('scanner')) void stopScan('scanner')
    }
  )
}

interface AdapterEvent {
  state?: string
}
interface ConnectionEvent {
  deviceType: DeviceKind
  isConnected: boolean
  device: BleDeviceRecord
}
/** The plugin's events carry their fields on themselves. */
const onNative = <Fields>(name: string, listener: (fields: Fields) => void) =>
  document.addEventListener(name, (event) => listener(event as Fields))

/** Keeps the store true to the devices for as long as the page lives. */
export function startBluetoothStateMonitor(handleError: HandleError) {
  if (!nativePlugins().BluetoothDevice) return

  onNative<AdapterEvent>('bluetoothStateChange', ({ state }) => {
    if (state !== 'open' && state !== 'close') return
    appStore.commit('bluetooth/SET_BLUETOOTH_status', state)
    void (state === 'open' ? autoConnectToDevice(handleError) : disconnectDevice('scanner'))
  })

  onNative<ConnectionEvent>('connectStateChange', ({ deviceType, isConnected, device }) => {
    setErrorAliLog('blue-service-connectSateListen', { ...device, isConnected })
    if (deviceType === 'scanner') {
      markScanner(isConnected)
      if (isConnected) void afterConnectScanner(device, handleError)
      else scanGunLeft()
    } else {
      appStore.commit('bluetooth/UPDATE_PRINTER_CONNECTION', isConnected)
      if (isConnected) {
        logStep(device)
        appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', device)
      } else forgetDevice('printer')
    }
  })

  onNative<object>('notificationStateChange', (fields) => setErrorAliLog('notificationStateChange', { ...fields }))
}

/** Once a run, at start. Ready is called when the known models are loaded; never without the plugin. */
export async function initBluetoothService(handleError: HandleError, ready?: () => void) {
  if (!nativePlugins().BluetoothDevice) return console.info('蓝牙服务不存在')
  setErrorAliLog('blue-service-initBluetoothService')
  appStore.commit('bluetooth/RESET_RUNTIME_PRESERVE_COMPAT')
  markScanner(false)
  getBluetoothStatus().catch((error) => handleError(error, 'getBluetoothStatus'))
  startBluetoothStateMonitor(handleError)
  await loadCompatibleRules('scanner', handleError)
  await loadCompatibleRules('printer', handleError)
  ready?.()
}
