import type { Id } from '@/api/replies'
import { deployment } from '@/core/base/deployment'
import { isSameId } from '@/core/base/ids'
import { readStored, writeStored } from '@/core/base/kept/storage'
import { ServerConfig } from '@/core/base/serverConfig'
import { companyId } from '@/core/store/companySettings'
import { omit } from 'es-toolkit'

/* Where reports to the tag system go. The backend passes them on, with the company's own login there. */

export type RfidReportConfig = typeof ServerConfig.rfidOpenApi

const PROXY = '/ths/retail/qz'
/** The backend knows them; they have no business on a device. */
const SECRETS = ['token', 'appKey', 'userKey', 'pswd'] as const
const withoutSlash = (address: string) => address.trim().replace(/\/+$/, '')
const isAbsolute = (address: string) => /^https?:\/\//i.test(address)
const isOpenApi = (path: string) => /\/api\/open\/api\//i.test(path)

/** Addresses of the tag system itself, which older versions have called, and of the backend's part that stands before it. */
function isProxied(base: string) {
  const host = /^https?:\/\/([^/:]+)/i.exec(base)?.[1]
  const isDirect = host !== undefined && deployment.rfidApiHosts.split(',').includes(host.toLowerCase())
  return isDirect || /^\/shiqueApi(\/|$)/.test(base) || base.endsWith(PROXY)
}

function cleaned(config: RfidReportConfig): RfidReportConfig {
  const { consumePath, returnPath, reportCodesPath } = ServerConfig.rfidOpenApi
  const base = withoutSlash(config.base)
  return {
    ...config,
    base: isProxied(base) ? '' : base,
    consumePath: isOpenApi(config.consumePath) ? consumePath : config.consumePath,
    returnPath: isOpenApi(config.returnPath) ? returnPath : config.returnPath,
    reportCodesPath: config.reportCodesPath || reportCodesPath,
    loginPath: '',
    apiPath: isOpenApi(config.apiPath) ? '' : config.apiPath,
    isCode: ['CK01', 'RID01', 'LANH'].includes(config.isCode) ? '' : config.isCode
  }
}

/** What is kept on the device outlives the login, but counts only for the company that it was made for. */
type KeptConfig = Partial<RfidReportConfig> & { cid?: Id }

/**
 * The built-in settings under those of this device, which are mended where an older version has left them. Read before a
 * company leaves the device, they are marked as its own.
 */
export function getRfidReportConfig(): RfidReportConfig {
  const stored = readStored<KeptConfig>('rfidOpenApi')
  if (!stored || typeof stored !== 'object' || Array.isArray(stored)) return cleaned(ServerConfig.rfidOpenApi)
  const { cid = companyId(), ...fields } = stored
  if (!isSameId(cid, companyId())) return cleaned(ServerConfig.rfidOpenApi)
  const texts = Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, String(value ?? '')]))
  const config = cleaned({ ...ServerConfig.rfidOpenApi, ...texts })
  const kept = { ...omit(config, [...SECRETS]), cid }
  try {
    if (JSON.stringify(kept) !== JSON.stringify(stored)) writeStored('rfidOpenApi', kept)
  } catch {
    // The stored settings are mended again next time.
  }
  return config
}

/** The full address of a path; without a base, at the backend's proxy. */
export function reportAddress({ base }: RfidReportConfig, path: string) {
  if (!path || isAbsolute(path)) return path
  const cloud = withoutSlash(ServerConfig.cloudServer)
  const root = isAbsolute(base) || base.startsWith('/') ? base : `${cloud}/${base.replace(/^\/+/, '')}`
  return (base ? root : cloud + PROXY) + (path.startsWith('/') ? '' : '/') + path
}
