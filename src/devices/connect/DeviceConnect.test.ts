import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { setErrorAliLog } from '@/core/base/log'
import * as messages from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import type { BleDeviceRecord } from '../native'
import DeviceConnect from './DeviceConnect.vue'
import ScannerTest from './ScannerTest.vue'

vi.mock('@/core/base/log')
beforeEach(() => void vi.spyOn(messages, 'showFail').mockImplementation(() => {}))

interface Printers {
  isPC?: boolean
  ticket?: string
  label?: string
  bluetooth?: BleDeviceRecord
  usb?: { deviceId: string }
}
test.each<[string, Printers, string]>([
  ['a PC with both kinds', { isPC: true, ticket: 'A', label: 'B' }, '已连接小票、标签打印机已连接'],
  ['a PC with a label printer', { isPC: true, label: 'B' }, '已连接标签打印机已连接'],
  ['a PC without', { isPC: true }, '未连接'],
  ['a tablet with a Bluetooth printer', { bluetooth: { name: 'P1', address: '1' } }, 'P1已连接'],
  ['a tablet with a USB printer', { usb: { deviceId: '7' } }, '已连接'],
  ['a tablet without', {}, '未连接']
])('the printer of %s', (_, { isPC = false, ticket = '', label = '', bluetooth = {}, usb = {} }, text) => {
  window.isPC = isPC
  appStore.commit('user/SET_TICKET_PRINTER_NAME', ticket)
  appStore.commit('user/SET_LABEL_PRINTER_NAME', label)
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', bluetooth)
  ServerConfig.printDevice.usb = usb
  expect(mount(DeviceConnect).find('section').text()).toBe(`小票打印机${text}查看教程`)
})

test('scan guns are not looked for while Bluetooth is off', async () => {
  const page = mount(DeviceConnect)
  await page.findAll('section')[1]!.find('button').trigger('click')
  expect(messages.showFail).toHaveBeenCalledWith('蓝牙已被关闭，请打开蓝牙后再操作！')
  expect(page.findComponent({ name: 'ScanGunPopup' }).props('visible')).toBe(false)
})

test('a scanner test reports its codes, but no payment code', () => {
  const dialog = mount(ScannerTest)
  const reported = (code: string) => {
    ServerConfig.scannerCallbackFunction!(code)
    return vi.mocked(setErrorAliLog).mock.lastCall![1]
  }
  expect(reported('123')).toMatchObject({ type: 'normal', barcode: '123' })
  expect(reported('134567890123456789')).toMatchObject({ type: 'normal', barcode: '18位' })
  expect(reported(']C1134567890123456789\n6901234567892')).toMatchObject({ barcode: '35位' })
  dialog.unmount()
  expect(ServerConfig.scannerCallbackFunction).toBeNull()
})

test('where no code arrives, the text box shows what the gun types, without its line break', async () => {
  const dialog = mount(ScannerTest)
  await flushPromises()
  await dialog.find('footer button').trigger('click')
  await dialog.find('textarea').setValue('123\n')
  expect(dialog.find('.result').text()).toMatch(/扫描到的条码内容为123，如遇到问题可拍照发给顾问老师协助处理$/)
})
