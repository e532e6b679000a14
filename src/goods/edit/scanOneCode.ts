import { showText } from '@/core/base/messages'
import { isPC } from '@/core/base/platform'
import { appStore } from '@/core/store'
import { scanWithCamera } from '@/devices/scanner/camera'

/** The icon beside a field for a code: the camera, unless there is a scanner, which is quicker. */
export async function scanOneCode() {
  if (appStore.state.bluetooth.scanner.isConnected)
    return void showText(isPC() ? '已支持扫码枪，请插入扫码枪扫码识别' : '已连接扫码枪，请使用扫码枪扫码识别')
  return scanWithCamera().catch((error: Error) => void showText(error.message))
}
