import { reactive } from 'vue'
import { isDesktopShell } from '@/core/base/platform'
import type { VersionInfo } from './updates/appUpdate'
import { useDesktopShell } from './useDesktopShell'

/** Dialogs over the whole window. */
export const windowDialogs = reactive({
  checkVersionVisible: false,
  versionList: {} as VersionInfo,
  connectPrintDialogVisible: false,
  printDeviceDialogVisible: false,
  printDeviceDialogParams: {} as object,
  /** Each of the two dialogs is made when it is first opened, and kept. */
  connectPrintDialogMounted: false,
  printDeviceDialogMounted: false
})

/** Services, which can't import the app, open them through the window. */
export function publishWindowDialogs() {
  window.handleOpenPrintDialog = () =>
    void Object.assign(windowDialogs, { connectPrintDialogMounted: true, connectPrintDialogVisible: true })
  window.handleOpenPrintDeviceDialog = (params = {}) =>
    void Object.assign(windowDialogs, {
      printDeviceDialogParams: params,
      printDeviceDialogMounted: true,
      printDeviceDialogVisible: true
    })
  // Both the shell's updates and Android's report here; each only counts on its own device.
  window.changeCheckVersionVisible = (list: VersionInfo, fromDesktop = false) => {
    if (fromDesktop === isDesktopShell()) Object.assign(windowDialogs, { versionList: list, checkVersionVisible: true })
  }
  window.showUpdateDialog = () => void (useDesktopShell().state.updateDialogVisible = true)
}
