import { isOpenRecentScanMembershipCode } from '@/api/members'
import type { ServerReply } from '@/api/replies'
import { isRefusal } from '@/core/base/backend/reply'
import { emit, on } from '@/core/base/events'
import { StorageService } from '@/core/base/kept/credentials'
import { latest } from '@/core/base/latest'
import { showFail, whileBusy } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { getBluetoothStatus } from '@/devices/bluetooth/connection'
import { backendReached } from './backendReached'
import { loadBaseData, loadFiles, type Missing, missingOfUser } from './baseData'
import { loadDeviceLists } from './deviceLists'
import { loadShopQrCodes } from './shopQrCodes'
import { signInSilently } from './signInSilently'
import { signOut } from './signOut'
import { keepRegisterMemberCode } from './useRegisterMemberCode'

/** How customers join as members. */
function loadMemberRegistration() {
  window.isOpenRecentMemberScan = false
  void isOpenRecentScanMembershipCode().then(
    ({ statusCode, object }) => {
      window.isOpenRecentMemberScan = statusCode === 1 && object === true
      emit('memberScanKnown')
    },
    () => {}
  )
  void keepRegisterMemberCode()
}

const newest = latest()
// Nothing goes on loading for a login that has ended.
on('signedOut', newest)

/** Lists that a bad network has kept back come as soon as it lets them through, beside the user's work. */
async function loadMissing(missing: Missing[], isNewest: () => boolean) {
  while (missing.length) {
    await backendReached()
    if (!isNewest()) return
    const again = await loadBaseData(missing.map(({ load }) => load))
    // A list that fails although the backend answers isn't asked for again: the network isn't to blame.
    missing = again.filter(({ isUnanswered }) => isUnanswered)
  }
}

/** Who is signed in, and all that screens choose from. The login then goes on with enter. */
async function load(isRestart: boolean, isNewest: () => boolean, enter: () => unknown) {
  await appStore.dispatch('user/GetUserLoginInfo')
  const loading = loadBaseData()
  void loadFiles(isNewest)
  loadMemberRegistration()
  const missing = await loading
  if (!isNewest()) return
  // In the login form the user can simply try again; after a restart they are at work already and go on.
  if (!isRestart && missing.some(({ isUnanswered }) => isUnanswered)) return
  await enter()
  void StorageService.setAccount(appStore.state.user.userLoginInfo?.userVO?.cellphone ?? '')
  emit('signedIn')
  void loadMissing([...missing, ...missingOfUser(missing)], isNewest)
}

/** Nobody waits for these. */
function loadShopAndDevices() {
  void loadShopQrCodes()
  loadDeviceLists()
  getBluetoothStatus().catch(() => {})
}

/** Only the backend's own refusal ends a login, and the user reads why. */
function endRefused(failure: unknown) {
  const { status, data } = (failure as { response: { status: number; data: ServerReply } }).response
  // With an error status it has been told already.
  if (status === 200) showFail(data.content || '登录已失效，请重新登录')
  void signOut()
}

/** All that follows a sign-in. */
export async function loadAfterLogin(isRestart: boolean, enter: () => unknown) {
  const isNewest = newest()
  loadShopAndDevices()
  try {
    await whileBusy('正同步门店数据...', () => load(isRestart, isNewest, enter))
  } catch (failure) {
    console.error(failure)
    if (!isNewest()) return
    if (isRefusal(failure)) endRefused(failure)
    else if (isRestart) void catchUp()
  }
}

/**
 * For a restart that couldn't reach the backend. The till goes on with what the device remembers; everything else is
 * loaded as soon as requests get through, beside the user's work.
 */
export async function catchUp(): Promise<void> {
  const isNewest = newest()
  await backendReached()
  if (!isNewest()) return
  try {
    // If the backend has anything against this login, the user's record is refused too.
    await signInSilently({ ignoreError: true, muteNetworkError: true }).catch((failure: unknown) => {
      if (!isRefusal(failure)) throw failure
    })
    loadShopAndDevices()
    await load(true, isNewest, () => {})
  } catch (failure) {
    if (!isNewest()) return
    if (isRefusal(failure)) endRefused(failure)
    else void catchUp()
  }
}
