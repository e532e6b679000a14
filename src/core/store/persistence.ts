import { emit } from '@/core/base/events'
import { refreshRfidWhitelist } from '@/core/base/rfidWhitelist'
import { appStore, stateRestored } from './index'
import { forgetLoginUserInfo, readLoginUserInfo } from './loginRecord'
import { forgetSnapshot } from './snapshot'

async function hydrate() {
  try {
    await stateRestored
    if (appStore.state.user.userLoginInfo) return
    const info = await readLoginUserInfo()
    if (!info?.userVO) return
    await refreshRfidWhitelist()
    appStore.commit('user/SET_USER_LOGIN_INFO', info)
    emit('loginSet')
  } catch (failure) {
    console.warn('the stored login was not restored', failure)
  }
}
let hydration: Promise<void> | undefined
/** Whoever wants to know at start whether somebody is signed in waits for this. Never rejects. */
export const waitStoreDiskHydration = () => (hydration ??= hydrate())

/** Sign-out: nothing of this login is left on the device, in the browser database neither. */
export function forgetStoredLogin() {
  forgetLoginUserInfo()
  forgetSnapshot()
}

// All windows share one login: when another one signs out, or somebody else in, this one reloads.
window.addEventListener('storage', async ({ key }) => {
  const id = appStore.state.user.userLoginInfo?.userVO?.id
  if (key !== 'loginUserInfo' || id === undefined) return
  if ((await readLoginUserInfo())?.userVO?.id !== id) location.reload()
})
