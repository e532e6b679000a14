import { webAddress } from '@/core/base/links'
import { inContainer, isDesktopShell, isIpad, Platform } from '@/core/base/platform'
import { androidDownloader } from './android'
import { shellDownloader } from './shell'
import { DOWNLOAD_ERROR_CODE, DOWNLOAD_STATUS, failed, messageOf, newTaskId, refused, type Downloader } from './types'

export { DOWNLOAD_ERROR_CODE, DOWNLOAD_STATUS } from './types'

export const DOWNLOAD_PLATFORM = { ANDROID: 'android', PC_CLIENT: 'pcClient', PC_WEB: 'pcWeb', IPAD: 'ipad' } as const

const { NOT_SUPPORTED, NO_TASK, DOWNLOAD_ERROR } = DOWNLOAD_ERROR_CODE

/** The browser takes the address, and tells no more. */
const browserDownloader = (): Downloader => ({
  async startDownload({ url }, _onProgress, onComplete, onError) {
    try {
      const id = newTaskId()
      const address = webAddress(url)
      if (!address) throw new Error('下载地址无效')
      window.open(address, '_blank', 'noopener')
      onComplete?.({ id, status: DOWNLOAD_STATUS.COMPLETED, url })
      return { ok: true, id }
    } catch (error) {
      return failed(onError, DOWNLOAD_ERROR, messageOf(error) || '下载失败')
    }
  },
  cancelDownload: async () => refused(NOT_SUPPORTED, '浏览器原生下载不支持取消')
})

const noDownloader = (): Downloader => ({
  startDownload: async (_request, _onProgress, _onComplete, onError) =>
    failed(onError, NOT_SUPPORTED, '当前版本不支持下载功能'),
  cancelDownload: async () => refused(NOT_SUPPORTED, '当前版本不支持下载功能')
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
      id && downloader ? downloader.cancelDownload(id) : refused(NO_TASK, '请指定要取消的下载任务'),
    stopTaskTracking: (id: string) => downloader?.stopTaskTracking?.(id)
  }
}
export type DownloadManager = ReturnType<typeof createDownloadManager>

let manager: DownloadManager | undefined
export const getDownloadManager = () => (manager ??= createDownloadManager())
