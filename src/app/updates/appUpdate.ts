import { deployment } from '@/core/base/deployment'
import { readStored } from '@/core/base/kept/storage'
import { showFail, showSpinnerAfter, showText } from '@/core/base/messages'
import { inContainer, isIpad } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { keepText } from '@/core/store/keepText'
import { askPlugin, nativePlugins, type UpdatePlugin } from '@/devices/native'

/** What a new version brings, as the version files say it. */
export interface VersionInfo {
  needCompulsoryUpadte?: boolean
  updateContent?: string[]
  compulsoryUpadteContent?: string[]
  /** Android: the version in digits. */
  verCode?: string | number
  /** Android: ids of the companies that it is meant for. */
  cid?: string
}

export const isDevelopmentBuild = () => ServerConfig.webServer.includes('dev')

/** A version file says what gets installed, so it comes over https; only the sandbox does without. */
export function versionFile(address: string) {
  const { protocol, hostname } = new URL(address)
  if (protocol !== 'https:' && hostname !== 'localhost') throw new Error(`not over https: ${address}`)
  return `${address}?random=${Date.now()}`
}

/** 17002 is 1.70.2, and 1702 is 1.7.2. */
const dotted = (verCode: string) => {
  const minorDigits = verCode.length > 4 ? 2 : 1
  const minor = verCode.slice(1, 1 + minorDigits)
  const patch = verCode.slice(1 + minorDigits, 3 + minorDigits)
  return [verCode[0], minor, patch].map(Number).join('.')
}

/** Above 0: the version file has the newer one. */
export function compareVersionCode(verCode: string | number, installed: string) {
  const [offered, present] = [dotted(String(verCode)), installed].map((version) =>
    version.split('.').map((part) => parseInt(part) || 0)
  ) as [number[], number[]]
  for (let part = 0; part < Math.max(offered.length, present.length); part++) {
    const difference = (offered[part] ?? 0) - (present[part] ?? 0)
    if (difference) return Math.sign(difference)
  }
  return 0
}

/** The entry for a company; the first one is for everybody else. */
export function pickVersionEntry(entries: VersionInfo[], company?: string | number) {
  const id = String(company ?? '').trim()
  const isFor = ({ cid = '' }: VersionInfo) =>
    String(cid)
      .split(',')
      .some((named) => named.trim() === id)
  return (id && entries.find(isFor)) || entries[0]
}

async function readVersions(plugin: UpdatePlugin | undefined, mainChannel: boolean) {
  if (!plugin) throw new Error('the host installs no updates')
  const name = `androidVersion${mainChannel ? '_main' : ''}${isDevelopmentBuild() ? '_dev' : ''}`
  const address = versionFile(`${deployment.downloadHost}/apks/lanheRetail/${name}.json`)
  const installed = await askPlugin<string>((done, failed) => plugin.getAppVersion(done, failed))
  const answer = await askPlugin<unknown>((done, failed) => plugin.getServerVerInfo(done, failed, address))
  return { installed, entries: [answer ?? []].flat() as VersionInfo[] }
}

const NOTHING_NEW = '当前已是最新版本!'

/**
 * Offers a newer version where the host can install one. Who asks by hand is also told that there is none; the main
 * channel's version is offered whatever is installed.
 */
export async function checkAppUpdate(manual = false, mainChannel = false) {
  if (!inContainer() || isIpad()) return
  const hideSpinner = manual ? showSpinnerAfter(500, '正在检查更新') : undefined
  const reading = readVersions(nativePlugins().AppUpdate, mainChannel)
  const found = await reading.catch((error: unknown) => console.warn(error)).finally(hideSpinner)
  if (!found) return manual ? showFail('检查更新失败，请重试') : undefined
  const { installed, entries } = found
  const offer = (entry: VersionInfo) => window.changeCheckVersionVisible?.(entry)
  const entry = pickVersionEntry(entries, appStore.state.user.userLoginInfo?.userVO?.cid)
  if (!entry) return manual ? showText(NOTHING_NEW) : undefined
  if (mainChannel) return offer(entries[0]!)

  const declined = 'userCancelUpdateForNoNeedUpdate'
  if (compareVersionCode(entry.verCode ?? '', installed) > 0) {
    if (manual || entry.needCompulsoryUpadte || !readStored(declined)) offer(entry)
    return
  }
  if (manual) showText(NOTHING_NEW)
  keepText(declined, 'false')
}
