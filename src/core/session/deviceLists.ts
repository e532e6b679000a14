import { remoteJsonConfig } from '@/core/base/backend/remoteConfig'
import { isIpad, isPC } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import type { CompatibleRule } from '@/core/store/bluetooth'
import { enableKeyboardScanner } from '@/devices/scanner/keyListener'

const modelList = <T>(key: Parameters<typeof remoteJsonConfig>[0]) =>
  remoteJsonConfig<T[]>(key).then(
    (list) => (Array.isArray(list) ? list : []),
    () => []
  )

/** Some terminals have a built-in scanner that types like a keyboard; a remote list names their models. */
async function checkPcScannerModel() {
  if (isPC() || isIpad()) return
  const device = window.device as { model?: string } | undefined
  const model = appStore.state.user.deviceModel || device?.model
  if (!model) return
  const listed = await modelList<{ model?: string }>('DMS_PC_SCANNER_MODEL_JSON')
  if (listed.some((entry) => entry?.model === model)) enableKeyboardScanner()
}

/** The models of scanners and printers that the till knows. Nobody waits for them. */
export function loadDeviceLists() {
  void modelList<CompatibleRule>('BLEDEVICESJSON').then((list) => (ServerConfig.bleDevicesList = list))
  void modelList<CompatibleRule>('BLEPRINTERJSON').then((list) =>
    appStore.commit('bluetooth/SET_COMPATIBLE_PRINTER', list)
  )
  void modelList<unknown>('LABELPRINTERTYPE').then((list) => (ServerConfig.labelPrinterTypeList = list))
  void checkPcScannerModel()
}
