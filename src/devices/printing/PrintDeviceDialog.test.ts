import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as api from '@/api/printing'
import { remoteJsonConfig } from '@/core/base/backend/remoteConfig'
import { DialogBackStack } from '@/core/base/pages/dialogStack'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import PrintDeviceDialog from './PrintDeviceDialog.vue'
import { usePrint } from './usePrint'

vi.mock('@/core/base/log')
vi.mock('@/core/base/backend/remoteConfig')
vi.mock('@/api/printing')

type Done = (value?: unknown) => void
const PRINTER = { name: 'LH-80', address: 'AA:01', id: 'AA:01' }
const BUILT_IN = { name: 'InnerPrinter', address: 'AA:02', id: 'AA:02' }
/** Byte 5 is the length of the version text after it. */
const VERSION = `000000000005${[...'1.1.7'].map((sign) => sign.charCodeAt(0).toString(16)).join('')}`
const plugin = {
  getPairedPrinters: (done: Done) => done([PRINTER, BUILT_IN, { ...PRINTER, name: 'headset' }]),
  scanPrinters: vi.fn(),
  stopScanPrinters: (done: Done) => done(),
  connectPrinter: vi.fn((_device: object, done: Done) => void setTimeout(done, 100)),
  // A printer that never tells its serial number.
  readDeviceSn: () => {},
  sendCmd: (done: Done, _: Done, command: string) => done(command.endsWith('03') ? VERSION : 'FF01'),
  printInstructions: vi.fn((done: Done) => done())
}
const usbPlugin = {
  usbDeviceList: (done: Done) => done([{ deviceId: 7, productName: 'KM-LH' }]),
  openUsbDevice: (done: Done) => done(),
  sendData: (done: Done) => done()
}

let dialog: ReturnType<typeof mount<typeof PrintDeviceDialog>>
let outcome: string
async function printWithoutPrinter() {
  outcome = 'waits'
  void usePrint()
    .gotoPrint({ orderSn: 'SK1', printType: 4 })
    .then(
      () => (outcome = 'done'),
      () => (outcome = 'given up')
    )
  await vi.advanceTimersByTimeAsync(10)
}
const tap = (text: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent!.trim() === text)!.click()

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.stubGlobal('navigator', { userAgent: 'Android' })
  window.cordova = { platformId: 'android', plugins: { BluetoothDevice: plugin, usbPlugin } }
  vi.mocked(remoteJsonConfig).mockResolvedValue([{ name: 'LH', isReadDeviceSn: true, isGetPrintCommandType: true }])
  vi.mocked(api.getExistPrinterByMacAndSn).mockResolvedValue({
    statusCode: 1,
    object: { brand: 'LH', macAddress: 'AA01' }
  })
  vi.mocked(api.getOrderPrinterCommand).mockResolvedValue({ statusCode: 1, object: { cmdContent: 'ticket' } })
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', {})
  dialog = mount(PrintDeviceDialog, { attachTo: document.body })
  window.handleOpenPrintDeviceDialog = (params) => void dialog.setProps({ visible: true, params })
  void dialog.setProps({ 'onUpdate:visible': (visible: boolean) => void dialog.setProps({ visible }) })
})
afterEach(() => {
  dialog.unmount()
  window.cordova = undefined
  ServerConfig.printDevice.usb = {}
  vi.useRealTimers()
})

test('the chosen printer is connected, asked for its language, looked up, and prints the job that waits', async () => {
  await printWithoutPrinter()
  expect(dialog.text()).not.toContain('headset')
  tap('LH-80')
  tap('LH-80')
  await vi.advanceTimersByTimeAsync(4000)
  expect(dialog.text()).toContain('正在读取序列号...')
  expect(outcome).toBe('waits')
  await vi.advanceTimersByTimeAsync(2000)
  expect(outcome).toBe('done')
  expect(plugin.connectPrinter).toHaveBeenCalledOnce()
  expect(api.getExistPrinterByMacAndSn).toHaveBeenCalledWith('AA01', 'sn')
  expect(ServerConfig.printCommandType).toBe('esc/pos')
  expect(vi.mocked(api.getOrderPrinterCommand).mock.lastCall![0].printers[0]).toMatchObject({
    brand: 'LH',
    macAddress: 'AA01',
    commandType: 'esc/pos'
  })
  expect(dialog.props('visible')).toBe(false)
})

test.each([
  ['printer connects', 0],
  ['ticket is rendered', 5500]
])('a job that the user gives up while its %s is not printed, and not taken for the next one', async (_, ms) => {
  vi.mocked(api.getOrderPrinterCommand).mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 1000))
    return { statusCode: 1, object: { cmdContent: 'ticket' } }
  })
  await printWithoutPrinter()
  tap('LH-80')
  await vi.advanceTimersByTimeAsync(ms)
  DialogBackStack.popDialogHandler()
  await vi.advanceTimersByTimeAsync(50)
  expect(outcome).toBe('given up')

  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', {})
  await printWithoutPrinter()
  await vi.advanceTimersByTimeAsync(6000)
  expect(outcome).toBe('waits')
  expect(plugin.printInstructions).not.toHaveBeenCalled()
})

test('what is learned of a printer when the user has gone on to another one changes nothing there', async () => {
  await printWithoutPrinter()
  tap('LH-80')
  await vi.advanceTimersByTimeAsync(1000)
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', BUILT_IN)
  await vi.advanceTimersByTimeAsync(5000)
  expect(appStore.state.bluetooth.printer.connectedDevice).toEqual(BUILT_IN)
})

test.each([
  ['built into the terminal', '蓝牙打印', 'InnerPrinter'],
  ['at the USB port', 'USB打印', 'KM-LH']
])('a printer %s isn’t spoken to in the language of the last one, and not looked up', async (_, tab, name) => {
  ServerConfig.printCommandType = 'tsc'
  await printWithoutPrinter()
  tap(tab)
  await vi.advanceTimersByTimeAsync(10)
  tap(name)
  await vi.advanceTimersByTimeAsync(200)
  expect(outcome).toBe('done')
  expect(vi.mocked(api.getOrderPrinterCommand).mock.lastCall![0].printers[0]!.commandType).toBe('')
  expect(api.getExistPrinterByMacAndSn).not.toHaveBeenCalled()
})
