import type { Extra } from '@/api/rows'
import { submitLogin } from '@/api/session'
import { StorageService } from '@/core/base/kept/credentials'
import { appStore } from '@/core/store'

/**
 * Signs in again whoever was signed in, with what the device's credential store holds of them. Whether that worked shows in
 * what is loaded next.
 */
export async function signInSilently(silence?: Extra) {
  const [userName, password] = await Promise.all([StorageService.getAccount(), StorageService.getPassword()])
  const { cellphone } = appStore.state.user.userLoginInfo?.userVO ?? {}
  if (userName && password && userName === cellphone)
    await submitLogin({ userName, password }, { skipLoginSecondVerify: true }, silence)
}
