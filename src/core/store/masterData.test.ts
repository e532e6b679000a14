import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { emit } from '@/core/base/events'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore, resetStore } from './index'
import { includeAuthority, toAuthorityRouter } from './rights'
import { mainRoute } from '@/core/base/pages/routes'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))
vi.mock('@/core/base/log', () => ({ setLog: vi.fn(), logAbout: vi.fn() }))

const backend = vi.mocked(httpRequest)
const NO_REPLY = new Error('no network')
const REFUSED = Object.assign(new Error('403'), { response: { status: 403 } })

beforeEach(() => {
  resetStore()
  backend.mockReset()
})

test('colours: those in use apart from those stopped, all of them by id, and one group for all', async () => {
  const rows = [
    { id: 1, name: '红', status: 1 },
    { id: '2', name: '白', status: '' },
    { id: 3, name: '黑', status: 2 }
  ]
  backend.mockResolvedValueOnce({ rows }).mockResolvedValueOnce([{ id: 5, name: '深色' }])
  await appStore.dispatch('color/setColors')
  await appStore.dispatch('color/setColorGroup')
  expect(appStore.state.color).toEqual({
    allColorList: rows,
    colors: [rows[0]],
    stopUseColor: [rows[1]],
    allColorMap: { 1: '红', 2: '白', 3: '黑' },
    colorGroup: [
      { id: '0', name: '全部' },
      { id: 5, name: '深色' }
    ]
  })
  // Colours are always asked for, groups may come from a kept reply.
  expect(backend.mock.calls.map(([{ cache }]) => cache)).toEqual([false, true])
})

test('categories become a tree by their parents', async () => {
  const rows = [
    { id: 2, name: 'T恤', parent: '1', pid: 1 },
    { id: 1, name: '上衣', parent: '', pid: 0 },
    { id: 3, name: 'lost', parent: 99, pid: 99 }
  ]
  backend.mockResolvedValueOnce({ rows })
  await appStore.dispatch('category/setCategoryList')
  expect(appStore.state.category.formatCategoryData).toMatchObject([
    { label: '上衣', value: 1, children: [{ label: 'T恤', value: 2, children: null }] }
  ])
  expect(appStore.state.category.formatCategoryData).toHaveLength(1)
})

test('the first warehouse in use that documents may take is the default; a failed load changes nothing', async () => {
  const load = () => appStore.dispatch('storehouse/getAllStorehouseList')
  const defaultName = () => appStore.state.user.defaultConfig.storeHouse.text
  const closed = { val: 1, text: '旧仓', storeId: 0, status: 0 }
  const open = { val: 2, text: '新仓', storeId: 0, status: 1 }
  backend.mockResolvedValue([null, closed, open])
  await load()
  expect([appStore.state.storehouse.storehouseListForFilterMulti.length, defaultName()]).toEqual([2, '新仓'])

  backend.mockRejectedValueOnce(REFUSED)
  await expect(load()).rejects.toBe(REFUSED)
  expect([appStore.state.storehouse.allStorehouseList.length, defaultName()]).toEqual([2, '新仓'])

  backend.mockResolvedValue([closed])
  await load()
  expect(defaultName()).toBeUndefined()
})

test('somebody without a name stands among the salespeople without one', async () => {
  backend.mockResolvedValueOnce({
    optionList: [
      { val: 1, text: null },
      { val: 2, name: '周婷' }
    ]
  })
  await appStore.dispatch('saler/setSaleSalerList')
  expect(appStore.state.saler.saleSalerList.map(({ text }) => text)).toEqual(['', '周婷'])
})

test('a load without a list fails and leaves the one held; price types are emptied', async () => {
  const unit = { id: 1, name: '件' }
  appStore.commit('unit/getUnitList', [unit])
  appStore.commit('priceType/setAllPriceTypeList', [unit])
  backend.mockResolvedValueOnce({ statusCode: 2, content: '权限不足' }).mockResolvedValueOnce('')
  backend.mockRejectedValue(NO_REPLY)
  for (const reason of ['权限不足', 'no valid reply', 'no network'])
    await expect(appStore.dispatch('unit/setUnitList')).rejects.toThrow(reason)
  await appStore.dispatch('priceType/setPriceTypeList')
  expect([appStore.state.unit.UnitSelectData, appStore.state.priceType.allPriceTypeList]).toEqual([[unit], []])
})

