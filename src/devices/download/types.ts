export const DOWNLOAD_STATUS = {
  PENDING: 'pending',
  RUNNING: 'running',
  COMPLETED: 'completed',
  FAILED: 'failed',
  CANCELED: 'canceled'
} as const

export const DOWNLOAD_ERROR_CODE = {
  NOT_SUPPORTED: 'NOT_SUPPORTED',
  NO_TASK: 'NO_TASK',
  PERMISSION_DENIED: 'PERMISSION_DENIED',
  DOWNLOAD_ERROR: 'DOWNLOAD_ERROR',
  DOWNLOAD_FAILED: 'DOWNLOAD_FAILED',
  CANCELLED: 'CANCELLED',
  CANCEL_ERROR: 'CANCEL_ERROR'
} as const

export interface DownloadRequest {
  url: string
  fileName?: string
  /** The desktop shell only. */
  savePath?: string
}

interface Progress {
  percent: number
  receivedBytes: number
  totalBytes: number
}
/** A browser tells no more than id, status and url. */
export interface Download extends Partial<Progress> {
  id: string
  status: 'completed'
  url: string
  fileName?: string
  savePath?: string
}
/** One of the codes above, or the platform's own. */
export interface DownloadFailure {
  code: string | number
  message: string
}

export type OnProgress = (progress: Progress) => void
export type OnComplete = (download: Download) => void
export type OnError = (failure: DownloadFailure) => void

type Refused = { ok: false } & DownloadFailure
export interface Downloader {
  /** Resolves when the download has begun; how it ends, the callbacks tell. */
  startDownload(
    request: DownloadRequest,
    onProgress?: OnProgress,
    onComplete?: OnComplete,
    onError?: OnError
  ): Promise<{ ok: true; id: string } | Refused>
  cancelDownload(id: string): Promise<{ ok: true } | Refused>
  /** Stops reporting on a download. The download itself goes on. */
  stopTaskTracking?(id: string): void
}

export const refusedWith = (code: string | number, message: string): Refused => ({ ok: false, code, message })

/** Who started the download hears of a failure both ways: from the callback and from what this returns. */
export function failed(onError: OnError | undefined, code: string | number, message: string) {
  onError?.({ code, message })
  return refusedWith(code, message)
}

/** The desktop shell numbers its downloads itself. */
export const newTaskId = () =>
  `${Date.now()}_${Array.from({ length: 9 }, () => Math.floor(Math.random() * 36).toString(36)).join('')}`
