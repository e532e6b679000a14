import type { BleDeviceRecord } from '../native'

/** What a search for scan guns saw, for whoever stands beside a tablet that finds none. */
export const bleScanLog = (label: string, ...data: object[]) => console.info('__LH_BLE_SCAN_LIST__', label, ...data)

const keyOf = ({ address, macAddress, id, name }: BleDeviceRecord) =>
  address || macAddress || id || `_nonaddr:${name ?? ''}`

const raise = (counts: Map<string, number>, key: string) => {
  const count = (counts.get(key) ?? 0) + 1
  counts.set(key, count)
  return count
}
const sum = (counts: Map<string, number>) => [...counts.values()].reduce((total, count) => total + count, 0)

const RAW_LINES = 14
const REJECT_LINES = 12
const ACCEPT_LINES = 16

/** Counts everything, but writes a line only for the first few of each sort: guns are reported many times a second. */
export function createScanDiagnostics(session: number) {
  const seen = new Map<string, number>()
  const rejected = new Map<string, number>()
  let accepted = 0
  let stale = 0
  let empty = 0
  const counts = () => ({
    session,
    nativeCallbacks: sum(seen),
    rawDetailQuotaLeft: Math.max(0, RAW_LINES - seen.size)
  })

  return {
    onRawDevice(device: BleDeviceRecord) {
      if (raise(seen, keyOf(device)) > 1 || seen.size > RAW_LINES) return
      const { name, address, macAddress, id } = device
      bleScanLog('scan raw device', { ...counts(), name, address, macAddress, id, nameLength: name?.length ?? 0 })
    },
    reject(reason: string, device: BleDeviceRecord) {
      if (raise(rejected, `${reason}@${keyOf(device)}`) > 1 || rejected.size > REJECT_LINES) return
      bleScanLog('scan filtered', { reason, name: device.name, address: device.address })
    },
    accept({ name, address, deviceFullName }: BleDeviceRecord) {
      if (++accepted <= ACCEPT_LINES) bleScanLog('scan list add', { session, name, address, deviceFullName })
    },
    noteStaleCallback: () => void stale++,
    noteEmptyDevice: () => void empty++,
    summary: (label = 'scan summary') =>
      bleScanLog(label, {
        ...counts(),
        uniquePeripherals: seen.size,
        repeatCallbacksFromSamePeripheral: sum(seen) - seen.size,
        acceptedQueued: accepted,
        acceptDetailLogs: Math.min(accepted, ACCEPT_LINES),
        staleSessionSkips: stale,
        emptyDeviceSkips: empty,
        rejectDistinctKeys: rejected.size,
        rejectCounts: Object.fromEntries(rejected),
        rejectDetailQuotaLeft: Math.max(0, REJECT_LINES - rejected.size)
      })
  }
}
