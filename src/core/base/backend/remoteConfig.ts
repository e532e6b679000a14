import { REMOTE_JSON } from '../constants'
import { ServerConfig } from '../serverConfig'
import { httpRequest } from './request'

/** Fetches a JSON file that configures a feature from afar. */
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
