import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, expect, test, vi } from 'vitest'
import { mergePersistedState } from './snapshot'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn(() => Promise.reject(new Error('no network'))) }))
vi.mock('@/core/base/log', () => ({ setLog: vi.fn(), logAbout: vi.fn() }))

const signedIn = (id: number) => ({
  userVO: { id, cid: 9, realName: 'A' },
  companyVO: { comName: 'c'.repeat(500) },
  accessResource: ['r'.repeat(5000)]
})

/** The app starts again: nothing but what is on the device is left. */
async function restart() {
  vi.resetModules()
  const { appStore } = await import('./index')
  const { waitStoreDiskHydration, forgetStoredLogin } = await import('./persistence')
  return { appStore, waitStoreDiskHydration, forgetStoredLogin }
}

/** Local storage takes no more than this many characters in one value. */
let room: number
beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  room = Infinity
  const setItem = Storage.prototype.setItem
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    if (text.length > room) throw new DOMException('no room', 'QuotaExceededError')
    setItem.call(this, key, text)
  })
})

const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? 'null') as unknown
const inDatabase = () =>
  vi.waitFor(() => expect([stored('retail_loginUserInfo_in_idb'), stored('retailStore_in_idb')]).toEqual([1, 1]))

test('a restart brings back login, settings and menu, but no master data', async () => {
  const before = await restart()
  before.appStore.commit('user/SET_USER_LOGIN_INFO', signedIn(1))
  before.appStore.commit('user/SET_USER_CONFIGS', [{ configKey: 'a', configValue: '1' }])
  before.appStore.commit('unit/getUnitList', [{ id: 1, name: '件' }])
  before.appStore.commit('nav/SET_SIDEBAR')

  const { state } = (await restart()).appStore
  expect(state.user).toMatchObject({ userLoginInfo: signedIn(1), userConfigs: [{ configKey: 'a' }] })
  expect([state.nav.sidebar, state.unit.UnitSelectData]).toEqual([true, []])
})

test('with local storage full, all of it comes back from the database, and early changes stand', async () => {
  room = 300
  const before = await restart()
  before.appStore.commit('user/SET_USER_LOGIN_INFO', signedIn(1))
  before.appStore.commit('nav/SET_ISSHOW', true)
  await inDatabase()
  expect(stored('loginUserInfo')).toEqual({ userVO: { id: 1, cid: 9, realName: 'A' } })
  const { setLog } = await import('@/core/base/log')
  const told = vi.mocked(setLog).mock.calls.map(([, label, fields]) => [label, (fields as { phase: string }).phase])
  expect(told).toEqual(
    expect.arrayContaining([
      ['loginUserInfo_ls_slim_fail', 'ls_slim'],
      ['loginUserInfo_idb_full_ok', 'idb_write'],
      ['retailStore_persist_ls_quota', 'retailStore_ls'],
      ['retailStore_persist_idb_ok', 'retailStore_idb']
    ])
  )

  const { appStore, waitStoreDiskHydration } = await restart()
  appStore.commit('user/SET_REtailSN', 'SN2')
  expect(appStore.state.user.userLoginInfo).toBeNull()
  await waitStoreDiskHydration()
  expect(appStore.state.user).toMatchObject({ userLoginInfo: signedIn(1), lhRetailSn: 'SN2' })
  expect(appStore.state.nav.showPopover).toBe(true)
})

test('a login that no snapshot brings back comes from its own record, with its rights where there is a database', async () => {
  room = 300
  const { appStore } = await restart()
  appStore.commit('user/SET_USER_LOGIN_INFO', signedIn(1))
  await inDatabase()
  localStorage.removeItem('retailStore_in_idb')

  const again = await restart()
  const { on } = await import('@/core/base/events')
  const loginSet = vi.fn()
  on('loginSet', loginSet)
  await Promise.all([again.waitStoreDiskHydration(), again.waitStoreDiskHydration()])
  expect(again.appStore.state.user.userLoginInfo).toEqual(signedIn(1))
  expect(loginSet).toHaveBeenCalledTimes(1)

  await inDatabase()
  vi.stubGlobal('indexedDB', undefined)
  const without = await restart()
  await without.waitStoreDiskHydration()
  expect(without.appStore.state.user.userLoginInfo).toEqual({ userVO: { id: 1, cid: 9, realName: 'A' } })
})

test('the newest write is the one that is read back, also when it overtakes a slow one', async () => {
  const { appStore } = await restart()
  const roomFor = (id: number, characters: number) => {
    room = characters
    appStore.commit('user/SET_USER_LOGIN_INFO', signedIn(id))
  }
  const readBack = async () => {
    const { appStore: next, waitStoreDiskHydration } = await restart()
    await waitStoreDiskHydration()
    return next.state.user.userLoginInfo?.userVO?.id
  }
  roomFor(1, 300)
  roomFor(2, Infinity)
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(await readBack()).toBe(2)

  roomFor(3, 300)
  roomFor(4, 300)
  await inDatabase()
  expect(await readBack()).toBe(4)
})

test('signing out leaves nothing to read back, on its way to the database neither', async () => {
  room = 300
  const { appStore, forgetStoredLogin } = await restart()
  appStore.commit('user/SET_USER_LOGIN_INFO', signedIn(1))
  await inDatabase()
  appStore.commit('user/SET_USER_LOGIN_INFO', signedIn(2))
  localStorage.clear()
  forgetStoredLogin()
  await new Promise((resolve) => setTimeout(resolve, 100))

  // Even if the markers were still there.
  localStorage.setItem('retail_loginUserInfo_in_idb', '1')
  localStorage.setItem('retailStore_in_idb', '1')
  const next = await restart()
  await next.waitStoreDiskHydration()
  expect(next.appStore.state.user.userLoginInfo).toBeNull()
})

test('the chosen server line is back before the first request', async () => {
  const { appStore } = await restart()
  const line = { lineEnName: 'b', lineName: 'B', configList: [{ configKey: 'webServer', configValue: 'B' }] }
  localStorage.setItem('lineEnName', 'b')
  appStore.commit('serverDomain/SET_DOMAIN_LIST', { items: [line], isShow: 1 })
  await restart()
  expect((await import('@/core/base/serverConfig')).ServerConfig.webServer).toBe('B')
})

test.each(['5', '"text"', '[1]', '{"user":"x","nav":[],"serverDomain":{"domainList":null}}', '{'])(
  'a snapshot that holds %s counts as absent',
  async (text) => {
    const fresh = (await restart()).appStore.state
    localStorage.setItem('retailStore', text)
    localStorage.setItem('loginUserInfo', text)
    const { appStore, waitStoreDiskHydration } = await restart()
    await waitStoreDiskHydration()
    expect(appStore.state).toEqual(fresh)
  }
)

test('what was saved wins, but a null says nothing and lists are taken whole', () => {
  const current = { list: [1, 2], kept: 5, record: { a: 1, b: 2 }, none: null }
  const saved = { list: [3, null], record: { a: null, b: 4 }, none: { c: 1 }, added: null }
  expect(mergePersistedState(current, saved)).toEqual({
    list: [3],
    kept: 5,
    record: { a: 1, b: 4 },
    none: { c: 1 },
    added: null
  })
})