test('switches for chosen companies stay as they are when their file has no list', async () => {
  const file = { list: '7,12', isHideSaleNegativeStore: true }
  const after = async (companyId: number) => {
    await appStore.dispatch('customConfig/setCustomConfig', companyId)
    return appStore.state.customConfig.isHideSaleNegativeStore
  }
  backend.mockResolvedValue(file)
  expect(await after(12)).toBe(true)
  for (const unreadable of [{}, '<html>', null]) {
    backend.mockResolvedValueOnce(unreadable)
    expect(await after(12)).toBe(true)
  }
  expect(await after(2)).toBe(false)
})

test('the switches of a company that has signed out reach nobody', async () => {
  let come = (_file: object) => {}
  backend.mockReturnValueOnce(new Promise((resolve) => (come = resolve)))
  const late = appStore.dispatch('customConfig/setCustomConfig', 12)
  emit('signedOut')
  come({ list: '12', isHideSaleNegativeStore: true })
  await late
  expect(appStore.state.customConfig.isHideSaleNegativeStore).toBe(false)
})

test('a server line moves any field but what records are made of; an unknown choice falls back to the first', async () => {
  const line = (lineEnName: string, ...pairs: [string, unknown][]) => ({
    lineEnName,
    lineName: lineEnName,
    configList: pairs.map(([configKey, configValue]) => ({ configKey, configValue }))
  })
  const items = [
    null,
    line('a', ['webServer', 'A']),
    line('common', ['webServer', 'old'], ['__proto__', { bad: 1 }], ['webServer', 'C'])
  ]
  const chosen = async (isShow: number, stored?: string) => {
    if (stored) localStorage.setItem('lineEnName', stored)
    backend.mockResolvedValue({ items, isShow })
    await appStore.dispatch('serverDomain/GetDomainList')
    return [ServerConfig.webServer, localStorage.getItem('lineEnName')]
  }
  ServerConfig.webServer = 'built in'
  expect(await chosen(0)).toEqual(['built in', null])
  expect(await chosen(1)).toEqual(['C', 'common'])
  expect(await chosen(1, 'gone')).toEqual(['A', 'a'])
  expect('bad' in ServerConfig).toBe(false)

  // Neither a page in place of the file nor an emptied list leaves the till without its line.
  backend.mockResolvedValueOnce('<html>')
  await appStore.dispatch('serverDomain/GetDomainList')
  expect(appStore.state.serverDomain.domainList).toHaveLength(2)
  backend.mockResolvedValueOnce({ items: null, isShow: 1 })
  await appStore.dispatch('serverDomain/GetDomainList')
  expect([appStore.state.serverDomain.domainList, ServerConfig.webServer]).toEqual([[], 'A'])
})

test('sign-out empties what belongs to the company, not the areas, the menu or the devices', () => {
  appStore.commit('area/SET_AREA_LIST', [{ id: 1, pid: 0, areaName: '北京' }])
  appStore.commit('size/setAllSizeList', [{ id: 1, name: 'M' }])
  appStore.commit('nav/SET_SIDEBAR')
  appStore.commit('bluetooth/UPDATE_SCANNER_CONNECTION', true)
  appStore.commit('dirty/REMOVE_REFRESH_ROUTE', 'Home')
  resetStore()
  const { area, size, nav, bluetooth, dirty } = appStore.state
  expect([area.allAreaList.length, size.allSizeList.length, size.allSizeMap]).toEqual([1, 0, null])
  expect([nav.sidebar, bluetooth.scanner.isConnected, dirty.refreshRouteList[1]]).toEqual([true, true, 'Home'])
})

test('who lacks the right to a page gets the first of its frame that is open to them', () => {
  const rights = (...accessResource: string[]) => appStore.commit('user/SET_USER_LOGIN_INFO', { accessResource })
  const insteadOf = (name: 'goodsList' | 'CashRegister') => toAuthorityRouter(mainRoute.children, name)?.name
  rights('storeOrderView')
  expect([insteadOf('goodsList'), insteadOf('CashRegister')]).toEqual(['storeList', undefined])
  rights('goodsManView', 'storeOrderView')
  expect(insteadOf('goodsList')).toBe('goodsList')

  const both = ['goodsManView', 'x']
  expect([includeAuthority(both), includeAuthority(both, true), includeAuthority('x'), includeAuthority([])]).toEqual([
    false,
    true,
    false,
    true
  ])
})
