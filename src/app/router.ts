import { nextTick, type Component } from 'vue'
import { createRouter, createWebHashHistory, type RouteRecordRaw } from 'vue-router'
import { navigateWith, pageOnShow, pageOpening } from '@/core/base/pages/navigation'
import { mainRoute, type AppRoute, type FrameName, type PageName, type RouteName } from '@/core/base/pages/routes'

type Page = () => Promise<{ default: Component }>

/** What each page shows, loaded when it is first opened. A frame that has none shows its pages. */
export const pages: Record<PageName, Page> & Partial<Record<FrameName, Page>> = {
  Login: () => import('@/login/LoginPage.vue'),
  Home: () => import('@/home/HomePage.vue'),
  CashRegister: () => import('@/register/CashRegister.vue'),
  goodsList: () => import('@/goods/list/GoodsListPage.vue'),
  storeList: () => import('@/stock/StocktakeList.vue'),
  purchaseList: () => import('@/stock/PurchaseList.vue'),
  purchaseReturnList: () => import('@/stock/PurchaseReturnList.vue'),
  storeTransferList: () => import('@/stock/TransferList.vue'),
  priceSearch: () => import('@/goods/prices/PriceSearchPage.vue'),
  memberList: () => import('@/members/list/MemberListPage.vue'),
  memberLevel: () => import('@/members/levels/MemberLevelPage.vue'),
  integralRule: () => import('@/members/points/PointRulesPage.vue'),
  AllOrders: () => import('@/orders/AllOrders.vue'),
  NetSalesOrders: () => import('@/orders/NetSalesOrders.vue'),
  RefundOrders: () => import('@/orders/RefundOrders.vue'),
  Report: () => import('@/reports/ReportFrame.vue'),
  salesOverview: () => import('@/reports/SalesOverviewPage.vue'),
  soldGoodsReport: () => import('@/reports/SoldGoodsReportPage.vue'),
  staffPerformance: () => import('@/reports/StaffPerformancePage.vue'),
  cashierSetting: () => import('@/settings/CashierSettingPage.vue'),
  companyConfig: () => import('@/settings/CompanyConfigPage.vue'),
  printSetting: () => import('@/printing/PrintSettingPage.vue'),
  deviceConnect: () => import('@/settings/DeviceConnectPage.vue'),
  storehouseManagement: () => import('@/settings/StorehouseManagementPage.vue'),
  supplierListManagement: () => import('@/settings/SupplierManagementPage.vue'),
  AccountInfo: () => import('@/settings/AccountInfoPage.vue')
}

/** Frames whose pages the router shows inside the frame. The pages of the others bring their frame along. */
const NESTED_ROUTE_NAMES: RouteName[] = ['Report']

/** The pages before their frame, each with its whole path, which it gets in the table too. */
export const flattenRoutes = (routes: AppRoute[]): AppRoute[] =>
  routes.flatMap((route) => {
    if (NESTED_ROUTE_NAMES.includes(route.name)) return [route]
    const { children = [], ...frame } = route
    for (const child of children) child.path = `${route.path}/${child.path}`
    return [...children, frame]
  })

const record = ({ children, ...route }: AppRoute): RouteRecordRaw =>
  ({ ...route, component: pages[route.name as PageName], children: children?.map(record) }) as RouteRecordRaw

export const router = createRouter({
  history: createWebHashHistory(),
  routes: [
    { path: mainRoute.path, name: mainRoute.name, redirect: mainRoute.redirect! },
    { path: '/login', name: 'Login', component: pages.Login },
    ...flattenRoutes(mainRoute.children!).map(record),
    // Of an older version, or mistyped.
    { path: '/:unknown(.*)*', redirect: mainRoute.redirect! }
  ]
})

navigateWith(router)
router.beforeEach((to, from) => {
  if (to.name !== from.name) pageOpening.value = to.name as RouteName
})
router.afterEach((to, _from, refused) => {
  if (!refused) pageOnShow.value = to.name as RouteName
  // The page stands once Vue has rendered it.
  void nextTick(() => to.name === pageOpening.value && (pageOpening.value = undefined))
})
router.onError(() => void (pageOpening.value = undefined))
