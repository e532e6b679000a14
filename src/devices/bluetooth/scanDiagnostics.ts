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

/** Counts everything, but writes a line only for the first few of each sort: guns are reported many times a second. */
export function createScanDiagnostics(
  session: number,
  { maxRawDeviceDetail = 14, maxRejectDetail = 12, maxAcceptLog = 16 } = {}
) {
  const seen = new Map<string, number>()
  const rejected = new Map<string, number>()
  let accepted = 0
  let stale = 0
  let empty = 0
  const quotas = () => ({
    rawDetailQuotaLeft: Math.max(0, maxRawDeviceDetail - seen.size),
    rejectDetailQuotaLeft: Math.max(0, maxRejectDetail - rejected.size)
  })

  return {
    onRawDevice(device: BleDeviceRecord) {
      if (raise(seen, keyOf(device)) > 1 || seen.size > maxRawDeviceDetail) return
      const { name, address, macAddress, id } = device
      const nativeCallbacks = sum(seen)
      const { rawDetailQuotaLeft } = quotas()
      const nameLength = name?.length ?? 0
      bleScanLog('scan raw device', {
        session,
        nativeCallbacks,
        rawDetailQuotaLeft,
        name,
        address,
        macAddress,
        id,
        nameLength
      })
    },
    reject(reason: string, device: BleDeviceRecord) {
      if (raise(rejected, `${reason}@${keyOf(device)}`) > 1 || rejected.size > maxRejectDetail) return
      bleScanLog('scan filtered', { reason, name: device.name, address: device.address })
    },
    accept({ name, address, deviceFullName }: BleDeviceRecord) {
      if (++accepted <= maxAcceptLog) bleScanLog('scan list add', { session, name, address, deviceFullName })
    },
    noteStaleCallback: () => void stale++,
    noteEmptyDevice: () => void empty++,
    summary: (label = 'scan summary') =>
      bleScanLog(label, {
        session,
        nativeCallbacks: sum(seen),
        uniquePeripherals: seen.size,
        repeatCallbacksFromSamePeripheral: sum(seen) - seen.size,
        acceptedQueued: accepted,
        acceptDetailLogs: Math.min(accepted, maxAcceptLog),
        staleSessionSkips: stale,
        emptyDeviceSkips: empty,
        rejectDistinctKeys: rejected.size,
        rejectCounts: Object.fromEntries(rejected),
        ...quotas()
      })
  }
}
