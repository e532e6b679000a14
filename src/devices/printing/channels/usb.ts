import { LIMITS } from '@/core/base/limits'
import { ServerConfig } from '@/core/base/serverConfig'
import { askPlugin, nativePlugins, type UsbDevice } from '../../native'
import { send } from '../sending'
import type { PrintChannel } from './channel'

/** The USB class of printers. */
const PRINTER_CLASS = 7
/** By these the shop's own USB printers are known. */
const SERIAL_MARKER = import.meta.env.VITE_USB_SERIAL_MARKER || 'VARE'
const PRODUCT_MARKER = import.meta.env.VITE_USB_PRODUCT_MARKER || 'KM-LH'

const isShopPrinter = ({ serialNumber, productName }: UsbDevice) =>
  Boolean(serialNumber?.includes(SERIAL_MARKER) || productName?.includes(PRODUCT_MARKER))

export const rememberedUsbPrinter = () => ServerConfig.printDevice.usb as UsbDevice
export function rememberUsbPrinter(device: UsbDevice) {
  ServerConfig.printDevice.usb = { ...device }
  // The language held here is that of the Bluetooth printer used before.
  ServerConfig.printCommandType = ''
}
export const forgetUsbPrinter = () => void (ServerConfig.printDevice.usb = {})

/** What is plugged in; nothing where the plugin is missing or fails. */
async function usbDevices(): Promise<UsbDevice[]> {
  const plugin = nativePlugins().usbPlugin
  const ask = () =>
    askPlugin<UsbDevice[]>((done, failed) => plugin!.usbDeviceList(done, failed), '', LIMITS.usbPresence)
  return plugin ? ask().catch(() => []) : []
}
export const listUsbPrinters = async () => (await usbDevices()).filter(isShopPrinter)

/** Whether the remembered printer is still plugged in; no answer within 1.5 s is a no. */
export async function isUsbPrinterAttached({ deviceId }: UsbDevice): Promise<boolean> {
  const devices = await usbDevices()
  return devices.some((device) => String(device.deviceId) === String(deviceId) || isShopPrinter(device))
}

export const openUsbPrinter = ({ deviceId }: UsbDevice) =>
  askPlugin<void>(
    (done, failed) => nativePlugins().usbPlugin!.openUsbDevice(done, failed, deviceId!, PRINTER_CLASS),
    '',
    LIMITS.usbOpening
  )

export const usbChannel: PrintChannel = {
  printer: 'usb',
  spacing: 0,
  printerFor: () => ({ commandType: ServerConfig.printCommandType }),
  print: ({ cmdContent }, attempt) =>
    send(
      {
        deviceType: 'usb',
        transmit: () =>
          askPlugin<void>((done, failed) => nativePlugins().usbPlugin!.sendData(done, failed, cmdContent)),
        forgetPrinter: forgetUsbPrinter
      },
      attempt
    )
}
