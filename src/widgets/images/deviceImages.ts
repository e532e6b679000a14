import { postServerPath, type UploadPolicy } from '@/api/content'
import type { ServerReply } from '@/api/replies'
import { PermissionService } from '@/core/base/host/permissions'
import { pluginProxy } from '@/core/base/host/plugins'
import type { ServerBase } from '@/core/base/serverConfig'
import { uploadFile } from '@/devices/nativeFiles'
import { MAX_BYTES, policyFor, TOO_LARGE, uploadForm, type ExtraFields } from './uploadPolicy'

/** A picture on the device; its size in bytes. */
export interface PickedImage {
  uri: string
  size: number
}

/** Lets the user choose pictures from the device's album, or take one. */
export async function pickImages(
  mode: 'getPictures' | 'takePhoto',
  { max = 9, quality = 100, crop = false, hideCamera = false } = {}
) {
  await PermissionService.checkFeaturePermission('imagePicker')
  return new Promise<{ status: 1; results: { images: PickedImage[] } }>((resolve, reject) => {
    const picked = (results: { images: PickedImage[] }) => resolve({ status: 1, results })
    const failed = (text: unknown) => reject({ status: -1, text })
    const options = { max: mode === 'takePhoto' ? 1 : max, quality, crop, hideCamera }
    pluginProxy.ImagePicker!(mode, picked, failed, options).error(() => reject('电脑端调用失败'))
  })
}

export const fileNameOf = (uri: string) => uri.slice(uri.lastIndexOf('/') + 1)

/** Resolves with the picture store's reply as text; rejects with http_status 413 when the store finds it too large. */
export function sendImage(uri: string, fileName: string, policy: ServerReply<UploadPolicy>, extraFields?: ExtraFields) {
  const { host, form } = uploadForm(policy, extraFields)
  return uploadFile(uri, host, { fileKey: 'file', fileName, mimeType: 'image/png', chunkedMode: false, params: form })
}

/** The same for a picked picture; one that is too large without asking rejects with status 413. */
export async function uploadImageFile(
  { uri, size }: PickedImage,
  policyPath: string,
  extraParams?: ExtraFields,
  baseKey?: ServerBase
) {
  if (size > MAX_BYTES) throw { status: 413, content: TOO_LARGE }
  const fileName = fileNameOf(uri)
  const policy = await postServerPath(policyFor(policyPath, fileName), undefined, baseKey)
  return sendImage(uri, fileName, policy, extraParams)
}
