import type { MessageParams } from 'element-plus'
import type { VersionInfo } from '@/app/updates/appUpdate'
import type { createMediaFactory } from '@/app/voice/mediaFactory'
import type { pluginProxy } from '@/core/base/host/plugins'
import type { dayjs } from '@/core/base/time'
import type { appStore } from '@/core/store'
import type { DesktopShell } from '@/devices/desktopShell'
import type { PrintJob } from '@/devices/printing/printJob'
import type { KeyboardScanListener } from '@/devices/scanner/keyListener'

declare global {
  /**
   * What the app shares on the window with services, the native host, the desktop shell and other programs, which know
   * these names. Whatever isn't here doesn't compile.
   */
  interface Window {
    /** Device classes, fixed at start. */
    isIpad: boolean
    isPC: boolean

    // Dialogs that whoever can't import the app opens; they are there once the app has been mounted.
    /** Which of the PC's printers prints. */
    handleOpenPrintDialog?: () => void
    /** Which printer of the tablet prints this job. */
    handleOpenPrintDeviceDialog?: (job?: PrintJob) => void
    /** Offers a newer version, which the desktop shell or Android has found. */
    changeCheckVersionVisible?: (list: VersionInfo, fromDesktop?: boolean) => void
    /** How far the desktop shell's update has been downloaded. */
    showUpdateDialog?: () => void

    /** Announces received amounts. */
    mediaFactory?: ReturnType<typeof createMediaFactory>
    /** Volume of sounds, 0 to 1. */
    __mediaVolume?: number
    /** The scanner gun that types like a keyboard. */
    scannerListener?: KeyboardScanListener
    /** New members can join by scanning the shop's code. */
    isOpenRecentMemberScan?: boolean
    /** Whether the user has agreed to the terms. */
    getPrivacyStatus?: () => boolean
    /** The desktop shell's version; "N/A" until known and outside the shell. */
    desktopShellVersion?: { value: string }
    dayjs?: typeof dayjs
    $message?: (options: MessageParams) => unknown
    $store?: typeof appStore
    pluginProxy?: typeof pluginProxy

    // What the native container brings. Who uses it says what is expected of it.
    /** The plugin registry; absent in a plain browser and in the desktop shell. */
    // eslint-disable-next-line typescript/no-explicit-any
    cordova?: any
    device?: { manufacturer?: string; model?: string; platform?: string; version?: string }
    plugins?: {
      toast?: { hide(done: () => void): void; show(message: string, duration: string, position: string): void }
      scanner?: object
    }
    secureStore?: unknown
    Keychain?: unknown
    Media?: unknown
    startApp?: unknown
    // eslint-disable-next-line typescript/no-explicit-any
    FileTransfer?: new () => any

    /** The desktop shell's bridge, and what it clears for the page. */
    desktopShell?: DesktopShell
    clearCookies?: () => void

    /** The captcha service. */
    AWSC?: unknown
  }
}
