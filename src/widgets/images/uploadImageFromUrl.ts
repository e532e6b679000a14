import { postServerPath } from '@/api/content'
import type { ServerReply } from '@/api/replies'
import { pictureAddress } from '@/core/base/pictures'
import { isIpad } from '@/core/base/platform'
import { base64FromUrl, base64ToGallery, fileSize, removeFile } from '@/devices/nativeFiles'
import { fileNameOf, sendImage } from './deviceImages'
import { ALBUM_PATH, type StoredPicture } from './uploadPolicy'

/** On the iPad the gallery's pictures stand among the app's own files. */
const galleryFile = (address: string) =>
  isIpad() ? `${window.cordova.file.applicationStorageDirectory}Library/NoCloud/${fileNameOf(address)}` : address

async function sendCopy(address: string, policyPath: string, maxMb: number) {
  if ((await fileSize(address)) > maxMb * 1024 * 1024) throw new Error(`图片大小不能大于${maxMb}M`)
  // The store gets the name without the "_" in front.
  const fileName = fileNameOf(address).slice(1)
  const policy = await postServerPath(policyPath + encodeURIComponent(fileName)).catch(() => {
    throw new Error('服务器开了个小差，请重试！')
  })
  try {
    const { response } = await sendImage(address, fileName, policy)
    const reply = JSON.parse(response) as ServerReply<StoredPicture>
    if (reply.statusCode === 1) return reply
  } catch (error) {
    if ((error as { http_status?: number }).http_status === 413) throw new Error(`不能上传超过${maxMb}M的图片！`)
  }
  throw new Error('图片上传失败！')
}

/** Copies a picture from any address into the picture store, by way of the device's gallery. */
export async function uploadImageFromUrl(
  imageUrl: string,
  policyPath = `${ALBUM_PATH}&fileName=`,
  maxMb: number | string = 10
) {
  const source = pictureAddress(imageUrl)
  if (!source) throw new Error('图片地址无效')
  const picture = await base64FromUrl(source)
  const options = { prefix: `_img${Date.now()}`, mediaScanner: false }
  const address = `file://${await base64ToGallery(`data:image/png;base64,${picture}`, options)}`
  try {
    return await sendCopy(address, policyPath, parseInt(String(maxMb)))
  } finally {
    removeFile(galleryFile(address)).catch(console.warn)
  }
}
