import { isOpenRecentScanMembershipCode } from '@/api/members'
import { StorageService } from '@/core/base/credentials'
import { emit, on } from '@/core/base/events'
import { latest } from '@/core/base/latest'
import { whileBusy } from '@/core/base/messages'
import { appStore } from '@/core/store'
import { getBluetoothStatus } from '@/devices/bluetooth/connection'
import { loadBaseData } from './baseData'
import { loadDeviceLists } from './deviceLists'
import { loadShopQrCodes } from './shopQrCodes'
import { signOut } from './signOut'
import { keepRegisterMemberCode } from './useRegisterMemberCode'

/** The backend has answered, and the answer is no; a server in trouble says nothing about the login. */
const isRefusal = ({ response }: { response?: { status: number } }) => Boolean(response && response.status < 500)

/** Who is signed in. Without that there is no login, unless a restart only couldn't ask. */
async function loadUser(isRestart: boolean, isNewest: () => boolean) {
  try {
    if (await appStore.dispatch('user/GetUserLoginInfo')) return true
  } catch (failure) {
    if (!isNewest() || (isRestart && !isRefusal(failure as object))) return false
  }
  void signOut()
  return false
}

/** How customers join as members. */
function loadMemberRegistration() {
  window.isOpenRecentMemberScan = false
  void isOpenRecentScanMembershipCode().then(
    ({ statusCode, object }) => (window.isOpenRecentMemberScan = statusCode === 1 && object === true),
    () => {}
  )
  void keepRegisterMemberCode()
}

const newest = latest()
// Nothing goes on loading for a login that has ended.
on('signedOut', newest)

/**
 * Loads who is signed in and all that screens choose from. The login then goes on with enter, unless something is
 * missing or it has ended meanwhile.
 */
export async function loadAfterLogin(isRestart: boolean, enter: () => void) {
  const isNewest = newest()
  void loadShopQrCodes()
  loadDeviceLists()
  getBluetoothStatus().catch(() => {})
  await whileBusy('正同步门店数据...', async () => {
    if (!(await loadUser(isRestart, isNewest))) return
    const loaded = loadBaseData()
    loadMemberRegistration()
    await loaded
    if (!isNewest()) return
    enter()
    void StorageService.setAccount(appStore.state.user.userLoginInfo?.userVO?.cellphone ?? '')
    emit('signedIn')
  }).catch((failure: unknown) => console.error(failure))
}
