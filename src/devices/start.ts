import { pluginProxy } from '@/core/base/host/plugins'
import { KeychainService } from '@/core/base/kept/keychain'
import { isIpad, isPC } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { hasAgreed } from '@/core/store/agreement'
import { BluetoothService } from './bluetooth/BluetoothService'
import { nativePlugins } from './native'
import { deliverCode } from './scanner/receivers'

/** Distribution channels whose terminals are told apart as soon as the channel is known. */
const DEVICE_ID_CHANNELS = ['LHdownload-Channel', 'shangmi-Channel', 'Umeng-Channel']

function identifyDevice() {
  const { Analytics, DeviceInformation } = nativePlugins()
  DeviceInformation?.start(({ serialNumber, model }) => {
    if (serialNumber) {
      ServerConfig.lhRetailSn = serialNumber
      appStore.commit('user/SET_REtailSN', serialNumber)
    }
    if (model) appStore.commit('user/SET_DEVICE_MODEL', model)
  })
  Analytics?.start()
}

function readChannel() {
  if (ServerConfig.androidChannel || isIpad()) return
  nativePlugins().AppUpdate?.getMetaData(
    (channel) => {
      ServerConfig.androidChannel = channel
      if (DEVICE_ID_CHANNELS.includes(channel)) identifyDevice()
    },
    () => {},
    'UMENG_CHANNEL'
  )
}

function startBluetooth() {
  const bluetooth = new BluetoothService()
  void bluetooth.initBluetoothService(() => setTimeout(() => void bluetooth.autoConnectToDevice(), 700))
}

/** A screen that takes the scanner while the event is handled gets the code. */
const onScanCode = (event: Event & { value?: unknown }) =>
  setTimeout(() => {
    if (isPC() || appStore.getters['bluetooth/isScannerConnected']) return
    deliverCode(String(event.value ?? '').trim())
  })

const startUsbScanner = () =>
  pluginProxy.scanner!(
    'singleShoot',
    () => {
      ServerConfig.isConnectScanner.usb = true
      document.addEventListener('scanner.scanCode', onScanCode)
    },
    () => {
      ServerConfig.isConnectScanner.usb = false
      console.error('scanner start error')
    }
  ).error(undefined, true)

/**
 * Starts scanners and printers, once, when the native host is ready and the user has agreed to the privacy terms, now
 * or by an earlier sign-in. Called whenever one of these may have come true.
 */
export function initDeviceOnce(isLogin = false) {
  readChannel()
  if (!ServerConfig.deviceready || ServerConfig.executeOnlyOnce) return
  if (!isLogin && !hasAgreed()) return
  ServerConfig.executeOnlyOnce = true
  KeychainService.onDeviceReady()
  setTimeout(startBluetooth, 500)
  if (isIpad()) {
    ServerConfig.isConnectScanner.usb = false
    return
  }
  startUsbScanner()
  identifyDevice()
}
