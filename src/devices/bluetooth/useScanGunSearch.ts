import { delay } from 'es-toolkit'
import { reactive } from 'vue'
import { latest } from '@/core/base/latest'
import { showFail } from '@/core/base/messages'
import type { BleDeviceRecord } from '../native'
import type { BluetoothService } from './BluetoothService'
import { scannerRules } from './compatibleRules'
import { judgeReport } from './judgeReport'
import { locationRefusal } from './locationRefusal'
import { bleScanLog, createScanDiagnostics } from './scanDiagnostics'

/** The search goes on without the list of models after this time, in ms. */
const RULES_LIMIT = 6500
const NOTHING_FOUND_AFTER = 14_000

/** The search for scan guns, and what it says of itself. What an abandoned search still reports changes nothing. */
export function useScanGunSearch(service: BluetoothService) {
  const state = reactive({
    found: [] as BleDeviceRecord[],
    isBusy: false,
    /** Beside the spinner, and in its place when nothing has been found. */
    status: '正在搜索扫码枪...',
    hint: '请先确认蓝牙已开启；若仍无列表，请点击刷新'
  })
  const newSearch = latest()
  let searches = 0
  let hintTimer: ReturnType<typeof setTimeout> | undefined

  async function search() {
    const isCurrent = newSearch()
    const diagnostics = createScanDiagnostics(++searches)
    clearTimeout(hintTimer)
    Object.assign(state, { found: [], isBusy: true, status: '正在加载兼容设备列表...', hint: '正在准备搜索…' })
    // The plugin may ask for the location permission again.
    locationRefusal.forget()

    await Promise.race([service.getCompatibleScanner(), delay(RULES_LIMIT)])
    if (!isCurrent()) return
    bleScanLog('scan rules', { count: scannerRules().length })
    if (!scannerRules().length) state.hint = '兼容设备列表未加载（可能网络超时），仍会尝试搜索，建议稍后点刷新'
    state.status = '正在搜索附近扫码枪...'

    const report = (device?: BleDeviceRecord) => {
      if (!isCurrent()) return diagnostics.noteStaleCallback()
      if (!device) return diagnostics.noteEmptyDevice()
      diagnostics.onRawDevice(device)
      const { gun, reasons } = judgeReport(device, scannerRules(), state.found)
      reasons.forEach((reason) => diagnostics.reject(reason, device))
      if (!gun) return
      diagnostics.accept(gun)
      state.found.push(gun)
    }
    try {
      await service.startScan('scanner', report)
    } catch (error) {
      if (!isCurrent()) return
      state.hint = '扫描启动失败，请检查蓝牙与定位权限后重试'
      showFail((error as Error).message || '扫描启动失败')
    }
    diagnostics.summary('scan refresh summary')
    if (!isCurrent()) return
    state.isBusy = false
    hintTimer = setTimeout(() => {
      if (!state.found.length) state.hint = '暂未发现兼容扫码枪，请确认已开机、靠近设备，或检查网络后点刷新'
    }, NOTHING_FOUND_AFTER)
  }

  function abandon() {
    newSearch()
    clearTimeout(hintTimer)
    state.isBusy = false
  }

  return { state, search, abandon }
}
