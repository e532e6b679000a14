import { inTime } from '@/core/base/limits'
import { messageOf } from '@/core/base/text'
import { desktopShell } from '../desktopShell'
import {
  DOWNLOAD_ERROR_CODE,
  DOWNLOAD_STATUS,
  failed,
  refusedWith,
  type Downloader,
  type OnComplete,
  type OnError,
  type OnProgress
} from './types'

const { NOT_SUPPORTED, DOWNLOAD_ERROR, DOWNLOAD_FAILED, CANCELLED, CANCEL_ERROR } = DOWNLOAD_ERROR_CODE
const POLL_EVERY = 500

/** The desktop shell downloads; how far it is has to be asked for. */
export function shellDownloader(): Downloader {
  const polls = new Map<string, ReturnType<typeof setInterval>>()
  const stop = (id: string) => {
    clearInterval(polls.get(id))
    polls.delete(id)
  }

  function follow(id: string, onProgress?: OnProgress, onComplete?: OnComplete, onError?: OnError) {
    /** A slow answer may come when another has told the end. */
    const isFollowed = () => polls.get(id) === poll
    const fail = (code: string, message: string) => {
      if (!isFollowed()) return
      stop(id)
      onError?.({ code, message })
    }
    async function ask() {
      const shell = desktopShell()
      if (!shell?.getDownloadStatus) return fail(NOT_SUPPORTED, '当前平台不支持获取下载状态')
      const { ok, code, message, task = {} } = await inTime(shell.getDownloadStatus(id))
      if (!isFollowed()) return
      if (!ok) return fail(code ?? DOWNLOAD_FAILED, message ?? '下载失败')

      const receivedBytes = Number(task.receivedBytes ?? 0)
      const totalBytes = Number(task.totalBytes ?? 0)
      onProgress?.({ percent: Number(task.percent ?? 0), receivedBytes, totalBytes })
      if (task.status === DOWNLOAD_STATUS.CANCELED) fail(CANCELLED, '下载已取消')
      if (task.status === DOWNLOAD_STATUS.FAILED)
        fail(task.error?.code ?? DOWNLOAD_FAILED, task.error?.message ?? '下载失败')
      if (task.status === DOWNLOAD_STATUS.COMPLETED) {
        stop(id)
        const { url = '', fileName, savePath } = task
        onComplete?.({ id, status: task.status, url, fileName, savePath, percent: 100, receivedBytes, totalBytes })
      }
    }
    stop(id)
    const poll = setInterval(
      () => ask().catch((error) => fail(DOWNLOAD_ERROR, `获取下载状态失败: ${messageOf(error)}`)),
      POLL_EVERY
    )
    polls.set(id, poll)
  }

  return {
    async startDownload({ url, fileName, savePath }, onProgress, onComplete, onError) {
      const shell = desktopShell()
      if (!shell?.startDownload) return failed(onError, NOT_SUPPORTED, '当前平台不支持下载功能')
      try {
        const { ok, id, code, message } = await inTime(shell.startDownload({ url, fileName, savePath }))
        if (!ok) return failed(onError, code ?? DOWNLOAD_FAILED, message ?? '下载失败')
        follow(id, onProgress, onComplete, onError)
        return { ok, id }
      } catch (error) {
        failed(onError, DOWNLOAD_ERROR, `下载失败: ${messageOf(error)}`)
        return refusedWith(DOWNLOAD_ERROR, messageOf(error))
      }
    },

    async cancelDownload(id) {
      stop(id)
      const shell = desktopShell()
      if (!shell?.cancelDownload) return refusedWith(NOT_SUPPORTED, '当前平台不支持取消下载')
      try {
        const { ok, code, message } = await inTime(shell.cancelDownload(id))
        return ok ? { ok } : refusedWith(code ?? CANCEL_ERROR, message ?? '')
      } catch (error) {
        return refusedWith(CANCEL_ERROR, messageOf(error))
      }
    },

    stopTaskTracking: stop
  }
}
