import { delay } from 'es-toolkit'
import { loginOut } from '@/api/session'
import { endHeaderSession } from '@/core/base/backend/request'
import { emit, on } from '@/core/base/events'
import { deleteAllCookies } from '@/core/base/host/clearing'
import { StorageService } from '@/core/base/kept/credentials'
import { writeStored } from '@/core/base/kept/storage'
import { outlivesLogin, type StoredKey } from '@/core/base/kept/storedKeys'
import { leaveQuestions, showMask } from '@/core/base/messages'
import { openPage } from '@/core/base/pages/navigation'
import { plainText } from '@/core/base/text'
import { appStore, resetStore } from '@/core/store'
import { keepText } from '@/core/store/keepText'
import { forgetStoredLogin } from '@/core/store/persistence'
import { getRfidReportConfig } from '@/devices/rfid/reportConfig'

/** What outlives the login is never touched: an app that is killed meanwhile has lost nothing. */
function clearLocalStorage() {
  for (const key of Object.keys(localStorage)) if (!outlivesLogin(key)) writeStored(key as StoredKey, undefined)
  // Two texts about the device are always there, if empty.
  for (const key of ['lhRetailSn', 'bluetoothScanner'] as const)
    if (!plainText(localStorage.getItem(key))) keepText(key, '')
}

/** In ms: pages answer to what the store has lost, some only after a moment. */
const LATE_ANSWERS = 600
let pagesAreGone = () => {}

async function leave() {
  const closeMask = showMask('正在退出当前账号，请销等...', 10_000)
  // However it ends, the user is out.
  await loginOut().catch(() => {})
  closeMask()
  // Marks what this device holds of it as this company's.
  getRfidReportConfig()
  endHeaderSession(new Promise<void>((resolve) => (pagesAreGone = resolve)))
  resetStore()
  forgetStoredLogin()
  clearLocalStorage()
  deleteAllCookies()
  void StorageService.setPassword('')
  void StorageService.setAccount('')
  leaveQuestions()
  emit('signedOut')
  const opened = Promise.resolve(openPage('Login')).catch(() => {})
  void opened.then(() => delay(LATE_ANSWERS)).then(pagesAreGone)
}

let leaving: Promise<void> | undefined
/** Whoever asks while it is under way gets the same sign-out. */
export const signOut = () => (leaving ??= leave().finally(() => (leaving = undefined)))
/** Whoever signs in waits for this: a sign-out that a slow network holds up would end the new login too. */
export async function signOutEnded() {
  await leaving
  pagesAreGone()
}

// The message that the session is lost may be read long after the user has signed out.
on('sessionLost', () => {
  if (appStore.state.user.userLoginInfo) void signOut()
})
