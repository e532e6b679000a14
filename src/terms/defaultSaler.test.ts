import { expect, test } from 'vitest'
import { appStore } from '@/core/store'
import { defaultSaler } from './defaultSaler'

test('the salespeople of the last return come back before the register was ever opened', () => {
  appStore.commit('user/SET_COMPANY_CONFIG', {
    company: { id: 9, comName: '' },
    companyConfigList: [
      { configKey: 'orderDefaultSaler', configValue: '3' },
      { configKey: 'saleMultiSelectSaler', configValue: '1' }
    ]
  } as never)
  const last = { val: 6, text: '乙', multiSalerInfo: [5, 6, 7].map((val) => ({ val, text: '' })) }
  appStore.commit('user/SET_USER_CONFIGS', [
    { configKey: 'wholesaleRejectOrderMultiSelectSaler', configValue: 1 },
    { configKey: 'lastSaleReturnOrder.saler', configValue: JSON.stringify(last) }
  ])
  const staff = [5, 6, 7].map((val) => ({ val, text: `店员${val}`, status: val === 7 ? 0 : 1 }))
  appStore.commit('saler/getSalerList', { optionList: staff })
  const { saler, salerInfo } = defaultSaler('return', {})
  expect(saler).toEqual({ id: 6, name: '乙' })
  expect(JSON.parse(salerInfo!)).toMatchObject([
    { salerId: 6, rate: 50 },
    { salerId: 5, rate: 50 }
  ])

  // They leave: the next return begins with whoever writes it.
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 5, cid: 9, realName: '甲' } })
  appStore.commit('saler/getSalerList', { optionList: staff.map((one) => ({ ...one, status: one.val === 6 ? 0 : 1 })) })
  expect(defaultSaler('return', {})).toEqual({ saler: { id: 5, name: '甲' } })
})
