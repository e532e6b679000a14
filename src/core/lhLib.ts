import { Constants } from '@/core/base/constants'
import { StorageService } from '@/core/base/kept/credentials'
import { Storage } from '@/core/base/kept/storage'
import { Platform } from '@/core/base/platform'
import { ServerConfig } from '@/core/base/serverConfig'
import Tools from './tools'

/** What templates and scripts of the container reach as $lh. */
export const lhLib = {
  Tools,
  Storage,
  Constants,
  Service: { Platform, StorageService },
  Plugins: {},
  Config: { ServerConfig }
}
