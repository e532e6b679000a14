import { beforeEach, expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import { appStore } from '@/core/store'
import { checkAppUpdate, compareVersionCode, pickVersionEntry, versionFile, type VersionInfo } from './appUpdate'

test.each([
  [17002, '1.70.2', 0],
  ['17100', '1.70.2', 1],
  ['16999', '1.70.2', -1],
  ['1702', '1.7.2', 0],
  ['172', '1.7.2', 0],
  ['20000', '1.99.99', 1],
  ['17002', '1.70.2.1', -1],
  ['', '1.70.2', -1]
])('%s against the installed %s: %s', (verCode, installed, newer) =>
  expect(compareVersionCode(verCode, installed)).toBe(newer)
)

test('a company gets the entry that names it, everybody else the first', () => {
  const entries = [{ cid: '12, 34' }, { cid: ' ,5' }, {}]
  expect([34, '5', 56, undefined].map((company) => entries.indexOf(pickVersionEntry(entries, company)!))).toEqual([
    0, 1, 0, 0
  ])
  expect(pickVersionEntry([], 34)).toBeUndefined()
})

test('what is installed is read over https', () => {
  expect(versionFile('https://files.test/v.json')).toMatch(/^https:\/\/files\.test\/v\.json\?random=\d+$/)
  expect(() => versionFile('http://files.test/v.json')).toThrow('not over https')
})

const offer = vi.fn()
const getServerVerInfo = vi.fn()
const serve = (...versions: VersionInfo[]) =>
  getServerVerInfo.mockImplementation((done: (answer: unknown) => void) => done(versions))
beforeEach(() => {
  offer.mockClear()
  vi.stubGlobal('changeCheckVersionVisible', offer)
  const getAppVersion = (done: (version: string) => void) => done('1.70.2')
  vi.stubGlobal('cordova', { plugins: { AppUpdate: { getAppVersion, getServerVerInfo } } })
  appStore.state.user.userLoginInfo = null
})

test('who has said no is asked again only by hand, for a compulsory version, or when one has been installed since', async () => {
  const optional = { verCode: 17100 }
  localStorage.setItem('userCancelUpdateForNoNeedUpdate', 'true')
  serve(optional)
  await checkAppUpdate()
  expect(offer).not.toHaveBeenCalled()
  await checkAppUpdate(true)
  expect(offer).toHaveBeenLastCalledWith(optional)

  serve({ verCode: 17100, needCompulsoryUpadte: true })
  await checkAppUpdate()
  expect(offer).toHaveBeenCalledTimes(2)

  serve({ verCode: 17002 })
  await checkAppUpdate(true)
  expect(document.body.textContent).toContain('当前已是最新版本!')
  serve(optional)
  await checkAppUpdate()
  expect(offer).toHaveBeenCalledTimes(3)
})

test("the main channel's first version is offered whatever is installed", async () => {
  serve({ verCode: 10000 }, { verCode: 17100 })
  await checkAppUpdate(true, true)
  expect(getServerVerInfo.mock.lastCall![2]).toMatch(/\/apks\/lanheRetail\/androidVersion_main\.json\?random=\d+$/)
  expect(offer).toHaveBeenCalledWith({ verCode: 10000 })
})

test.each([
  ['refuses', (_done: unknown, failed: () => void) => failed()],
  ['never answers', () => {}]
])('a host that %s is no news, but who has asked is told', async (_, answer) => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const showFail = vi.spyOn(messages, 'showFail').mockImplementation(() => {})
  getServerVerInfo.mockImplementation(answer)
  for (const manual of [false, true]) {
    const check = checkAppUpdate(manual)
    await vi.advanceTimersByTimeAsync(10_000)
    await check
    expect(showFail.mock.calls).toEqual(manual ? [['检查更新失败，请重试']] : [])
  }
  expect(offer).not.toHaveBeenCalled()
  vi.useRealTimers()
})
