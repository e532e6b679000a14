import { deployment } from './deployment'

const says = (...words: string[]) => {
  const text = navigator.userAgent.toLowerCase()
  return words.some((word) => text.includes(word.toLowerCase()))
}

const isIphone = () => says('iPhone')

/** Newer iPads report themselves as Macs, but with a touch screen. */
export const isIpad = () =>
  says('iPad') || (!isIphone() && navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1)

/** True inside the desktop shell on a Windows or Mac computer. */
export const isDesktopShell = () => says(deployment.desktopShellToken)

/** True on a Windows or Mac computer, desktop shell included. */
export const isPC = () =>
  !isIphone() &&
  !isIpad() &&
  !says('Android') &&
  says('Windows', 'Win64', 'Win32', 'Macintosh', 'Mac OS X', deployment.desktopShellToken)

/** The native container's plugin registry is there: tablets, cash terminals and iPads. */
export const inContainer = () => Boolean(window.cordova)

const containerPlatform = () => window.cordova?.platformId as string | undefined

/** The operating system, as the container says or, outside it, as the user agent does. */
export const Platform = {
  isAndroid: () => (inContainer() ? containerPlatform() === 'android' : says('android', 'adr')),
  isIOS: () => (inContainer() ? containerPlatform() === 'ios' : says('ios', 'iphone', 'ipad', 'ipod')),
  isHarmony: () => inContainer() && containerPlatform() === 'harmony'
}

/** "model platform version" of the device, or "" where no native host tells. */
export function getDeviceInfo(): string {
  const device = window.device
  return inContainer() && device ? [device.model, device.platform, device.version].join(' ') : ''
}
