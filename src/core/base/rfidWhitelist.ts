import axios from 'axios'
import { readStored, writeStored } from './kept/storage'
import { setErrorAliLog } from './log'
import { ServerConfig } from './serverConfig'
import { messageOf } from './text'

/* RFID is for chosen companies on PCs. A file on the content host lists them; the device keeps the last good copy. */

const CACHE = 'rfidWhitelistCache'

/** Company ids, separated by commas. */
interface CompanyLists {
  devEnvList: string
  prodEnvList: string
  updatedAt: number
}
type Refreshed =
  | { ok: true; record: CompanyLists }
  | { ok: false; errKind: 'not_pc' | 'not_configured' | 'request_failed'; message: string }

/** Renews the device's copy; a failure leaves it as it was. Never rejects. */
export async function refreshRfidWhitelist(): Promise<Refreshed> {
  if (!window.isPC) return { ok: false, errKind: 'not_pc', message: '' }
  const address = ServerConfig.rfidWhitelistUrl?.prod
  if (!address) return { ok: false, errKind: 'not_configured', message: '缺少白名单地址' }
  try {
    const { data } = await axios.get<Partial<CompanyLists> | null>(
      `${address}${address.includes('?') ? '&' : '?'}t=${Date.now()}`,
      { timeout: 2000, withCredentials: false }
    )
    const { devEnvList, prodEnvList } = data ?? {}
    if (devEnvList == null && prodEnvList == null) throw new Error('响应缺少 devEnvList/prodEnvList 字段')
    const record = {
      devEnvList: String(devEnvList ?? ''),
      prodEnvList: String(prodEnvList ?? ''),
      updatedAt: Date.now()
    }
    writeStored(CACHE, record)
    return { ok: true, record }
  } catch (error) {
    const message = messageOf(error)
    setErrorAliLog('rfid-whitelist', { action: 'refresh', env: 'prod', errMsg: message.slice(0, 200) })
    return { ok: false, errKind: 'request_failed', message }
  }
}

/** Whether RFID is on for a company on this device, by the copy that the device holds. */
export function isRfidWhitelisted(companyId?: number | string | null): boolean {
  if (!window.isPC) return false
  const listed = String(readStored<CompanyLists>(CACHE)?.prodEnvList ?? '').split(',')
  const id = String(companyId ?? '').trim()
  return id !== '' && listed.some((piece) => piece.trim() === id)
}
