import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { saveUserConfig } from '@/api/session'
import { httpRequest } from '@/core/base/backend/request'
import { emit } from '@/core/base/events'
import { DialogBackStack } from '@/core/base/pages/dialogStack'
import { appStore } from '@/core/store'
import { waitForCompanySettings } from './settingsGate'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))
vi.mock('@/core/base/log')

let settings: object
const save = async () => (await saveUserConfig({ configKey: 'a', configValue: 1 })).statusCode

waitForCompanySettings()
beforeEach(() => {
  vi.useFakeTimers()
  settings = { statusCode: 0, content: '系统繁忙' }
  vi.mocked(httpRequest).mockImplementation(
    async ({ url }) => (url.includes('getCompanyConfigJson') ? settings : { statusCode: 1 }) as never
  )
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid: 9 } })
})
afterEach(async () => {
  await appStore.dispatch('user/reset')
  emit('signedOut')
  vi.useRealTimers()
})

test('nothing is saved before the company settings are there, which the till asks for until it has them', async () => {
  emit('signedIn')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await save()).toBe(-1)
  settings = { statusCode: 1, object: { company: {}, companyConfigList: [] } }
  await vi.advanceTimersByTimeAsync(5000)
  expect(await save()).toBe(1)
})

test('what was begun without them is looked at once more', async () => {
  emit('signedIn')
  const popup = DialogBackStack.addDialogHandler(() => {})
  settings = { statusCode: 1, object: { company: {}, companyConfigList: [] } }
  await vi.advanceTimersByTimeAsync(5000)
  DialogBackStack.closeDialog(popup)
  expect([await save(), await save()]).toEqual([-1, 1])
})

test('remembered settings are enough', async () => {
  appStore.commit('user/SET_COMPANY_CONFIG', { company: {}, companyConfigList: [] } as never)
  expect(await save()).toBe(1)
})
