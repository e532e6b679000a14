import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { SettlementAccount, Shop, StorehouseOption } from '@/api/company'
import { refused } from '@/core/base/backend/reply'
import * as messages from '@/core/base/messages'
import { appStore } from '@/core/store'
import {
  filterStorehousesByComStore,
  getStorehouseKey,
  getStorehouseLabel,
  groupStorehousesByShop,
  resolveSavedStorehouse
} from './storehouseSelection'
import { useComStoreOptions } from './useComStoreOptions'
import { useBusinessUserOptions, useStoreSalerList } from './usePeopleOptions'
import { sortAccountList } from './useSortedAccountList'
import { ownStorehouse, useStorehouseOptions } from './useStorehouseOptions'
import { useSupplierOptions } from './useSupplierOptions'

vi.mock('@/api/suppliers', () => ({
  getRetailSupplierListSelect: async () => ({ statusCode: 1, optionList: [{ val: 8, text: '南风制衣' }] })
}))

const storehouse = (val: number, storeId: number | string, more: Partial<StorehouseOption> = {}): StorehouseOption => ({
  val,
  text: `仓库${val}`,
  storeId,
  ...more
})

describe('warehouses', () => {
  test('come ten by ten; a search starts again at the first ten', () => {
    appStore.commit(
      'storehouse/SET_STOREHOUSE_LIST_FOR_FILTER',
      Array.from({ length: 25 }, (_, place) => storehouse(place + 1, 0))
    )
    const { storehouseList, storehousePage, storehouseSearchKey, nomoreStorehouse } = useStorehouseOptions()
    const lengths = [1, 2, 3].map((page) => {
      storehousePage.value = page
      return [storehouseList.value.length, nomoreStorehouse.value]
    })
    expect(lengths).toEqual([
      [10, false],
      [20, false],
      [25, true]
    ])
    storehouseSearchKey.value = '仓库1'
    expect([storehousePage.value, storehouseList.value.length, nomoreStorehouse.value]).toEqual([1, 10, false])
  })

  test('over several shops are named with their shop, and the store keeps its own names', () => {
    const held = [storehouse(3, 5, { storeName: '春熙店' }), storehouse(4, 5, { onlyKey: '5-4' }), storehouse(6, 0)]
    appStore.commit('storehouse/SET_ALL_STOREHOUSE_LIST_MULTI', held)
    const { storehouseList } = useStorehouseOptions({ showAllMulti: true, showOnlyKey: true })
    expect(storehouseList.value).toMatchObject([
      { text: '春熙店-仓库3', onlyKey: '5-3' },
      { text: '仓库4', onlyKey: '5-4' },
      { text: '仓库6', onlyKey: '0-6' }
    ])
    expect(appStore.state.storehouse.allStorehouseListMulti[0]!.text).toBe('仓库3')
  })

  test('of closed shops are left out, unless no shop is open', () => {
    const all = [storehouse(1, '0'), storehouse(2, 5), storehouse(3, 6)]
    const shops: Shop[] = [
      { id: '5', storeName: '', status: 1 },
      { id: 6, storeName: '', status: 0 }
    ]
    expect(filterStorehousesByComStore(all, shops).map(({ val }) => val)).toEqual([1, 2])
    expect(filterStorehousesByComStore(all, shops.slice(1))).toEqual(all)
  })

  test("by shop, the user's own first, the same warehouse once in each", () => {
    const groups = groupStorehousesByShop([storehouse(1, 0), storehouse(7, 1), storehouse(7, '2'), storehouse(8, 1)], 2)
    expect(groups.map(({ id, storehouseList }) => [id, ...storehouseList.map(({ val }) => val)])).toEqual([
      ['2', 7],
      [0, 1],
      [1, 7, 8]
    ])
  })

  test.each([
    ['the same in its shop', { val: 7, storeId: '2' }, 'exact', 2],
    ['gone from its shop', { val: '7', storeId: 9 }, 'depotOnly', 1],
    ['saved without a shop', { depotId: 7 }, 'exact', 1],
    ['unknown', { val: 8 }, 'none', undefined],
    ['never chosen', null, 'none', undefined]
  ])('a saved one: %s', (_, saved, kind, storeId) => {
    const found = resolveSavedStorehouse([storehouse(7, 1), storehouse(7, 2)], saved)
    expect([found.kind, found.storehouse?.storeId]).toEqual([kind, storeId])
  })

  test.each([
    [storehouse(1, 2, { storeName: '春熙店' }), '春熙店 - 仓库1', '2-1'],
    [storehouse(1, ''), '仓库1', '-1'],
    [{ text: '仓库' }, '请选择仓库', ''],
    [null, '请选择仓库', '']
  ])('%j', (entry, label, key) => {
    expect([getStorehouseLabel(entry), getStorehouseKey(entry)]).toEqual([label, key])
  })
})

