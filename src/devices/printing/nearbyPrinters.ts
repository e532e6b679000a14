import { computed, ref } from 'vue'
import { PermissionService } from '@/core/base/host/permissions'
import { latest } from '@/core/base/latest'
import type { BluetoothService } from '../bluetooth/BluetoothService'
import type { BleDeviceRecord, UsbDevice } from '../native'
import { listUsbPrinters } from './channels/usb'
import { checkBlePrinter } from './printerRules'

/** A Bluetooth device is a printer when its name holds one of these, or when the remote list knows its model. */
const NAMES: string[] = (import.meta.env.VITE_PRINTER_NAMES || 'printer,LH-,KM-').toLowerCase().split(',')

/** The printers among the devices, each name once; the last report of a name holds. */
function printersOf(devices: BleDeviceRecord[]) {
  const byName = new Map<string, BleDeviceRecord>()
  for (const device of devices) {
    const { name } = device
    if (name && (NAMES.some((part) => name.toLowerCase().includes(part)) || checkBlePrinter(name, 'isShow')))
      byName.set(name, device)
  }
  return [...byName.values()]
}

/** What can print near the tablet: Bluetooth printers that it knows, others in reach, and what is plugged in. */
export function useNearbyPrinters(service: BluetoothService) {
  const known = ref<BleDeviceRecord[]>([])
  const found = ref<BleDeviceRecord[]>([])
  const plugged = ref<UsbDevice[]>([])
  const isSearching = ref(false)
  const hasFailed = ref(false)
  const newSearch = latest()

  async function searchBluetooth() {
    const isNewest = newSearch()
    known.value = []
    found.value = []
    isSearching.value = true
    hasFailed.value = false
    try {
      await PermissionService.checkFeaturePermission('bluetoothPrinter')
      const devices = (await service.getPairedBlueList()) ?? []
      if (!isNewest()) return
      known.value = devices
      await service.startScan('printer', (device) => {
        const isKnown = known.value.some(({ address, name }) => address === device.address && name === device.name)
        if (isNewest() && !isKnown) found.value = printersOf([...found.value, device])
      })
    } catch (error) {
      console.error(error)
      if (!isNewest()) return
      isSearching.value = false
      hasFailed.value = true
    }
  }
  async function searchUsb() {
    plugged.value = await listUsbPrinters()
  }
  function stop() {
    newSearch()
    return service.stopScan('printer')
  }

  return {
    paired: computed(() => printersOf(known.value)),
    unpaired: found,
    plugged,
    isSearching,
    hasFailed,
    searchBluetooth,
    searchUsb,
    stop
  }
}
