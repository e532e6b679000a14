import type { PrintCommand, PrinterChoice } from '@/api/printing'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { askPlugin, nativePlugins, type BleDeviceRecord } from '../../native'
import { logPrint } from '../attempts'
import { checkBlePrinter, getLabelPrinterModel } from '../printerRules'
import { send } from '../sending'
import type { PrintChannel } from './channel'

const WATCH_AFTER_SUCCESS = 1500

/** An empty record when there is none. */
export const bluetoothPrinter = (): BleDeviceRecord => appStore.getters['bluetooth/connectedPrinterDevice'] ?? {}

export function forgetBluetoothPrinter() {
  appStore.commit('bluetooth/SET_CONNECTED_PRINTER_DEVICE', {})
  appStore.commit('bluetooth/UPDATE_PRINTER_CONNECTION', false)
}

/** Calls back when the Bluetooth printer drops out. */
function onPrinterDisconnect(lost: () => void) {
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

/** How often a printer has dropped out: if it changes while a ticket is made, the ticket's printer is gone. */
let drops = 0
onPrinterDisconnect(() => drops++)

/** Type 1 is Bluetooth Low Energy, 0 the classic kind. */
async function printInstructions(command: PrintCommand, bleType: 0 | 1) {
  const log = (outcome: string, message?: string) =>
    logPrint(`sendBlePrintData-printInstructions${outcome}`, { bleType, deviceType: 'printer', message })
  // The plugin wants the renderer's whole reply.
  const data = { statusCode: 1, object: command }
  try {
    await askPlugin<void>((done, failed) =>
      nativePlugins().BluetoothDevice!.printInstructions(done, failed, data, 1, bleType)
    )
    log('')
  } catch (error) {
    log('-error', (error as Error).message)
    throw error
  }
}

export function bluetoothChannel(printer: BleDeviceRecord): PrintChannel {
  const isLowEnergy = checkBlePrinter(printer.name, 'isUseBle')
  const dropsBefore = drops
  logPrint('useBluetoothPrint', { printerType: isLowEnergy ? 'BLE' : 'classic', printerName: printer.name })
  return {
    printer: printer.address ?? '',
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
          deviceType: 'printer',
          transmit: () => printInstructions(command, isLowEnergy ? 1 : 0),
          isLost: () => drops !== dropsBefore,
          onDisconnect: onPrinterDisconnect,
          watchFor: isLowEnergy ? WATCH_AFTER_SUCCESS : 0,
          forgetPrinter: forgetBluetoothPrinter
        },
        attempt
      )
  }
}
