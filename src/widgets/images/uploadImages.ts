import type { ServerReply } from '@/api/replies'
import { showFail, showSuccess } from '@/core/base/messages'
import type { ServerBase } from '@/core/base/serverConfig'
import { uploadImageFile, type PickedImage } from './deviceImages'
import { ALBUM_PATH, TOO_LARGE, type ExtraFields, type StoredPicture } from './uploadPolicy'

/** Uploads picked pictures side by side, hands each over as soon as the store has it, and tells how many arrived; true for all. */
export async function uploadImages(
  images: PickedImage[],
  onStored: (picture: StoredPicture) => void,
  {
    extraForm,
    onDone = () => {},
    policyPath = ALBUM_PATH,
    baseKey
  }: { extraForm?: ExtraFields; onDone?: () => void; policyPath?: string; baseKey?: ServerBase } = {}
) {
  let reason = ''
  const arrives = async (image: PickedImage) => {
    try {
      const { response } = await uploadImageFile(image, policyPath, extraForm, baseKey)
      const { statusCode, object } = JSON.parse(response) as ServerReply<StoredPicture>
      if (statusCode !== 1 || !object) return false
      onStored(object)
      return true
    } catch (error) {
      const { status, http_status } = error as { status?: number; http_status?: number }
      if (status === 413 || http_status === 413) reason = TOO_LARGE
      return false
    } finally {
      onDone()
    }
  }
  const arrived = (await Promise.all(images.map(arrives))).filter(Boolean).length
  if (arrived === images.length) showSuccess('上传成功')
  else showFail(`图片上传成功：${arrived}张,上传失败：${images.length - arrived}张。${reason}`)
  return arrived === images.length
}
