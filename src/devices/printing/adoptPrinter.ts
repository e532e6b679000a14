import { delay } from 'es-toolkit'
import { getExistPrinterByMacAndSn } from '@/api/printing'
import { LIMITS } from '@/core/base/limits'
import { Platform } from '@/core/base/platform'
import { appStore } from '@/core/store'
import type { BluetoothService } from '../bluetooth/BluetoothService'
import type { BleDeviceRecord } from '../native'
import { logPrint } from './attempts'
import { bluetoothPrinter } from './channels/bluetooth'
import { checkBlePrinter, getPrintCommandType } from './printerRules'

/** Stands for a serial number that isn't known. */
const NO_SERIAL = 'sn'
/** Built into a terminal, and in no register. */
const BUILT_IN = 'InnerPrinter'

async function readSerial(service: BluetoothService) {
  const serial = await Promise.race([service.readDeviceSn(), delay(LIMITS.printerSerial)]).catch(() => undefined)
  return serial || NO_SERIAL
}

/** What the company's register of printers knows about one goes to the renderer with every job. */
async function lookUp(macAddress: string, serial: string): Promise<BleDeviceRecord> {
  const { statusCode, object } = await getExistPrinterByMacAndSn(macAddress, serial).catch(() => {
    logPrint('getExistPrinterByMac-error', { mac: macAddress, deviceType: 'printer' })
    throw new Error('打印机信息获取失败')
  })
  logPrint('getExistPrinterByMac-success', { mac: macAddress, deviceType: 'printer' })
  if (statusCode !== 1 || !object) return { macAddress }
  const { brand, modelNumber, deviceNumber } = object
  return { macAddress: object.macAddress, brand, modelNumber, deviceNumber }
}

/** Connects a Bluetooth printer and finds out all that printing on it needs. */
export async function adoptPrinter(service: BluetoothService, device: BleDeviceRecord, say: (step: string) => unknown) {
  const connection = await service.connectToDevice(device, 'printer')
  await getPrintCommandType(device.name)
  if (device.name === BUILT_IN) return
  const address = String((Platform.isAndroid() ? device.id : connection) ?? '')
  const macAddress = address.replaceAll(':', '').toUpperCase()
  logPrint('handleDeviceConnection-getMac', { deviceName: device.name, formattedMac: macAddress, id: device.id })
  let serial = NO_SERIAL
  if (checkBlePrinter(device.name, 'isReadDeviceSn')) {
    say('正在读取序列号...')
    serial = await readSerial(service)
  }
  const known = await lookUp(macAddress, serial)
  const connected = bluetoothPrinter()
  // Another one may have been chosen meanwhile.
  if (connected.address === device.address)
    appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', { ...connected, ...known })
}
