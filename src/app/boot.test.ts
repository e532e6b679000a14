import { expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { appStore } from '@/core/store'
import { signInSilently } from '@/core/session/signInSilently'
import { bootLoginReady } from './boot'
import { router } from './router'

vi.mock('@/core/base/backend/request', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('@/core/base/log')

test('a restart signs in again by itself, without a code by SMS; without an answer the login stays', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.mocked(httpRequest).mockRejectedValue(new Error('no network'))
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid: 9, cellphone: '13800000001' } })
  const held: Record<string, string> = { account: '13800000001', password: 'AB12' }
  window.secureStore = { get: async (key: string) => held[key] }

  await bootLoginReady(router)
  expect(vi.mocked(httpRequest).mock.calls).toMatchObject([
    [{ params: { skipLoginSecondVerify: true }, data: { userName: '13800000001', password: 'AB12' } }]
  ])
  expect(appStore.state.user.userLoginInfo).not.toBeNull()

  // A store that couldn't be written any more still holds who was signed in before.
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 2, cid: 9, cellphone: '13800000002' } })
  vi.mocked(httpRequest).mockClear()
  await signInSilently()
  expect(httpRequest).not.toHaveBeenCalled()
})
