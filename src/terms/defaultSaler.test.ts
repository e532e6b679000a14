import { expect, test } from 'vitest'
import { appStore } from '@/core/store'
import { salersIn } from '@/core/trade/salerShares'
import { defaultSaler } from './defaultSaler'

test.each([
  ['return', 'wholesaleRejectOrderMultiSelectSaler', 'lastSaleReturnOrder.saler'],
  ['sale', 'wholesaleOrderMultiSelectSaler', 'lastSaleOrder.saler']
] as const)('the salespeople of the last %s come back before a sale form was ever open', (kind, isMulti, lastSaler) => {
  appStore.commit('user/SET_COMPANY_CONFIG', {
    company: { id: 9, comName: '' },
    companyConfigList: [
      { configKey: 'orderDefaultSaler', configValue: '3' },
      { configKey: 'saleMultiSelectSaler', configValue: '1' }
    ]
  } as never)
  const last = { val: 6, text: '乙', multiSalerInfo: [5, 6, 7].map((val) => ({ val, text: '' })) }
  appStore.commit('user/SET_USER_CONFIGS', [
    { configKey: isMulti, configValue: 1 },
    { configKey: lastSaler, configValue: JSON.stringify(last) }
  ])
  const shares = () => {
    const { saler, salerInfo } = defaultSaler(kind, {})
    expect(saler).toEqual({ id: 6, name: '乙' })
    return salersIn(salerInfo).map(({ id, rate }) => [id, rate])
  }
  appStore.commit('saler/getSalerList', {})
  expect(shares()).toEqual([
    [6, 33.34],
    [5, 33.33],
    [7, 33.33]
  ])
  const staff = [5, 6, 7].map((val) => ({ val, text: `店员${val}`, status: val === 7 ? 0 : 1 }))
  appStore.commit('saler/getSalerList', { optionList: staff })
  expect(shares()).toEqual([
    [6, 50],
    [5, 50]
  ])

  // The main one leaves: the others go on. All leave: the next one begins with whoever writes it.
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 8, cid: 9, realName: '甲' } })
  const without = (...gone: number[]) => staff.map((one) => ({ ...one, status: gone.includes(one.val) ? 0 : 1 }))
  appStore.commit('saler/getSalerList', { optionList: without(6) })
  const { saler, salerInfo } = defaultSaler(kind, {})
  expect([saler.id, salersIn(salerInfo).map(({ id, rate }) => [id, rate])]).toEqual([
    5,
    [
      [5, 50],
      [7, 50]
    ]
  ])
  appStore.commit('saler/getSalerList', { optionList: without(5, 6, 7) })
  expect(defaultSaler(kind, {})).toEqual({ saler: { id: 8, name: '甲' } })
})
