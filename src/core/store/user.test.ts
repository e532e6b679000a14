import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { setLog } from '@/core/base/log'
import { on } from '@/core/base/events'
import { useRetailCashierConfig } from './cashierConfig'
import { appStore } from './index'
import { rememberSetting, saveUserSetting, userSetting } from './userSettings'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))
vi.mock('@/core/base/log', () => ({ setLog: vi.fn(), logAbout: vi.fn() }))

const NO_REPLY = new Error('no network')
const REFUSED = Object.assign(new Error('500'), { response: { status: 500 } })

/** Replies by the end of the path; an error is thrown. */
let backend: Record<string, unknown>
const info = { userVO: { id: 1, cid: 9, realName: '王' }, accessResource: ['a'] }
const cash = { id: 2, name: '现金', settlementMethod: 'cash' }

beforeEach(async () => {
  backend = {
    getUserInfo: { statusCode: 1, object: info },
    getUserConfigs: { statusCode: 1, object: [{ configKey: 'a', configValue: '1', device: 2 }] },
    getCompanyConfigJson: { statusCode: 1, object: { company: {}, companyConfigList: [] } },
    allAccount: { rows: [{ id: 1, name: '微信', settlementMethod: 'onlinePay' }, cash] },
    pubUserListJSONWithStore: {
      rows: [
        { realName: '王', lastLoginTime: 0 },
        { realName: '王', lastLoginTime: 1700000000000 }
      ]
    }
  }
  vi.mocked(httpRequest).mockImplementation(async ({ url }) => {
    const reply = backend[/(\w+)\.ac/.exec(url)![1]!]
    if (reply instanceof Error) throw reply
    return reply as never
  })
  await appStore.dispatch('user/reset')
})

test('signing in brings who it is, their settings and accounts', async () => {
  const loginSet = vi.fn()
  on('loginSet', () => loginSet(appStore.state.user.userLoginInfo))
  await expect(appStore.dispatch('user/GetUserLoginInfo')).resolves.toEqual(info)
  expect(loginSet.mock.calls).toEqual([[info]])
  expect(appStore.state.user.userConfigs).toHaveLength(1)
  await vi.waitFor(() => expect(appStore.state.user.companyConfigList).toEqual([]))
  expect(appStore.state.user.accountList).toHaveLength(2)
  expect(appStore.state.user.defaultConfig.account).toEqual(cash)
  expect(vi.mocked(setLog).mock.calls.filter(([topic]) => topic === 'ali_7930')).toHaveLength(1)
})

test('a refused or unanswered sign-in brings nothing; one that fails later keeps what it has', async () => {
  const load = () => appStore.dispatch('user/GetUserLoginInfo')
  backend.getUserInfo = { statusCode: 0, content: '账号已停用' }
  await expect(load()).rejects.toThrow('账号已停用')
  backend.getUserInfo = NO_REPLY
  await expect(load()).rejects.toBe(NO_REPLY)
  expect(appStore.state.user.userLoginInfo).toBeNull()

  Object.assign(backend, { getUserInfo: { statusCode: 1, object: info }, getUserConfigs: NO_REPLY })
  await expect(load()).rejects.toBe(NO_REPLY)
  expect(appStore.state.user.userLoginInfo).toEqual(info)
})

test('refused settings keep nobody out and leave those held', async () => {
  appStore.commit('user/SET_USER_CONFIGS', [])
  Object.assign(backend, {
    getUserConfigs: REFUSED,
    getCompanyConfigJson: REFUSED,
    allAccount: {},
    pubUserListJSONWithStore: REFUSED
  })
  await expect(appStore.dispatch('user/GetUserLoginInfo')).resolves.toEqual(info)
  expect(appStore.state.user).toMatchObject({ userConfigs: [], companyConfigList: null, accountList: [] })
})

test('a saved setting is merged into a new list', () => {
  appStore.commit('user/UPDATE_USER_CONFIGS', { configKey: 'a', configValue: '0' })
  expect(appStore.state.user.userConfigs).toBeNull()
  const loaded = [{ configKey: 'a', configValue: '1', device: 2 }]
  appStore.commit('user/SET_USER_CONFIGS', loaded)
  appStore.commit('user/UPDATE_USER_CONFIGS', { configKey: 'a', configValue: '2' })
  appStore.commit('user/UPDATE_USER_CONFIGS', { configKey: 'b', configValue: '3' })
  expect(appStore.state.user.userConfigs).toEqual([
    { configKey: 'a', configValue: '2', device: 2 },
    { configKey: 'b', configValue: '3' }
  ])
  expect(loaded).toEqual([{ configKey: 'a', configValue: '1', device: 2 }])
})

