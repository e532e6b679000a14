import { httpRequest } from './request'
import { ServerConfig } from './serverConfig'

/** JSON files on the content host that configure features from afar, by key. */
const file = (name: string) => ({ DEV_URL: `/dms/dev/${name}.json`, PROD_URL: `/dms/prod/${name}.json` })

export const REMOTE_JSON = {
  /** Server lines. */
  LINESERVICEJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c01'),
  /** Android channels on which runtime permissions are tested. */
  CHANNELJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c02'),
  /** Compatible Bluetooth scanners, printers and label printers. */
  BLEDEVICESJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c03'),
  BLEPRINTERJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c04'),
  LABELPRINTERTYPE: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c05'),
  /** Android models with a built-in keyboard scanner. */
  DMS_PC_SCANNER_MODEL_JSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c06'),
  PRINTTEMPLATEICONJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c07'),
  /** Login screen: banners, launch advertisement, industries. */
  BANNERJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c08'),
  ADPAGEJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c09'),
  INDUSTRYJSON: file('1f0c7c1e4ad54b6e9b1a3f6a7d2e5c0a')
}

export async function remoteJsonConfig<T = unknown>(key: keyof typeof REMOTE_JSON): Promise<T> {
  const known = REMOTE_JSON[key]
  if (!known) {
    console.error(`请先配置${key}对应的url`)
    throw new Error(`no address for ${key}`)
  }
  return httpRequest<T>({
    method: 'get',
    url: `${ServerConfig.cdnServer}${known.PROD_URL}?${Date.now()}`,
    withCredentials: false
  })
}