test('shops are found whatever the case; closed ones can be left out', () => {
  appStore.commit('comStore/SET_ALL_COMSTORE_LIST', [
    { id: 1, storeName: 'ABC店', status: 1 },
    { id: 2, storeName: '旧abc店', status: 0 }
  ])
  const { storeSearchKey, comStoreList } = useComStoreOptions({ filterDisabled: true })
  storeSearchKey.value = 'aBc'
  expect(comStoreList.value.map(({ id }) => id)).toEqual([1])
})

test('salespeople are found as typed', () => {
  appStore.commit('saler/getSalerList', {
    optionList: [
      { val: 1, text: '周婷', status: 1 },
      { val: 2, text: '周杰', status: 0 }
    ]
  })
  const { salerList, getSalerList } = useStoreSalerList({ filterDisabled: true })
  getSalerList('周')
  expect(salerList.value).toMatchObject([{ id: 1, name: '周婷' }])
})

test('a list that was refused at the login is asked for by whoever opens it, and what is missing is told once', async () => {
  const refusal = refused({ statusCode: 0, content: '系统繁忙' })
  const dispatch = vi.spyOn(appStore, 'dispatch').mockRejectedValue(refusal)
  const tell = vi.spyOn(messages, 'showFail').mockImplementation(() => {})
  appStore.commit('saler/getSalerList', {})
  appStore.commit('comStore/SET_ALL_COMSTORE_LIST', [])
  for (const { select } of [useStoreSalerList(), useComStoreOptions()]) {
    select.value.onVisibleChange(true)
    select.value.onVisibleChange(false)
  }
  await vi.waitFor(() => expect(tell.mock.calls).toEqual([['门店获取失败：系统繁忙'], ['销售员获取失败：系统繁忙']]))
  appStore.commit('comStore/SET_ALL_COMSTORE_LIST', [{ id: 1, storeName: '春熙店' }])
  dispatch.mockClear()
  useComStoreOptions().select.value.onVisibleChange(true)
  expect(dispatch).not.toHaveBeenCalled()
})

test('goods lists ask once more for the warehouse that the login was refused', async () => {
  appStore.commit('user/SET_DEFAULT_STOREHOUSE', undefined)
  const dispatch = vi
    .spyOn(appStore, 'dispatch')
    .mockImplementation(async () => appStore.commit('user/SET_DEFAULT_STOREHOUSE', storehouse(7, 1, { id: 7 })))
  expect(await Promise.all([ownStorehouse(), ownStorehouse()])).toEqual([7, 7])
  expect(dispatch).toHaveBeenCalledTimes(1)
})

test("staff can be pulled to refresh; when they don't come, those that were found stay on show", async () => {
  const staff = [
    { val: 1, text: '周婷' },
    { val: 2, text: '王磊', status: 0 }
  ]
  appStore.commit('businessUser/getBusinessUser', { optionList: staff })
  const { select, userSearchKey, getUserFail } = useBusinessUserOptions()
  userSearchKey.value = '王'
  vi.spyOn(appStore, 'dispatch').mockRejectedValue(new Error('no network'))
  const refreshed = select.value.onRefresh()
  expect(select.value.refreshing).toBe(true)
  await refreshed
  expect([getUserFail.value, select.value.refreshing]).toEqual([true, false])
  expect(select.value.list).toMatchObject([{ id: 2, name: '王磊', disabled: true }])
})

test('suppliers that are pulled to refresh say when they are there', async () => {
  const { select } = useSupplierOptions()
  const refreshed = select.value.onRefresh()
  expect(select.value.refreshing).toBe(true)
  await refreshed
  expect(select.value).toMatchObject({ refreshing: false, list: [{ text: '南风制衣' }] })
})

describe('settlement accounts', () => {
  const account = (id: number, settlementMethod: SettlementAccount['settlementMethod'], storeId?: number | null) =>
    ({ id, name: '', settlementMethod, storeId }) as SettlementAccount
  beforeEach(() =>
    appStore.commit('user/SET_ACCOUNT_LIST', [
      account(1, 'cash', 5),
      account(2, 'keepAccount', 0),
      account(3, 'balance'),
      account(4, 'onlinePay', 6),
      account(5, 'cash', null)
    ])
  )
  test.each([
    ['no shop, no member', {}, [2, 5, 1, 4]],
    ['a shop', { storeId: 5 }, [1, 2, 5]],
    ['a member', { storeId: 5, clientId: 9 }, [3, 1, 2, 5]],
    ['without balance and cash', { clientId: 9, filterOptions: ['balance', 'cash'] as const }, [2, 4]],
    ['all, one shop first', { comStore: 6 }, [3, 4, 2, 5, 1]],
    ['all, no shop first', { comStore: 0 }, [3, 2, 5, 1, 4]]
  ])('%s', (_, order, ids) => {
    expect(sortAccountList(order as object).map(({ id }) => id)).toEqual(ids)
  })
})
