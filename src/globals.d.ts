/** Values on the window that services, the native host and the desktop shell share with the app. */
interface Window {
  /** Device classes, fixed at start. */
  isIpad: boolean
  isPC: boolean
  /** Volume of sounds, 0 to 1. */
  __mediaVolume?: number
  /** The desktop shell's version; "N/A" until known and outside the shell. */
  desktopShellVersion?: { value: string }
  /** The native container's plugin registry; absent in a plain browser and in the desktop shell. */
  // eslint-disable-next-line typescript/no-explicit-any
  cordova?: any
  // eslint-disable-next-line typescript/no-explicit-any
  [nativeOrHook: string]: any
}
