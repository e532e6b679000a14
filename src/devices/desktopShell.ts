/**
 * The desktop shell's bridge, which it puts on the window as desktopShell, as the app calls it. A shell that names or
 * shapes it otherwise is fitted in here.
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
}

/** Absent everywhere but on a PC that shows the page in the shell. */
export const desktopShell = () => window.desktopShell as DesktopShell | undefined
