import type { PrinterChoice } from '@/api/printing'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { asked, nativePlugins, type BleDeviceRecord } from '../../native'
import { checkBlePrinter, getLabelPrinterModel } from '../printerRules'
import { send } from '../sending'
import type { PrintChannel } from './channel'

const WATCH_AFTER_SUCCESS = 1500

export function forgetBluetoothPrinter() {
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', {})
  appStore.commit('bluetooth/UPDATE_PRINTER_CONNECTION', false)
}

/** Calls back when the Bluetooth printer drops out. */
export function onPrinterDisconnect(lost: () => void) {
  const listener = (event: Event) => {
    const { deviceType, isConnected } = ((event as CustomEvent).detail ?? event) as {
      deviceType?: string
      isConnected?: boolean
    }
    if (deviceType === 'printer' && isConnected === false) lost()
  }
  document.addEventListener('connectStateChange', listener)
  return () => document.removeEventListener('connectStateChange', listener)
}

export function bluetoothChannel(printer: BleDeviceRecord): PrintChannel {
  const isLowEnergy = checkBlePrinter(printer.name, 'isUseBle')
  return {
    spacing: 300,
    printerFor(job) {
      const commandType = ServerConfig.printCommandType
      const { id: _own, ...record } = printer
      if (job === 'document') return { ...record, commandType } as PrinterChoice
      const { macAddress, brand } = printer
      return { ...(macAddress && { macAddress, brand }), modelStr: getLabelPrinterModel(printer), commandType }
    },
    print: (command, attempt) =>
      send(
        {
          channel: 'printer',
          transmit: () =>
            asked<void>((done, failed) =>
              nativePlugins().BluetoothDevice!.printInstructions(
                done,
                failed,
                { object: command },
                1,
                isLowEnergy ? 1 : 0
              )
            ),
          onDisconnect: onPrinterDisconnect,
          watchFor: isLowEnergy ? WATCH_AFTER_SUCCESS : 0,
          forgetPrinter: forgetBluetoothPrinter
        },
        attempt
      )
  }
}