test("the device's serial number is never the text null", () => {
  appStore.commit('user/SET_REtailSN', 'null')
  expect([appStore.state.user.lhRetailSn, localStorage.getItem('lhRetailSn')]).toEqual(['', ''])
  appStore.commit('user/SET_REtailSN', 'SN1')
  expect(localStorage.getItem('lhRetailSn')).toBe('SN1')
})

test('cashier settings: defaults for what is missing, the older print switch only for records that lack the newer', async () => {
  const { getRetailCashierConfig, onSaveUserConfig } = useRetailCashierConfig()
  const stored = (configValue: string) =>
    appStore.commit('user/SET_USER_CONFIGS', [{ configKey: 'retailCashierConfig', configValue }])
  appStore.commit('user/SET_USER_LOGIN_INFO', { ...info, accessResource: ['wholesaleOrderPrint'] })
  appStore.commit('user/SET_ACCOUNT_LIST', [cash as never])
  localStorage.setItem('lHAutoPrinted', 'true')

  for (const none of ['{}', 'not JSON']) {
    stored(none)
    expect(getRetailCashierConfig()).toMatchObject({ showPrintPopup: 'tip', defaultAccountId: 2 })
  }
  stored('{"payVoiceBroadcast":0}')
  expect(getRetailCashierConfig()).toMatchObject({ showPrintPopup: 'auto', payVoiceBroadcast: 0, mediaVolume: 1 })
  stored('{"showPrintPopup":"off","dimensions":null,"mediaVolume":null}')
  const usual = { dimensions: ['number', 'code', 'name'], mediaVolume: 1 }
  expect(getRetailCashierConfig()).toMatchObject({ showPrintPopup: 'off', ...usual })

  // Another till has changed it since: only what was changed here goes onto that.
  const opened = getRetailCashierConfig()
  backend.getUserConfig = { statusCode: 1, object: { configValue: '{"enableWipeZero":1,"mediaVolume":0.5}' } }
  Object.assign(backend, { saveOrUpdateUserConfigNew: { statusCode: 1 }, getUserConfigs: NO_REPLY })
  await onSaveUserConfig({ ...opened, mediaVolume: 0.3 }, opened)
  expect(getRetailCashierConfig()).toMatchObject({ enableWipeZero: 1, mediaVolume: 0.3 })

  backend.getUserConfig = { statusCode: 0, content: '系统繁忙' }
  vi.mocked(httpRequest).mockClear()
  await expect(onSaveUserConfig({ ...getRetailCashierConfig(), mediaVolume: 0.9 })).rejects.toThrow('系统繁忙')
  expect(vi.mocked(httpRequest).mock.calls).toHaveLength(1)
  expect(getRetailCashierConfig().mediaVolume).toBe(0.3)
})

/** The answer comes when the test gives it. */
function waitsFor(path: string) {
  let answer = (_reply: object) => {}
  backend[path] = new Promise<object>((resolve) => (answer = resolve))
  return (reply: object = { statusCode: 1 }) => answer(reply)
}

test('a setting holds at once, and late answers leave it alone', async () => {
  const value = () => userSetting<number>('lastPrintStoreId')
  const set = (configValue: number) => ({ configKey: 'lastPrintStoreId', configValue }) as const
  const list = (configValue: number) => ({ statusCode: 1, object: [set(configValue)] })
  appStore.commit('user/SET_USER_CONFIGS', [set(1)])

  const older = waitsFor('getUserConfigs')
  const loading = appStore.dispatch('user/getUserConfigs')
  const refuse = waitsFor('saveOrUpdateUserConfigNew')
  const first = saveUserSetting(set(2))
  older(list(1))
  await loading
  expect(value()).toBe(2)

  // Changed again meanwhile: the refusal of the first is none of the second.
  backend.getUserConfigs = NO_REPLY
  const second = saveUserSetting(set(3))
  await Promise.resolve()
  const accept = waitsFor('saveOrUpdateUserConfigNew')
  refuse({ statusCode: 0 })
  await first
  expect(value()).toBe(3)
  accept()
  await second
  expect(value()).toBe(3)

  backend.saveOrUpdateUserConfigNew = { statusCode: 0 }
  await Promise.all([saveUserSetting(set(4)), saveUserSetting(set(5))])
  expect(value()).toBe(3)
  // What the till remembers by itself stays, whatever comes.
  await rememberSetting(set(6))
  backend.getUserConfigs = list(3)
  await appStore.dispatch('user/getUserConfigs')
  expect(value()).toBe(6)
})
