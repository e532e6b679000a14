import { PermissionService } from '@/core/base/host/permissions'
import { LIMITS } from '@/core/base/limits'
import { askPlugin, nativePlugins } from '../native'

const CAMERA_REFUSED = 20

/** The code that the camera read, or nothing when the user closed its view. Callers show the message of a rejection. */
export async function scanWithCamera() {
  await PermissionService.checkFeaturePermission('scan')
  const view = nativePlugins().LanheQrcodeScan
  if (!view) throw new Error('此功能需要下载岚禾进销存App才能使用')
  return askPlugin<string | undefined>(
    (done, failed) =>
      view.dialogScan(
        ({ cancelled, text }) => done(cancelled ? undefined : text?.trim()),
        (error) => failed(Number(error) === CAMERA_REFUSED ? '授权失败，请在设置中开启拍照和存储权限' : error)
      ),
    '扫码失败，请重试',
    LIMITS.person
  )
}
