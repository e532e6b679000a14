import { REMOTE_JSON } from '../constants'
import { readStored, writeStored } from '../kept/storage'
import { inTime, LIMITS } from '../limits'
import { ServerConfig } from '../serverConfig'
import { httpRequest } from './request'

type Key = keyof typeof REMOTE_JSON

/** What the till knows its scanners and printers by, the same for all companies. */
const DEVICE_LISTS: readonly Key[] = [
  'CHANNELJSON',
  'BLEDEVICESJSON',
  'BLEPRINTERJSON',
  'LABELPRINTERTYPE',
  'DMS_PC_SCANNER_MODEL_JSON'
]

/**
 * Fetches a JSON file that configures a feature from afar. Most come beside the user's work, which goes on without them:
 * nobody is told of their failures. isAwaited: somebody has pressed something for its sake.
 *
 * Of the device lists, the last one that came stays on the device. It holds where the content host is silent, refuses, or
 * sends a page instead.
 */
export async function remoteJsonConfig<T = unknown>(key: Key, isAwaited = false): Promise<T> {
  const known = REMOTE_JSON[key]
  if (!known) {
    console.error(`请先配置${key}对应的url`)
    throw new Error(`no address for ${key}`)
  }
  const copy = `content:${key}` as const
  const held = readStored<T>(copy)
  const isSilent = !isAwaited || Boolean(held)
  const file = httpRequest<T>({
    method: 'get',
    url: `${ServerConfig.cdnServer}${known.PROD_URL}?${Date.now()}`,
    withCredentials: false,
    ignoreError: isSilent,
    muteNetworkError: isSilent
  }).then((came) => {
    if (!DEVICE_LISTS.includes(key)) return came
    if (!Array.isArray(came)) return held ?? came
    try {
      writeStored(copy, came)
    } catch {
      // The device has no room for it.
    }
    return came
  })
  return held ? inTime(file, LIMITS.deviceList).catch(() => held) : file
}
