import { PermissionService } from '@/core/base/permissions'
import { nativePlugins } from '../native'

const CAMERA_REFUSED = 20

/** The code that the camera read, or nothing when the user closed its view. Callers show the message of a rejection. */
export async function scanWithCamera() {
  await PermissionService.checkFeaturePermission('scan')
  return new Promise<string | undefined>((resolve, reject) => {
    const view = nativePlugins().LanheQrcodeScan
    if (!view) throw new Error('此功能需要下载岚禾进销存App才能使用')
    view.dialogScan(
      ({ cancelled, text }) => resolve(cancelled ? undefined : text),
      (error) =>
        reject(new Error(Number(error) === CAMERA_REFUSED ? '授权失败，请在设置中开启拍照和存储权限' : String(error)))
    )
  })
}
