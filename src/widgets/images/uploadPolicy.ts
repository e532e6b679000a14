import type { UploadPolicy } from '@/api/content'
import type { Id, ServerReply } from '@/api/replies'

/** Asks for a policy of the library that all screens choose pictures from: goods, logo. */
export const ALBUM_PATH = '/admin/file/img/getUploadUrl.ac?module=goodsAlbum'

export const MAX_BYTES = 8 * 1024 * 1024
export const TOO_LARGE = '不能上传超过8M的图片！'

/** What the picture store tells of a picture that it has taken. */
export interface StoredPicture {
  id?: Id
  name?: string
  url: string
  goodsAlbumId?: Id
  mediaId?: Id
}

/** Fields that go along with the picture. */
export interface ExtraFields {
  goodsId?: Id
}

export const policyFor = (policyPath: string, fileName: string) =>
  `${policyPath}&fileName=${encodeURIComponent(fileName)}`

/** What has to go along with the file; each policy is good for one. */
export function uploadForm({ statusCode, object }: ServerReply<UploadPolicy>, extraFields?: ExtraFields) {
  if (statusCode !== 1 || !object) throw new Error('获取上传地址失败！')
  const { host, policy, accessid, callback, signature, storeName } = object
  return {
    host,
    form: {
      policy,
      OSSAccessKeyId: accessid,
      success_action_status: '200',
      callback,
      signature,
      key: storeName,
      ...extraFields
    }
  }
}
