import { PERMISSION_TYPE, requestStoragePermission } from '@/core/base/host/permissions'
import { LIMITS } from '@/core/base/limits'
import { messageOf } from '@/core/base/text'
import { guessDownloadFileName } from './fileName'
import { DOWNLOAD_ERROR_CODE, DOWNLOAD_STATUS, failed, newTaskId, refusedWith, type Downloader } from './types'

/** The container's file transfer. */
interface FileTransfer {
  onprogress: (event: { lengthComputable: boolean; loaded: number; total: number }) => void
  download(
    url: string,
    target: string,
    saved: (file: { name: string; fullPath: string; size?: number }) => void,
    failed: (error: { code?: number }) => void,
    trustAllHosts: boolean
  ): void
  abort(): void
}

const { WRITE_EXTERNAL_STORAGE } = PERMISSION_TYPE

const TIMED_OUT = 5
const ERRORS: Record<number, string> = {
  1: '文件未找到',
  2: '无效的 URL',
  3: '连接错误',
  4: '下载失败',
  [TIMED_OUT]: '下载超时',
  6: '空间不足',
  7: '文件创建失败'
}
const describeDownloadError = (error: { code?: number }) =>
  ERRORS[error.code ?? 0] ?? `下载失败: ${JSON.stringify(error)}`

/** Into the device's public folder for downloads. */
export function androidDownloader(): Downloader {
  /** The transfers that somebody follows: once a download is left or called off, nobody is told of it. */
  const transfers = new Map<string, FileTransfer>()

  return {
    async startDownload({ url, fileName = guessDownloadFileName(url) }, onProgress, onComplete, onError) {
      try {
        if (!(await requestStoragePermission()))
          return failed(onError, DOWNLOAD_ERROR_CODE.PERMISSION_DENIED, WRITE_EXTERNAL_STORAGE.errorMsg)
        if (!window.cordova?.file || !window.FileTransfer) throw new Error('下载插件不可用，无法下载')

        const id = newTaskId()
        const transfer: FileTransfer = new window.FileTransfer()
        transfers.set(id, transfer)
        const fail = (error: { code?: number }) => {
          clearTimeout(silence)
          if (!transfers.delete(id)) return
          onError?.({ code: error.code ?? DOWNLOAD_ERROR_CODE.DOWNLOAD_FAILED, message: describeDownloadError(error) })
        }
        let silence: ReturnType<typeof setTimeout> | undefined
        const heard = () => {
          clearTimeout(silence)
          silence = setTimeout(() => {
            transfer.abort()
            fail({ code: TIMED_OUT })
          }, LIMITS.transfer)
        }
        heard()
        transfer.onprogress = ({ lengthComputable, loaded, total }) => {
          heard()
          if (!lengthComputable || !transfers.has(id)) return
          onProgress?.({ percent: Math.floor((loaded / total) * 100), receivedBytes: loaded, totalBytes: total })
        }
        transfer.download(
          url,
          `${window.cordova.file.externalRootDirectory}Download/${fileName}`,
          ({ name, fullPath, size = 0 }) => {
            clearTimeout(silence)
            if (!transfers.delete(id)) return
            onComplete?.({
              id,
              status: DOWNLOAD_STATUS.COMPLETED,
              url,
              fileName: name,
              savePath: fullPath,
              percent: 100,
              receivedBytes: size,
              totalBytes: size
            })
          },
          fail,
          false
        )
        return { ok: true, id }
      } catch (error) {
        failed(onError, DOWNLOAD_ERROR_CODE.DOWNLOAD_ERROR, `下载失败: ${messageOf(error)}`)
        return refusedWith(DOWNLOAD_ERROR_CODE.DOWNLOAD_ERROR, messageOf(error) || '下载失败')
      }
    },

    async cancelDownload(id) {
      const transfer = transfers.get(id)
      if (!transfer) return refusedWith(DOWNLOAD_ERROR_CODE.NO_TASK, '下载任务不存在或已完成')
      try {
        transfer.abort()
        transfers.delete(id)
        return { ok: true }
      } catch (error) {
        return refusedWith(DOWNLOAD_ERROR_CODE.CANCEL_ERROR, messageOf(error))
      }
    },

    stopTaskTracking: (id) => void transfers.delete(id)
  }
}
