import { nativePlugins } from '../native'

/** Opens the drawer by every route that the device offers; nobody waits for it, and it never fails. */
export const CashDrawerService = {
  open() {
    const { bluetoothPrinter, BluetoothDevice, CashDrawer } = nativePlugins()
    const routes = {
      bluetoothPrinter: () => bluetoothPrinter?.openCashDrawer?.(),
      BluetoothDevice: () => BluetoothDevice?.openCashDrawer?.(),
      CashDrawer: () =>
        CashDrawer?.open?.(
          () => {},
          () => {}
        )
    }
    for (const [plugin, open] of Object.entries(routes)) {
      try {
        open()
      } catch (error) {
        console.error(`[CashDrawerService] ${plugin}`, error)
      }
    }
  }
}
