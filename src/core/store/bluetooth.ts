import { lastingModule } from './typed'

/* What the Bluetooth service knows, for all who use it. Sign-out changes nothing here. */

/** A Bluetooth device as the plugin reports it. Further fields of the report travel with it. */
export interface BleDeviceRecord {
  name?: string
  address?: string
  macAddress?: string
  id?: string
  /** Printers: how they are spoken to. */
  type?: 'ble' | 'classic'
  /** Scan guns: the name that people read on them. */
  deviceFullName?: string
  /** Printers: what the company's register of printers knows. */
  brand?: string
  modelNumber?: string
  deviceNumber?: string
}
/** A row of the remote lists of compatible models; its flags depend on the kind. */
export interface CompatibleRule {
  name: string
}

const fresh = () => ({
  bluetoothStatus: 'close' as 'open' | 'close',
  scanner: {
    isConnected: false,
    deviceList: [] as BleDeviceRecord[],
    compatibleScanner: [] as CompatibleRule[],
    connectedDevice: null as BleDeviceRecord | null
  },
  printer: {
    isConnected: false,
    deviceList: [] as BleDeviceRecord[],
    compatiblePrinter: [] as CompatibleRule[],
    connectedDevice: null as BleDeviceRecord | null
  }
})
type State = ReturnType<typeof fresh>

export const bluetooth = lastingModule(fresh, {
  mutations: {
    /** The lists of compatible models stay: they are loaded once a run. */
    RESET_RUNTIME_PRESERVE_COMPAT(state: State) {
      const { compatibleScanner } = state.scanner
      const { compatiblePrinter } = state.printer
      Object.assign(state, fresh())
      Object.assign(state.scanner, { compatibleScanner })
      Object.assign(state.printer, { compatiblePrinter })
    },
    SET_BLUETOOTH_status: (state: State, status: 'open' | 'close') => void (state.bluetoothStatus = status),
    UPDATE_SCANNER_CONNECTION: (state: State, connected: boolean) => void (state.scanner.isConnected = connected),
    CLEAR_SCANNER_LIST: (state: State) => void (state.scanner.deviceList = []),
    SET_COMPATIBLE_DEVICES: (state: State, rules: CompatibleRule[]) => void (state.scanner.compatibleScanner = rules),
    SET_CONNECTED_SCANNER_DEVICE: (state: State, device: BleDeviceRecord | null) =>
      void (state.scanner.connectedDevice = device),
    UPDATE_PRINTER_CONNECTION: (state: State, connected: boolean) => void (state.printer.isConnected = connected),
    CLEAR_PRINTER_LIST: (state: State) => void (state.printer.deviceList = []),
    SET_COMPATIBLE_PRINTER: (state: State, rules: CompatibleRule[]) => void (state.printer.compatiblePrinter = rules),
    /** An empty record when there is none. */
    SET_CONNECTED_PRINTER_DEVICE: (state: State, device: BleDeviceRecord) =>
      void (state.printer.connectedDevice = device)
  },
  getters: {
    bluetoothStatus: (state: State) => state.bluetoothStatus,
    isScannerConnected: (state: State) => state.scanner.isConnected,
    compatibleScanner: (state: State) => state.scanner.compatibleScanner,
    connectedScannerDevice: (state: State) => state.scanner.connectedDevice,
    isPrinterConnected: (state: State) => state.printer.isConnected,
    compatiblePrinter: (state: State) => state.printer.compatiblePrinter,
    connectedPrinterDevice: (state: State) => state.printer.connectedDevice
  }
})
