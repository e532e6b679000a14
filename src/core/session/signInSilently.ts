import type { Extra } from '@/api/rows'
import { submitLogin } from '@/api/session'
import { StorageService } from '@/core/base/credentials'

/** Signs in again with what the device's credential store holds. Whether that worked shows in what is loaded next. */
export async function signInSilently(silence?: Extra) {
  const [userName, password] = await Promise.all([StorageService.getAccount(), StorageService.getPassword()])
  if (userName && password) await submitLogin({ userName, password }, { skipLoginSecondVerify: true }, silence)
}
