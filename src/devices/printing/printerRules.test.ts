import { afterEach, expect, test, vi } from 'vitest'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { checkBlePrinter, getLabelPrinterModel, getPrintCommandType, isFirmwareAtLeast } from './printerRules'

vi.mock('@/core/base/log')
afterEach(() => {
  window.cordova = undefined
  vi.useRealTimers()
})

const hex = (text: string) => [...text].map((sign) => sign.charCodeAt(0).toString(16)).join('')
const answerOf = (version: string) => `0102030405${version.length.toString(16).padStart(2, '0')}${hex(version)}`

test.each([
  ['1.1.6.20230101', true],
  ['1.1.5', false],
  ['1.1', true],
  ['2.0.0', true],
  ['1.0.9', false],
  ['', false]
])('firmware %s is new enough: %s', (version, isEnough) => {
  expect(isFirmwareAtLeast(answerOf(version), '1.1.6.20240122_RC')).toBe(isEnough)
})

test('the first rule that fits a printer decides, even against a later one', () => {
  appStore.commit('bluetooth/SET_COMPATIBLE_PRINTER', [
    { name: 'L40', isUseBle: false },
    { name: 'LH-L40', isNameEqual: true, isUseBle: true }
  ] as never)
  expect(checkBlePrinter('LH-L40', 'isUseBle')).toBe(false)
})

test('a label printer is known by its model number first, by other rules on an iPad', () => {
  ServerConfig.labelPrinterTypeList = [
    { nameForAndroid: 'P1', modelStrForAndroid: 'by name', nameForIOS: 'M2', modelStrForIOS: 'on the iPad' },
    { nameForAndroid: 'M2', isNameEqualForAndroid: true, modelStrForAndroid: 'by model' }
  ]
  const printer = { name: 'P1', modelNumber: 'M2' }
  expect(getLabelPrinterModel(printer)).toBe('by model')
  window.isIpad = true
  expect(getLabelPrinterModel(printer)).toBe('on the iPad')
})

test.each([
  ['FF00', 'tsc'],
  ['FF02', 'cpcl'],
  ['FF03', ''],
  [undefined, '']
])('a printer that answers %s speaks "%s"', async (answer, language) => {
  vi.useFakeTimers()
  appStore.commit('bluetooth/SET_COMPATIBLE_PRINTER', [{ name: 'P', isGetPrintCommandType: true }] as never)
  const sendCmd = (done: (answer: string) => void, _: unknown, command: string) => {
    if (command === '1F 1A 1B 1D 03') done(answerOf('1.1.7'))
    else if (answer) done(answer)
  }
  window.cordova = { plugins: { BluetoothDevice: { sendCmd } } }
  const probed = getPrintCommandType('P1')
  await vi.advanceTimersByTimeAsync(answer ? 0 : 3000)
  await probed
  expect(ServerConfig.printCommandType).toBe(language)
})
