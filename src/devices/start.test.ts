import { beforeEach, expect, test, vi } from 'vitest'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { registerScannerCallback } from './scanner/receivers'
import { initDeviceOnce } from './start'

vi.mock('@/core/base/log')

const singleShoot = vi.fn((started: () => void) => started())
const start = vi.fn((told: (device: object) => void) => told({ serialNumber: 'SN1', model: 'T2' }))

beforeEach(() => {
  vi.useFakeTimers()
  window.cordova = { platformId: 'android', plugins: { DeviceInformation: { start } } }
  window.plugins = { scanner: { singleShoot } }
})

test('devices start once, when the host is ready and the user has agreed; then codes arrive by USB', () => {
  initDeviceOnce(true)
  ServerConfig.deviceready = true
  initDeviceOnce()
  expect(singleShoot).not.toHaveBeenCalled()
  localStorage.setItem('privacyAgree', 'true')
  initDeviceOnce()
  initDeviceOnce(true)
  expect([singleShoot.mock.calls.length, ServerConfig.isConnectScanner.usb]).toEqual([1, true])
  expect([appStore.state.user.lhRetailSn, appStore.state.user.deviceModel]).toEqual(['SN1', 'T2'])

  const codes = vi.fn()
  const release = registerScannerCallback(codes)
  const scan = (value: string) => {
    document.dispatchEvent(Object.assign(new Event('scanner.scanCode'), { value }))
    vi.advanceTimersByTime(0)
  }
  scan(' 690123 ')
  appStore.commit('bluetooth/UPDATE_SCANNER_CONNECTION', true)
  scan('by a scan gun too')
  expect(codes.mock.calls).toEqual([['690123']])
  release()
})
