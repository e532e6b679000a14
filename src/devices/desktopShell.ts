interface ShellReply {
  ok: boolean
  code?: string
  message?: string
}
export interface ShellDownload {
  id: string
  status: string
  url: string
  fileName?: string
  savePath?: string
  percent?: number
  receivedBytes?: number
  totalBytes?: number
  error?: { code?: string; message?: string }
}

/**
 * The desktop shell's bridge, which it puts on the window as desktopShell, as the app calls it. A shell that names or
 * shapes it otherwise is fitted in here. Beside it stands clearCookies(), for those that the page can't see.
 */
export interface DesktopShell {
  /** "window-max", "window-min", "window-close". */
  send(message: string): void
  /** "get-version-info", "get-window-full-screen". */
  invoke<T>(message: string): Promise<T>
  /** "window-maximized", "window-full-screen-changed", "elecUpdate". */
  on<T>(message: string, listener: (detail: T) => void): void

  /** Updates: looked for, downloaded, installed. What becomes of them comes as "elecUpdate". */
  toCheckUpdate(): void
  toDownloadUpdate(): void
  confirmUpdate(): void

  /** Downloads; missing in older shells. */
  startDownload?(request: { url: string; fileName?: string; savePath?: string }): Promise<ShellReply & { id: string }>
  getDownloadStatus?(id: string): Promise<ShellReply & { task?: Partial<ShellDownload> }>
  cancelDownload?(id: string): Promise<ShellReply>
}

/** Absent everywhere but on a PC that shows the page in the shell. */
export const desktopShell = () => window.desktopShell
