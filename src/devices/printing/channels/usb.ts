import { ServerConfig } from '@/core/base/serverConfig'
import { asked, nativePlugins, type UsbDevice } from '../../native'
import { send } from '../sending'
import type { PrintChannel } from './channel'

/** The USB class of printers. */
const PRINTER_CLASS = 7
const PRESENCE_LIMIT = 1500
/** By these the shop's own USB printers are known. */
const SERIAL_MARKER = import.meta.env.VITE_USB_SERIAL_MARKER || 'VARE'
const PRODUCT_MARKER = import.meta.env.VITE_USB_PRODUCT_MARKER || 'KM-LH'

export const isShopPrinter = ({ serialNumber, productName }: UsbDevice) =>
  Boolean(serialNumber?.includes(SERIAL_MARKER) || productName?.includes(PRODUCT_MARKER))

export const rememberedUsbPrinter = () => ServerConfig.printDevice.usb as UsbDevice
export const rememberUsbPrinter = (device: UsbDevice) => void (ServerConfig.printDevice.usb = { ...device })
export const forgetUsbPrinter = () => rememberUsbPrinter({})

export async function listUsbPrinters(): Promise<UsbDevice[]> {
  const plugin = nativePlugins().usbPlugin
  if (!plugin) return []
  const devices = await asked<UsbDevice[]>((done, failed) => plugin.usbDeviceList(done, failed)).catch(() => [])
  return devices.filter(isShopPrinter)
}

/** Whether the remembered printer is still plugged in; no answer within 1.5 s is a no. */
export async function isUsbPrinterAttached({ deviceId }: UsbDevice): Promise<boolean> {
  const plugin = nativePlugins().usbPlugin
  if (!plugin) return false
  const isThere = asked<UsbDevice[]>((done, failed) => plugin.usbDeviceList(done, failed)).then(
    (devices) => devices.some((device) => String(device.deviceId) === String(deviceId) || isShopPrinter(device)),
    () => false
  )
  return Promise.race([isThere, new Promise<boolean>((resolve) => setTimeout(resolve, PRESENCE_LIMIT, false))])
}

export const openUsbPrinter = ({ deviceId }: UsbDevice) =>
  asked<void>((done, failed) => nativePlugins().usbPlugin!.openUsbDevice(done, failed, deviceId!, PRINTER_CLASS))

export const usbChannel: PrintChannel = {
  spacing: 0,
  printerFor: () => ({ commandType: ServerConfig.printCommandType }),
  print: ({ cmdContent }, attempt) =>
    send(
      {
        deviceType: 'usb',
        transmit: () => asked<void>((done, failed) => nativePlugins().usbPlugin!.sendData(done, failed, cmdContent)),
        forgetPrinter: forgetUsbPrinter
      },
      attempt
    )
}
