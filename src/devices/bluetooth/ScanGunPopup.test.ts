import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import { DialogBackStack } from '@/core/base/pages/dialogStack'
import { appStore } from '@/core/store'
import { askPlugin, type BleDeviceRecord } from '../native'
import { BluetoothService } from './BluetoothService'
import ScanGunPopup from './ScanGunPopup.vue'

vi.mock('@/core/base/log')

const RULES = [{ name: 'gun', showName: 'Y6', isUseForRetailApp: true }]
const GUN = { name: 'gun 7', address: 'AA:01' }

/** The service as the popup knows it; the reports of its searches are in the test's hands. */
const service = {
  getCompatibleScanner: vi.fn<() => Promise<object[]>>(),
  startScan: vi.fn<(kind: string, found: (device?: BleDeviceRecord) => void) => Promise<void>>(),
  stopScan: vi.fn<() => Promise<void>>(),
  connectToDevice: vi.fn<() => Promise<unknown>>(),
  disconnectDevice: vi.fn<() => Promise<void>>(),
  autoConnectToDevice: vi.fn<() => Promise<void>>()
}
vi.mock('./BluetoothService', () => ({ BluetoothService: vi.fn() }))

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.spyOn(messages, 'showFail').mockImplementation(() => {})
  for (const call of Object.values(service)) call.mockReset().mockResolvedValue(undefined as never)
  vi.mocked(BluetoothService).mockImplementation(function () {
    return service as never
  })
  appStore.commit('bluetooth/RESET_RUNTIME_PRESERVE_COMPAT')
  appStore.commit('bluetooth/SET_BLUETOOTH_status', 'open')
  appStore.commit('bluetooth/SET_COMPATIBLE_DEVICES', RULES)
})
afterEach(() => void vi.useRealTimers())

async function open() {
  const popup = mount(ScanGunPopup, {
    props: {
      visible: false,
      'onUpdate:visible': (visible: boolean) => popup.setProps({ visible })
    },
    global: { stubs: { transition: true } }
  })
  await popup.setProps({ visible: true })
  await flushPromises()
  const button = (text: string) => popup.findAll('button').find((one) => one.text() === text)!
  return { popup, tap: (text: string) => button(text).trigger('click').then(flushPromises) }
}

test('a gun that is reported again and again is listed once, and never by a search that was replaced', async () => {
  const { popup, tap } = await open()
  const [, reportFirst] = service.startScan.mock.lastCall!
  for (let times = 0; times < 50; times++) reportFirst(GUN)
  await flushPromises()
  expect(popup.findAll('li').map((row) => row.text())).toEqual(['Y6_AA01连接'])

  await tap('刷新')
  reportFirst(GUN)
  await flushPromises()
  expect(popup.text()).not.toContain('Y6_AA01')
  await vi.advanceTimersByTimeAsync(14_000)
  expect(popup.text()).toContain('暂未发现兼容扫码枪')
})

test('the search begins without the list of models when that takes too long, but not after closing', async () => {
  appStore.commit('bluetooth/SET_COMPATIBLE_DEVICES', [])
  service.getCompatibleScanner.mockReturnValue(new Promise(() => {}))
  const { popup, tap } = await open()
  await vi.advanceTimersByTimeAsync(3000)
  await tap('刷新')
  await vi.advanceTimersByTimeAsync(6500)
  expect(service.startScan).toHaveBeenCalledOnce()
  expect(popup.text()).toContain('兼容设备列表未加载')

  await tap('刷新')
  await tap('取消')
  await vi.runAllTimersAsync()
  expect(service.startScan).toHaveBeenCalledOnce()
})

test.each([
  ['with a gun stops the search', true, 0],
  ['without one also asks for the remembered gun', false, 1]
])('closing %s', async (_, isConnected, asked) => {
  await open()
  appStore.commit('bluetooth/UPDATE_SCANNER_CONNECTION', isConnected)
  DialogBackStack.popDialogHandler()
  await flushPromises()
  expect(service.stopScan).toHaveBeenCalledOnce()
  expect(service.autoConnectToDevice).toHaveBeenCalledTimes(asked)
})

test('a sign-out takes the page away: nothing is searched for any more, and the back button is free', async () => {
  const below = DialogBackStack.addDialogHandler(() => {})
  const { popup } = await open()
  popup.unmount()
  expect(service.stopScan).toHaveBeenCalledOnce()
  expect(DialogBackStack.popDialogHandler()).toBe(below)
})

test.each([
  ['connected', () => Promise.resolve('ok'), {}, 0, false, undefined],
  ['refused', () => Promise.reject(new Error('设备没有响应')), {}, 0, true, '设备没有响应'],
  ['silent', () => new Promise(() => {}), {}, 33, true, '连接超时，请重试'],
  ['refused without a reason', () => askPlugin((_, failed) => failed()), {}, 0, true, '连接失败，请重试'],
  [
    'not permitted',
    () => new Promise(() => {}),
    { notGrantedLocationPermission: 'true' },
    16,
    true,
    '未得到授权，请重新连接并授权！'
  ]
])('nobody waits any more when the gun is %s', async (_, answer, stored, seconds, staysOpen, message) => {
  const closeSpinner = vi.fn()
  vi.spyOn(messages, 'showSpinner').mockReturnValue(closeSpinner)
  service.connectToDevice.mockImplementation(answer)
  const { popup, tap } = await open()
  service.startScan.mock.lastCall![1](GUN)
  await flushPromises()
  Object.assign(localStorage, stored)
  await tap('连接')
  if (seconds) {
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1)
    expect(closeSpinner).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
  }
  expect(closeSpinner).toHaveBeenCalled()
  expect(popup.props('visible')).toBe(staysOpen)
  expect(vi.mocked(messages.showFail).mock.lastCall?.[0]).toBe(message)
})

test('a gun that doesn’t answer can be left; what becomes of it later closes no other search', async () => {
  let answer = () => {}
  service.connectToDevice.mockReturnValue(new Promise<void>((resolve) => (answer = resolve)))
  const { popup, tap } = await open()
  service.startScan.mock.lastCall![1](GUN)
  await flushPromises()
  await tap('连接')
  await tap('取消')
  expect(popup.props('visible')).toBe(false)
  await popup.setProps({ visible: true })
  answer()
  await flushPromises()
  expect(popup.props('visible')).toBe(true)
  expect(messages.showFail).not.toHaveBeenCalled()
})
