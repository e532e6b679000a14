import { beforeEach, expect, test, vi } from 'vitest'
import type { RouteName } from '@/core/base/pages/routes'

const { showText, user } = vi.hoisted(() => ({
  showText: vi.fn(),
  user: { userLoginInfo: null as { accessResource: string[] } | null }
}))
vi.mock('@/core/base/messages', () => ({ showText, showFail: vi.fn() }))
vi.mock('@/core/store', () => ({ appStore: { state: { user } } }))
vi.mock('@/core/store/persistence', () => ({ waitStoreDiskHydration: async () => {} }))

beforeEach(() => {
  vi.resetModules()
  showText.mockClear()
})

/** The app as it starts at an address, for somebody with these rights or, without any, for nobody. */
async function startAt(address: string, accessResource?: string[]) {
  user.userLoginInfo = accessResource ? { accessResource } : null
  const { router } = await import('./router')
  // Which page opens is all that counts, not what is on it.
  for (const route of router.getRoutes()) if (route.components) route.components = { default: {} }
  const { authorityGuard } = await import('./guard')
  router.beforeEach(authorityGuard(Promise.resolve()))
  await router.push(address)
  return router
}

test.each<[rights: string[], target: RouteName, opens: RouteName | 'refused']>([
  [['approvalConfirmWholesaleOrders'], 'CashRegister', 'CashRegister'],
  [[], 'CashRegister', 'refused'],
  // A frame opens the first of its pages that is permitted.
  [['goodsManView', 'storeOrderView'], 'Goods', 'goodsList'],
  [['purchaseOrderView', 'multiPriceReport'], 'Goods', 'purchaseList'],
  [['achievementView'], 'Report', 'staffPerformance'],
  [[], 'setting', 'cashierSetting'],
  [['goodsManView'], 'Orders', 'refused'],
  // A page that was asked for by name has no stand-in.
  [['purchaseOrderView'], 'goodsList', 'refused'],
  [['saleReportView'], 'staffPerformance', 'refused']
])('with %j, %s opens %s', async (rights, target, opens) => {
  const router = await startAt('/', rights)
  await router.push({ name: target })
  expect(router.currentRoute.value.name).toBe(opens === 'refused' ? 'Home' : opens)
  expect(showText.mock.calls).toEqual(opens === 'refused' ? [['权限不足，请联系贵公司负责人授权']] : [])
})

test.each([
  ['without a login', undefined, 'Login'],
  ['where the right has been taken away', [], 'Home']
])('a start at a page %s', async (_when, rights, opens) => {
  const router = await startAt('/member/memberList', rights)
  expect(router.currentRoute.value.name).toBe(opens)
})

test('pages are matched by themselves, those of the reports inside their frame', async () => {
  const router = await startAt('/', [])
  const matched = (path: string) => router.resolve(path).matched.map(({ name }) => name)
  expect(matched('/goods/priceSearch')).toEqual(['priceSearch'])
  expect(matched('/report/soldGoodsReport')).toEqual(['Report', 'soldGoodsReport'])
})
