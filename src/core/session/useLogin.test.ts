import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { on } from '@/core/base/events'
import { StorageService } from '@/core/base/kept/credentials'
import { navigateWith } from '@/core/base/pages/navigation'
import { appStore } from '@/core/store'
import { signOut } from './signOut'
import { useLogin } from './useLogin'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/log')

const NO_REPLY = new Error('no network')
const refused = (status: number, data: unknown = { statusCode: 1403 }) =>
  Object.assign(new Error(), { response: { status, data } })
const user = { userVO: { id: 1, cid: 9, cellphone: '13800000001' } }

/** Replies by the end of the path, an error is thrown; whatever isn't named can't be read as a list. */
let backend: Record<string, unknown>
const sent = (name: string) => vi.mocked(httpRequest).mock.calls.filter(([{ url }]) => url.includes(`/${name}.`))
const opened: string[] = []
/** The file that switches something for chosen companies. */
const SWITCHES = 'be852b1f16415d2bb028c9af9e3bd9b3'

beforeEach(async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  backend = { login: { statusCode: 1 }, getUserInfo: { statusCode: 1, object: user } }
  vi.mocked(httpRequest)
    .mockReset()
    .mockImplementation(async ({ url }) => {
      const reply = backend[/(\w+)\.(ac|json)/.exec(url)![1]!] ?? '<html>'
      if (reply instanceof Error) throw reply
      return reply as never
    })
  opened.length = 0
  const open = ({ name }: { name: string }) => void opened.push(name)
  navigateWith({ push: open, replace: open, back() {} })
  localStorage.setItem('privacyAgree', 'true')
  await appStore.dispatch('user/reset')
})
afterEach(() => {
  vi.useRealTimers()
  document.body.innerHTML = ''
})

function openForm() {
  let form!: ReturnType<typeof useLogin>
  mount({ setup: () => void (form = useLogin()), template: '<i />' })
  Object.assign(form.loginState, { userName: '13800000001', password: 'Shop1234' })
  return form
}
const signIn = async (form = openForm()) => {
  form.onSubmit()
  form.onSubmit()
  await vi.advanceTimersByTimeAsync(1000)
  return form
}

test('one tap or two: the digest goes out, the data comes in, and Home opens', async () => {
  const signedIn = vi.fn()
  const stop = on('signedIn', signedIn)
  const keep = vi.spyOn(StorageService, 'setPassword')
  const { loginState } = await signIn()
  stop()
  const digest = expect.stringMatching(/^[\dA-F]{64}$/) as string
  expect(sent('login').map(([{ data }]) => data)).toEqual([{ userName: '13800000001', password: digest }])
  expect(keep).toHaveBeenCalledWith(digest)
  expect([opened, signedIn.mock.calls.length, loginState.password]).toEqual([['Home'], 1, ''])
  expect(localStorage.lastAccount).toBe('"13800000001"')
})

test('a login begins when the last sign-out has ended, however slow', async () => {
  let answer = () => {}
  backend.loginOutJSON = new Promise<void>((resolve) => (answer = resolve))
  const leaving = signOut()
  localStorage.setItem('privacyAgree', 'true')
  await signIn()
  expect(sent('login')).toEqual([])
  answer()
  await leaving
  await vi.advanceTimersByTimeAsync(1000)
  expect(opened).toEqual(['Login', 'Home'])
})

test('without agreement nothing is sent', async () => {
  localStorage.removeItem('privacyAgree')
  expect((await signIn()).agreeVisible.value).toBe(true)
  expect(sent('login')).toEqual([])
})

test('a refusal empties the password; an account with a second step keeps it for that', async () => {
  backend.login = { statusCode: 0, content: '' }
  expect((await signIn()).loginState.password).toBe('')
  expect(document.body.textContent).toContain('帐号或密码错误')

  const keep = vi.spyOn(StorageService, 'setPassword')
  backend.login = { statusCode: 1800, object: { encryptVerifiedPhone: '138****0001' } }
  const form = await signIn()
  expect([form.validateCodeVisible.value, form.encryptVerifiedPhone.value]).toEqual([true, '138****0001'])
  expect(form.loginState.password).toBe('Shop1234')
  expect(keep).not.toHaveBeenCalled()
  expect(opened).toEqual([])
})

test.each([
  ['refused', refused(403), ['Home']],
  ['unreadable', { rows: null }, ['Home']],
  ['without a reply', NO_REPLY, []]
])('a list %s', async (_, reply, pages) => {
  backend.allColorListJSON = reply
  await signIn()
  expect(opened).toEqual(pages)
  expect(appStore.state.user.userLoginInfo).toEqual(user)
})

