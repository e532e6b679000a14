import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { remoteJsonConfig } from '@/core/base/backend/remoteConfig'
import { PermissionService } from '@/core/base/host/permissions'
import { setErrorAliLog } from '@/core/base/log'
import * as messages from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import type { BleDeviceRecord, BluetoothPlugin } from '../native'
import { createPlainScannerListener, createScannerListener, startScannerListener } from '../scanner/keyListener'
import { BluetoothService } from './BluetoothService'

vi.mock('@/core/base/log')
vi.mock('@/core/base/backend/remoteConfig')

const GUN = { name: 'gun 7', address: 'AA:01' }
const RULES = [
  {
    name: 'gun',
    showName: 'Y6',
    serviceUuidForIOS: 'ios-s',
    characteristicsUuidForIOS: 'ios-c',
    serviceUuidForAndroid: 'and-s',
    characteristicsUuidForAndroid: 'and-c'
  },
  { name: 'LE', isUseBle: true }
]

/** Confirms every call that doesn't last, one turn later. */
const confirms = () => vi.fn((...args: unknown[]) => void Promise.resolve().then(args.at(-2) as () => void))
function fakePlugin() {
  const calls = {
    getBluetoothStatus: vi.fn((done: (status: 'open') => void) => done('open')),
    autoStart: confirms(),
    scanPrinters: vi.fn(),
    scanScanners: vi.fn(),
    stopScanPrinters: confirms(),
    stopScanScanners: confirms(),
    connectPrinter: confirms(),
    connectScanner: confirms(),
    disconnectPrinter: confirms(),
    disconnectScanner: confirms(),
    enableNotificationService: vi.fn(),
    fromUtf8: (data: unknown) => String(data)
  }
  window.cordova = { plugins: { BluetoothDevice: calls as unknown as BluetoothPlugin } }
  return calls
}

const happens = (name: string, fields: object) => document.dispatchEvent(Object.assign(new Event(name), fields))
const gunConnects = (isConnected: boolean, device: BleDeviceRecord = GUN) =>
  happens('connectStateChange', { deviceType: 'scanner', isConnected, device })
const gun = () => appStore.state.bluetooth.scanner

// The monitor listens for as long as the page lives; here each test has a page of its own.
const listeners: [string, EventListenerOrEventListenerObject][] = []
let plugin: ReturnType<typeof fakePlugin>
let service: BluetoothService
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.spyOn(messages, 'showFail').mockImplementation(() => {})
  vi.spyOn(PermissionService, 'checkFeaturePermission').mockResolvedValue()
  vi.mocked(remoteJsonConfig).mockResolvedValue(RULES)
  const listen = document.addEventListener.bind(document)
  vi.spyOn(document, 'addEventListener').mockImplementation(
    (name: string, listener: EventListenerOrEventListenerObject) => {
      listeners.push([name, listener])
      listen(name, listener)
    }
  )
  appStore.commit('bluetooth/SET_COMPATIBLE_DEVICES', [])
  appStore.commit('bluetooth/SET_COMPATIBLE_PRINTER', [])
  plugin = fakePlugin()
  service = new BluetoothService(() => {})
})
afterEach(() => {
  for (const [name, listener] of listeners.splice(0)) document.removeEventListener(name, listener)
  window.cordova = window.scannerListener = undefined
  ServerConfig.scannerCallbackFunction = null
  vi.useRealTimers()
})

test('a known scan gun delivers its codes to whoever is in charge, and no log learns them', async () => {
  const receive = vi.fn()
  await service.initBluetoothService()
  gunConnects(true)
  await vi.runAllTimersAsync()
  expect(gun()).toMatchObject({ isConnected: true, connectedDevice: { deviceFullName: 'Y6_AA01' } })
  const [kind, send, , ...source] = plugin.enableNotificationService.mock.lastCall!
  expect([kind, ...source]).toEqual(['scanner', 'and-s', 'and-c'])

  send('134567890123456789')
  ServerConfig.scannerCallbackFunction = receive
  for (const data of [undefined, ' ', ' 134567890123456789\r']) send(data)
  expect(receive.mock.calls).toEqual([['134567890123456789']])
  expect(JSON.stringify(vi.mocked(setErrorAliLog).mock.calls)).not.toContain('13456')
})

test('an unknown one is sent away', async () => {
  await service.initBluetoothService()
  gunConnects(true, { name: 'headphones', address: 'AA:02' })
  await vi.runAllTimersAsync()
  expect(plugin.disconnectScanner).toHaveBeenCalledOnce()
  expect(plugin.enableNotificationService).not.toHaveBeenCalled()
  expect(messages.showFail).toHaveBeenCalledWith('当前设备不是已对接的蓝牙扫码枪，请重新连接！')
  expect(gun().connectedDevice).toBeNull()
})

test('a gun that is back before the list of models waits for it, and may leave meanwhile', async () => {
  window.isIpad = true
  let arrive = (_rules: unknown) => {}
  vi.mocked(remoteJsonConfig).mockReturnValue(new Promise((resolve) => (arrive = resolve)))
  void service.initBluetoothService()
  gunConnects(true)
  gunConnects(false)
  gunConnects(true, { ...GUN, address: 'AA:03' })
  arrive(RULES)
  await vi.runAllTimersAsync()
  expect(gun().connectedDevice?.address).toBe('AA:03')
  expect(plugin.enableNotificationService).toHaveBeenCalledOnce()
  expect(plugin.enableNotificationService.mock.lastCall!.slice(3)).toEqual(['ios-s', 'ios-c'])
})

