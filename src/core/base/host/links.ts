import { Platform } from '../platform'
import { ServerConfig, type StartAppRule } from '../serverConfig'

/** Looks of the container's in-app browser. */
interface LinkOptions {
  toolbarcolor?: string
  isdefaultgobackbutton?: boolean
}

/** Starts other apps of the device, by an address or by an intent. */
interface AppLauncher {
  set(
    target: string | object,
    extras?: object
  ): { start(started: () => void, failed: () => void, reportedBack?: () => void): void }
}

/** In the container "_blank" is its in-app browser and "_system" the device's own; elsewhere both are a new tab. */
function browse(address: string, target: '_blank' | '_system', looks?: string) {
  const browser = window.cordova?.InAppBrowser
  if (browser) browser.open(address, target, looks)
  else window.open(address, '_blank', 'noopener')
}

const looksOf = ({ toolbarcolor = '#33cbcc', isdefaultgobackbutton }: LinkOptions) =>
  Platform.isAndroid()
    ? 'location=yes,zoom=no,toolbarposition=top,closebuttoncaption=关闭,closebuttoncolor=#ffffff,hideurlbar=yes,navigationbuttoncolor=#ffffff'
    : 'location=no,zoom=no,toolbarposition=top,closebuttoncaption=关闭,closebuttoncolor=#ffffff,navigationbuttoncolor=#ffffff' +
      `,toolbarcolor=${toolbarcolor}${isdefaultgobackbutton ? ',isdefaultgobackbutton=yes' : ''}`

/** The whole address of a web page; nothing for scripts, files and whatever else a text from outside may name. */
export function webAddress(address = '') {
  const link = document.createElement('a')
  link.href = address
  return address && /^https?:$/.test(link.protocol) ? link.href : undefined
}

/** Opens an address inside the app or, without the flag, in the app of the device that it belongs to. */
export function openLink(address?: string, inApp = false, options: LinkOptions = {}) {
  const page = webAddress(address)
  if (!page) return
  if (inApp) browse(page, '_blank', looksOf(options))
  else openExternalApp(page)
}

/** The rules say which app an address belongs to; without one, or when the app doesn't start, the browser takes it. */
function openExternalApp(address: string) {
  const inBrowser = () => browse(address, '_system')
  const launcher = window.startApp as AppLauncher | undefined
  const rules = ServerConfig.commonConfig.startAppRule
  if (!launcher || !rules?.length) return inBrowser()
  const { appType, component, uri }: Partial<StartAppRule> =
    rules.find(({ containsString }) => address.includes(containsString)) ?? {}

  if (Platform.isIOS() && appType !== undefined && 'taobao'.includes(appType)) {
    const target = component ? address.replace('https://', String(component)) : uri || address
    launcher.set(target).start(() => {}, inBrowser)
  } else if (Platform.isAndroid() && component?.length) {
    const intent = {
      action: 'ACTION_MAIN',
      category: 'CATEGORY_DEFAULT',
      type: 'text/css',
      package: 'com.lanhe.startapp',
      uri: uri || address,
      flags: ['FLAG_ACTIVITY_CLEAR_TOP', 'FLAG_ACTIVITY_CLEAR_TASK'],
      component,
      intentstart: 'startActivity'
    }
    launcher.set(intent, { EXTRA_STREAM: 'extraValue1', extraKey2: 100500 }).start(() => {}, inBrowser, inBrowser)
  } else inBrowser()
}
