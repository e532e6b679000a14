import { showText } from '@/core/base/messages'
import { isPC } from '@/core/base/platform'
import { appStore } from '@/core/store'
import { scanWithCamera } from './camera'

/** For the button in a search field: the code that the camera reads, if there is no scanner gun to take instead. */
export async function codeFromCamera() {
  if (appStore.state.bluetooth.scanner.isConnected || isPC()) {
    showText(isPC() ? '已支持扫码枪，请插入扫码枪扫码识别' : '已连接扫码枪，请使用扫码枪扫码识别')
    return undefined
  }
  try {
    return await scanWithCamera()
  } catch (error) {
    showText((error as Error).message)
    return undefined
  }
}
