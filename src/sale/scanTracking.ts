import { ref, shallowRef, type ShallowRef } from 'vue'

export type FailType = 'retry' | 'needSync' | 'addGoods'
export interface FailedScan {
  count: number
  description: string
  failType: FailType
  /** The goods' colours and sizes are being read anew. */
  syncing?: boolean
  /** When each of them failed. */
  at: number[]
}

function change<Value>(map: ShallowRef<ReadonlyMap<string, Value>>, key: string, value: Value | undefined) {
  const next = new Map(map.value)
  if (value === undefined) next.delete(key)
  else next.set(key, value)
  map.value = next
}

/** What has become of this sale's scans, by scanned text. */
export function useScanTracking() {
  const waitScanBarcode = shallowRef<ReadonlyMap<string, number>>(new Map())
  const failScanBarcode = shallowRef<ReadonlyMap<string, FailedScan>>(new Map())
  const successScanBarcode = shallowRef<ReadonlyMap<string, number>>(new Map())
  const scanRecordsVisible = ref(false)
  let time = 0
  /** Another one for each sale: pieces of the last one don't count any more. */
  let sale = {}

  function list(code: string, { at, ...failure }: Omit<FailedScan, 'count'>) {
    change(failScanBarcode, code, at.length ? { ...failure, at, count: at.length } : undefined)
  }

  return {
    waitScanBarcode,
    failScanBarcode,
    successScanBarcode,
    scanRecordsVisible,

    /** A scan begins; what is returned tells how it has ended. */
    trackScanBarcode(code: string) {
      const begun = ++time
      const scannedFor = sale
      change(waitScanBarcode, code, (waitScanBarcode.value.get(code) ?? 0) + 1)
      const arrived = () => {
        const left = (waitScanBarcode.value.get(code) ?? 0) - 1
        change(waitScanBarcode, code, left > 0 ? left : undefined)
      }
      return {
        success() {
          if (scannedFor !== sale) return
          arrived()
          change(successScanBarcode, code, (successScanBarcode.value.get(code) ?? 0) + 1)
          // Of pieces scanned at once, one that got through says nothing about the others.
          const failed = failScanBarcode.value.get(code)
          if (failed) list(code, { ...failed, at: failed.at.filter((failedAt) => failedAt > begun) })
        },
        fail(description: string, failType: FailType = 'retry') {
          if (scannedFor !== sale) return
          arrived()
          const at = [...(failScanBarcode.value.get(code)?.at ?? []), ++time]
          list(code, { at, description, failType })
        }
      }
    },
    setSyncing(code: string, syncing: boolean) {
      const failed = failScanBarcode.value.get(code)
      if (failed) change(failScanBarcode, code, { ...failed, syncing })
    },
    /** Takes the failures of a code off the list, to try it again; returns how many there were. */
    takeFailures(code: string) {
      const count = failScanBarcode.value.get(code)?.count ?? 0
      change(failScanBarcode, code, undefined)
      return count
    },
    closeErrorPopup() {
      waitScanBarcode.value = new Map()
      failScanBarcode.value = new Map()
      scanRecordsVisible.value = false
    },
    clear() {
      sale = {}
      this.closeErrorPopup()
      successScanBarcode.value = new Map()
    }
  }
}
export type ScanTracking = ReturnType<typeof useScanTracking>
export type Scan = ReturnType<ScanTracking['trackScanBarcode']>