test('a gun that sends nothing is disconnected, but not the one that has taken its place', async () => {
  await service.initBluetoothService()
  for (const address of ['AA:01', 'AA:03']) {
    gunConnects(true, { ...GUN, address })
    await vi.runAllTimersAsync()
  }
  const [exchanged, present] = plugin.enableNotificationService.mock.calls.map((call) => call[2])
  exchanged('gone')
  await vi.runAllTimersAsync()
  expect(plugin.disconnectScanner).not.toHaveBeenCalled()
  present('gone')
  await vi.runAllTimersAsync()
  expect(plugin.disconnectScanner).toHaveBeenCalledOnce()
})

test.each([
  ['a keyboard scanner stays marked', createScannerListener, true],
  ['phones and tablets have none', createPlainScannerListener, false]
])('%s', async (_, createListener, marked) => {
  createListener()
  startScannerListener()
  appStore.commit('bluetooth/UPDATE_SCANNER_CONNECTION', true)
  await service.initBluetoothService()
  const afterStart = gun().isConnected
  gunConnects(true)
  gunConnects(false)
  expect([afterStart, gun().isConnected]).toEqual([marked, marked])
})

test.each([
  ['switched on', 'open', {}, 1],
  ['switched off', 'close', {}, 0],
  ['location refused earlier', 'open', { notGrantedLocationPermission: 'true' }, 0]
])('the remembered gun is asked for when Bluetooth is %s', async (_, state, stored, times) => {
  await service.initBluetoothService()
  Object.assign(localStorage, stored)
  happens('bluetoothStateChange', { state })
  await vi.runAllTimersAsync()
  expect(appStore.state.bluetooth.bluetoothStatus).toBe(state)
  expect(plugin.autoStart).toHaveBeenCalledTimes(times)
  expect(plugin.disconnectScanner).toHaveBeenCalledTimes(state === 'close' ? 1 : 0)
})

test('a remembered gun that is away ends the search for it, not that of the user', async () => {
  plugin.autoStart.mockImplementation((_done, failed) => void setTimeout(failed as () => void, 5000))
  await service.getBluetoothStatus()
  await service.autoConnectToDevice()
  await vi.runAllTimersAsync()
  expect(plugin.stopScanScanners).toHaveBeenCalledOnce()

  await service.autoConnectToDevice()
  void service.startScan('scanner', () => {})
  await vi.runAllTimersAsync()
  expect(plugin.stopScanScanners).toHaveBeenCalledTimes(2)
  expect(plugin.scanScanners).toHaveBeenCalledOnce()
})

test('a search starts although the last one never confirmed its end', async () => {
  plugin.stopScanScanners.mockImplementation(() => {})
  const found = vi.fn()
  const started = service.startScan('scanner', found)
  await vi.advanceTimersByTimeAsync(8000)
  expect(plugin.scanScanners).not.toHaveBeenCalled()
  await vi.runAllTimersAsync()
  await started
  plugin.scanScanners.mock.lastCall![0](GUN)
  expect(found).not.toHaveBeenCalled()
  vi.runAllTimers()
  expect(found).toHaveBeenCalledWith(GUN)
})

test('a search that is stopped while it is being prepared never begins', async () => {
  const started = service.startScan('scanner', () => {})
  await service.stopScan('scanner')
  await vi.runAllTimersAsync()
  await started
  expect(plugin.scanScanners).not.toHaveBeenCalled()
})

test('a refused location permission is told and remembered', async () => {
  void service.startScan('scanner', () => {})
  await vi.runAllTimersAsync()
  plugin.scanScanners.mock.lastCall![1]('Location permission not granted')
  expect(messages.showFail).toHaveBeenCalledWith('请同意授权位置权限，否则无法连接蓝牙扫码枪！')
  await service.getBluetoothStatus()
  await service.autoConnectToDevice()
  expect(plugin.autoStart).not.toHaveBeenCalled()
})

test('one printer at a time, each spoken to in its own way', async () => {
  await service.getCompatiblePrinter()
  const classic = { name: 'P1', address: '1' }
  await service.connectToDevice(classic)
  await service.connectToDevice(classic)
  expect(plugin.disconnectPrinter).not.toHaveBeenCalled()
  await service.connectToDevice({ name: 'P2 LE', address: '2' })
  expect(plugin.disconnectPrinter).toHaveBeenCalledOnce()
  expect(plugin.connectPrinter.mock.calls.map(([device]) => (device as BleDeviceRecord).type)).toEqual([
    'classic',
    'classic',
    'ble'
  ])
  expect(appStore.getters['bluetooth/connectedPrinterDevice']).toMatchObject({ address: '2' })
})

test('without a list of models there are none, and the next call asks again', async () => {
  const failures = vi.fn()
  vi.mocked(remoteJsonConfig).mockRejectedValueOnce(new Error('offline'))
  const { getCompatibleScanner } = new BluetoothService(failures)
  expect(await getCompatibleScanner()).toEqual([])
  expect(failures).toHaveBeenCalledWith(
    expect.objectContaining({ method: 'getCompatibleScanner', message: 'offline', deviceType: 'scanner' })
  )
  expect(await getCompatibleScanner()).toEqual(RULES)
})

test('without the plugin nothing happens', async () => {
  window.cordova = undefined
  const ready = vi.fn()
  await service.initBluetoothService(ready)
  expect([await service.getBluetoothStatus(), await service.startScan('scanner', ready)]).toEqual([
    undefined,
    undefined
  ])
  expect(ready).not.toHaveBeenCalled()
  expect(listeners).toEqual([])
})
