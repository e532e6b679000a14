import { expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { emit, on } from '@/core/base/events'
import { StorageService } from '@/core/base/kept/credentials'
import { writeStored } from '@/core/base/kept/storage'
import { navigateWith } from '@/core/base/pages/navigation'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { getRfidReportConfig } from '@/devices/rfid/reportConfig'
import { signOut } from './signOut'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/log')

const opened = vi.fn()
navigateWith({ push: opened, replace: opened, back() {} })

test('signing out keeps what belongs to the device and to unfinished work, and nothing of the login', async () => {
  vi.mocked(httpRequest).mockReset().mockRejectedValue(new Error('no network'))
  const forget = vi.spyOn(StorageService, 'setPassword')
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid: 9 } })
  ServerConfig.headerConfig.LHSessionSID = 'secret'
  const kept = {
    backupSaleOrder: '{"1":{}}',
    purchaseDraftOrder: '{"1":[]}',
    rfidReportRetryQueue: '[{}]',
    isDeleteTips: '1',
    ticketPrinterName: '"tickets"',
    labelPrinterName: '"labels"',
    rfidDebugConfig: '{"httpPort":"9000"}'
  }
  const gone = { privacyAgree: 'true', orderQRcode: '[]', lineEnName: 'common', 'request_url_cache_/a': '[]' }
  Object.assign(localStorage, kept, gone, { lhRetailSn: 'null', deviceModel: 'T2' })

  const failure = vi.spyOn(console, 'error').mockReturnValue()
  const listener = vi.fn()
  const stop = on('signedOut', () => {
    throw new Error('a screen that fails')
  })
  on('signedOut', listener)

  await signOut()
  stop()
  expect([failure.mock.calls.length, listener.mock.calls.length]).toEqual([1, 1])
  expect({ ...localStorage }).toEqual({ ...kept, lhRetailSn: '', bluetoothScanner: '' })
  expect(appStore.state.user.userLoginInfo).toBeNull()
  expect(ServerConfig.headerConfig.LHSessionSID).toBeNull()
  expect(forget).toHaveBeenCalledWith('')
  expect(opened).toHaveBeenCalledWith({ name: 'Login' })
})

test('a lost session is signed out once, however often it is reported', async () => {
  vi.mocked(httpRequest).mockReset().mockResolvedValue({ statusCode: 1 })
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid: 9 } })
  emit('sessionLost')
  emit('sessionLost')
  await vi.waitFor(() => expect(appStore.state.user.userLoginInfo).toBeNull())
  emit('sessionLost')
  expect(vi.mocked(httpRequest).mock.calls.filter(([{ url }]) => url.includes('loginOut'))).toHaveLength(1)
})

test('where tags are reported stays on the device, for the same company only', async () => {
  vi.mocked(httpRequest).mockReset().mockResolvedValue({ statusCode: 1 })
  const signIn = (cid: number) => appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid } })
  signIn(9)
  writeStored('rfidOpenApi', { shopCode: 'S9' })
  await signOut()
  signIn(10)
  expect(getRfidReportConfig().shopCode).toBe('CK01')
  signIn(9)
  expect(getRfidReportConfig().shopCode).toBe('S9')
})
