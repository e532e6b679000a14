import { nextTick, ref } from 'vue'
import { postServerPath } from '@/api/content'
import type { ServerReply } from '@/api/replies'
import { showFail, showSuccess } from '@/core/base/messages'
import type { ServerBase } from '@/core/base/serverConfig'
import { MAX_BYTES, policyFor, TOO_LARGE, uploadForm, type ExtraFields, type StoredPicture } from './uploadPolicy'

const PICTURES = ['image/png', 'image/jpg', 'image/pjpeg', 'image/jpeg', 'image/x-png']

interface UploadWishes {
  extraForm?: ExtraFields
  baseKey?: ServerBase
  maxBytes?: number
  mimeTypes?: string[]
  onSuccess?: (picture: StoredPicture) => void
}

/** The steps of an upload on a PC, to be bound to an <el-upload>. */
export function useImageUpload(
  policyPath: string,
  { extraForm = {}, baseKey, maxBytes = MAX_BYTES, mimeTypes = PICTURES, onSuccess }: UploadWishes = {}
) {
  const getUploadUrl = ref('')
  const uploadFormData = ref<Record<string, unknown>>({})

  function refuse(reason: string) {
    showFail(reason)
    return false
  }

  /** Once it resolves with true, the file may go to getUploadUrl, with uploadFormData. */
  async function beforeUpload({ name, type, size }: File) {
    if (!mimeTypes.includes(type)) return refuse('上传图片只能是 JPG、PNG 格式!')
    if (size > maxBytes) return refuse(TOO_LARGE)
    const { host, form } = await postServerPath(policyFor(policyPath, name), undefined, baseKey)
      .catch(() => Promise.reject(new Error('上传失败！')))
      .then((policy) => uploadForm(policy, extraForm))
      .catch((failure: Error) => {
        showFail(failure.message)
        throw failure
      })
    getUploadUrl.value = host
    uploadFormData.value = extraForm.goodsId ? { ...form, 'x:goodid': extraForm.goodsId } : form
    // The control reads both from its properties.
    await nextTick()
    return true
  }

  /** Whether the store has taken the file. */
  function handleAvatarSuccess({ statusCode, object }: ServerReply<StoredPicture>) {
    if (statusCode !== 1 || !object) return refuse('未知异常，上传图片失败！')
    showSuccess('图片上传成功！')
    onSuccess?.(object)
    return true
  }

  /** Without an answer (status 0) the message is the control's own, about addresses; some stores answer in XML. */
  const handleUploadErrorCallback = ({ message, status }: Error & { status?: number }) =>
    showFail(status === 0 || !message || message.startsWith('<') ? '图片上传失败' : message)

  return { beforeUpload, getUploadUrl, uploadFormData, handleAvatarSuccess, handleUploadErrorCallback }
}