test.each([
  ['is out of reach', NO_REPLY],
  ['never answers', new Promise(() => {})]
])('a content host that %s keeps nobody from Home, and nobody goes on asking it', async (_, reply) => {
  Object.assign(backend, { allArea: reply, [SWITCHES]: reply })
  await signIn()
  expect(opened).toEqual(['Home'])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent('allArea')).toHaveLength(1)
})

test('regions and switches that a start has missed come some minutes after the content host is back', async () => {
  Object.assign(backend, { allArea: '<html>', [SWITCHES]: NO_REPLY })
  await signIn()
  Object.assign(backend, { allArea: [{ id: 1, pid: 0 }], [SWITCHES]: { list: '9', isHideSaleNegativeStore: true } })
  await vi.advanceTimersByTimeAsync(300_000)
  const { area, customConfig } = appStore.state
  expect([area.provinceList.length, customConfig.isHideSaleNegativeStore]).toEqual([1, true])
  await vi.advanceTimersByTimeAsync(3600_000)
  expect(sent('allArea')).toHaveLength(2)
})

test('accounts to pay into and own settings that a sign-in has missed come by themselves', async () => {
  Object.assign(backend, { allAccount: refused(500), getUserConfigs: refused(500) })
  await signIn()
  expect(opened).toEqual(['Home'])
  const cash = { id: 1, name: '现金', settlementMethod: 'cash' }
  const setting = { configKey: 'goodsList.hideZeroStock', configValue: '1' }
  Object.assign(backend, { allAccount: { rows: [cash] }, getUserConfigs: { statusCode: 1, object: [setting] } })
  await vi.advanceTimersByTimeAsync(10_000)
  const { accountList, defaultConfig, userConfigs } = appStore.state.user
  expect([accountList, defaultConfig.account, userConfigs]).toEqual([[cash], cash, [setting]])
})

test('the codes on tickets that a sign-in has missed come by themselves', async () => {
  backend.getUserQrcodeShops = NO_REPLY
  await signIn()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(localStorage.getItem('mulQrcodeData')).toBe(null)
  const code = { type: 1, qrcodeText: 'https://shop.example', enable: 1 }
  backend.getUserQrcodeShops = { statusCode: 1, object: [code] }
  await vi.advanceTimersByTimeAsync(10_000)
  expect(localStorage.getItem('mulQrcodeData')).toContain('shop.example')
})

test('whoever may not see accounts is told so at the sign-in alone', async () => {
  await appStore.dispatch('account/reset')
  backend.allAccount = refused(403)
  await signIn()
  const asked = sent('allAccount').length
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sent('allAccount')).toHaveLength(asked)
})

test.each([
  ['there is no reply', NO_REPLY, true],
  ['the server is in trouble', refused(500), true],
  ['a proxy refuses', refused(403, '<html>'), true],
  ['a gateway has its own records', refused(429, { statusCode: 429 }), true],
  ['the reply is empty', '', true],
  ['the backend refuses', { statusCode: 0 }, false],
  ['the session has ended', refused(403), false]
])('after a restart the login stays or ends when %s', async (_, reply, stays) => {
  appStore.commit('user/SET_USER_LOGIN_INFO', user)
  backend.getUserInfo = reply
  void useLogin().afterLogin()
  await vi.advanceTimersByTimeAsync(1000)
  expect(Boolean(appStore.state.user.userLoginInfo)).toBe(stays)
  expect(opened).toEqual(stays ? [] : ['Login'])
})

test('what a restart without a network has missed comes as soon as the backend answers, and no sooner', async () => {
  const color = { id: 1, name: '红', status: 1 }
  appStore.commit('user/SET_USER_LOGIN_INFO', user)
  backend.getUserInfo = NO_REPLY
  void useLogin().afterLogin()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent('allColorListJSON')).toEqual([])

  Object.assign(backend, { getUserInfo: { statusCode: 1, object: user }, allColorListJSON: NO_REPLY })
  await vi.advanceTimersByTimeAsync(10_000)
  backend.allColorListJSON = { rows: [color] }
  await vi.advanceTimersByTimeAsync(10_000)
  expect(appStore.state.color.colors).toEqual([color])
  const asked = vi.mocked(httpRequest).mock.calls.length
  await vi.advanceTimersByTimeAsync(60_000)
  expect(vi.mocked(httpRequest).mock.calls).toHaveLength(asked)
})
