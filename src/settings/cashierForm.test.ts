import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { appStore } from '@/core/store'
import { useRetailCashierConfig, type RetailCashierConfig } from '@/core/store/cashierConfig'
import { signedIn } from '../../sandbox/backend.ts'
import { cashierConfigFault, cashierConfigToEdit } from './cashierForm'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

const config = (change: Partial<RetailCashierConfig>): RetailCashierConfig => ({
  ...useRetailCashierConfig().getRetailCashierConfig(),
  ...change
})

const holdRights = (accessResource: string[]) =>
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 2, cid: 1 }, accessResource })
beforeEach(() => holdRights(['userConfigEdit']))

test('only a loaded list of accounts tells that the default one is gone', () => {
  const edited = (defaultAccountId: string | number) =>
    cashierConfigToEdit(config({ defaultAccountId })).defaultAccountId
  expect(edited(7)).toBe(7)
  expect(config({}).defaultAccountId).toBeUndefined()
  appStore.commit('user/SET_ACCOUNT_LIST', [{ id: 3, name: '现金', settlementMethod: 'cash' }])
  expect([edited(7), edited('3'), edited('')]).toEqual(['', '3', ''])
})

test.each<[Partial<RetailCashierConfig>, string | undefined]>([
  [{}, undefined],
  [{ enableWipeZero: 1, wipeZeroRule: 'floor' }, '请将抹零规则设置完整'],
  [{ enableWipeZero: 1, wipeZeroRule: 'floor', wipeZeroAccuracy: 'yuan' }, undefined],
  [{ dimensions: [] }, '请至少选择一个搜索范围']
])('%o: %s', (change, fault) => expect(cashierConfigFault(config(change))).toBe(fault))

test('whoever may not change their settings is told so before anything else', () => {
  holdRights([])
  expect(cashierConfigFault(config({ dimensions: [] }))).toBe('您的权限不足，请联系贵公司负责人授权')
})

test('a switch that is turned back after its save got no answer is saved as it stands', async () => {
  const backend = signedIn()
  vi.mocked(httpRequest).mockImplementation((request) => backend.ask(request) as never)
  const { getRetailCashierConfig, onSaveUserConfig } = useRetailCashierConfig()
  const opened = getRetailCashierConfig()
  backend.makeTrouble({ path: 'saveOrUpdateUserConfig', lost: 'after' })
  await expect(onSaveUserConfig({ ...opened, showCodeless: 0 }, opened)).rejects.toThrow()
  await onSaveUserConfig(opened, opened)
  const { configValue } = backend.shop.users[0]!.settings.retailCashierConfig!
  expect(JSON.parse(String(configValue))).toMatchObject({ showCodeless: 1 })
})
