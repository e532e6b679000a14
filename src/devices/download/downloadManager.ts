import { httpRequest } from '@/core/base/backend/request'
import { webAddress } from '@/core/base/host/links'
import { callInTime, LIMITS } from '@/core/base/limits'
import { inContainer, isDesktopShell, isIpad, Platform } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import { androidDownloader } from './android'
import { guessDownloadFileName } from './fileName'
import { shellDownloader } from './shell'
import { DOWNLOAD_ERROR_CODE, DOWNLOAD_STATUS, failed, newTaskId, refusedWith, type Downloader } from './types'

export { DOWNLOAD_ERROR_CODE, DOWNLOAD_STATUS } from './types'

export const DOWNLOAD_PLATFORM = { ANDROID: 'android', PC_CLIENT: 'pcClient', PC_WEB: 'pcWeb', IPAD: 'ipad' } as const

const { NOT_SUPPORTED, NO_TASK, DOWNLOAD_ERROR } = DOWNLOAD_ERROR_CODE

const isBackends = (address: string) =>
  new URL(address).origin === new URL(ServerConfig.webServer, location.href).origin

/** Under its own name; no browser asks for a tap here. */
async function saveFile(url: string, fileName: string) {
  const request = { url, responseType: 'blob', ignoreError: true, muteNetworkError: true } as const
  const file = await callInTime<Blob>(
    (done, failed, onProgress) => void httpRequest<Blob>({ ...request, onProgress }).then(done, failed),
    LIMITS.transfer
  )
  // A page or a reply in its place says why there is none.
  if (!file || /html|json/.test(file.type)) throw new Error()
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = fileName
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), LIMITS.transfer)
}

/**
 * Browsers open windows only during a tap, and whoever downloads may have waited for something before: the backend's files
 * are fetched and saved here. Others' addresses are for the browser.
 */
const browserDownloader = (): Downloader => ({
  async startDownload({ url, fileName = guessDownloadFileName(url) }, _onProgress, onComplete, onError) {
    const id = newTaskId()
    const address = webAddress(url)
    if (!address) return failed(onError, DOWNLOAD_ERROR, '下载地址无效')
    if (isBackends(address)) {
      try {
        await saveFile(address, fileName)
      } catch {
        return failed(onError, DOWNLOAD_ERROR, '下载失败，请重试')
      }
    } else {
      const opened = window.open(address, '_blank')
      if (!opened) return failed(onError, DOWNLOAD_ERROR, '浏览器拦截了下载窗口，请允许后重试')
      // The window with the file has nothing to do with the till.
      opened.opener = null
    }
    onComplete?.({ id, status: DOWNLOAD_STATUS.COMPLETED, url })
    return { ok: true, id }
  },
  cancelDownload: async () => refusedWith(NOT_SUPPORTED, '浏览器原生下载不支持取消')
})

const noDownloader = (): Downloader => ({
  startDownload: async (_request, _onProgress, _onComplete, onError) =>
    failed(onError, NOT_SUPPORTED, '当前版本不支持下载功能'),
  cancelDownload: async () => refusedWith(NOT_SUPPORTED, '当前版本不支持下载功能')
})

const DOWNLOADERS = {
  android: androidDownloader,
  pcClient: shellDownloader,
  pcWeb: browserDownloader,
  ipad: noDownloader
}

function getPlatform() {
  if (isDesktopShell()) return DOWNLOAD_PLATFORM.PC_CLIENT
  if (isIpad() && inContainer()) return DOWNLOAD_PLATFORM.IPAD
  return Platform.isAndroid() ? DOWNLOAD_PLATFORM.ANDROID : DOWNLOAD_PLATFORM.PC_WEB
}

/** Downloads a file to the device: the same calls and failures on every platform. */
function createDownloadManager() {
  let downloader: Downloader | undefined
  return {
    getPlatform,
    isSupported: () => getPlatform() !== DOWNLOAD_PLATFORM.IPAD,
    startDownload: (...download: Parameters<Downloader['startDownload']>) =>
      (downloader ??= DOWNLOADERS[getPlatform()]()).startDownload(...download),
    cancelDownload: async (id?: string) =>
      id && downloader ? downloader.cancelDownload(id) : refusedWith(NO_TASK, '请指定要取消的下载任务'),
    stopTaskTracking: (id: string) => downloader?.stopTaskTracking?.(id)
  }
}
export type DownloadManager = ReturnType<typeof createDownloadManager>

let manager: DownloadManager | undefined
export const getDownloadManager = () => (manager ??= createDownloadManager())
