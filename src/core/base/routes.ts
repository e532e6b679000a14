/** The pages of the app: their addresses, titles and the rights they need. Menu, guard and refresh list read it. */
export interface AppRoute {
  path: string
  name: RouteName
  redirect?: string
  meta: { title: string; icon?: string; authority?: string[] }
  children?: AppRoute[]
}

const page = (name: RouteName, path: string, title: string, authority?: string): AppRoute => ({
  name,
  path,
  meta: { title, ...(authority && { authority: [authority] }) }
})
const frame = (name: RouteName, path: string, title: string, icon: string, children: AppRoute[]): AppRoute => ({
  name,
  path,
  redirect: `${path}/${children[0]!.path}`,
  meta: { title, icon },
  children
})

export const mainRoute: AppRoute = {
  name: 'Main',
  path: '/',
  redirect: '/home',
  meta: { title: '' },
  children: [
    { name: 'Home', path: '/home', meta: { title: '首页', icon: 'home' } },
    {
      name: 'CashRegister',
      path: '/cash-register',
      meta: { title: '收银', icon: 'sale', authority: ['approvalConfirmWholesaleOrders'] }
    },
    frame('Goods', '/goods', '商品', 'goods', [
      page('goodsList', 'goodsList', '商品列表', 'goodsManView'),
      page('storeList', 'storeList', '盘点单', 'storeOrderView'),
      page('purchaseList', 'purchaseList', '采购单', 'purchaseOrderView'),
      page('purchaseReturnList', 'purchaseReturnList', '退货单', 'purchaseRejectOrderView'),
      page('storeTransferList', 'storeTransferList', '调拨单', 'storeTransferOrderView'),
      page('priceSearch', 'priceSearch', '价格查询', 'multiPriceReport')
    ]),
    frame('member', '/member', '会员', 'member', [
      page('memberList', 'memberList', '会员列表', 'clientView'),
      page('memberLevel', 'memberLevel', '会员等级', 'marketingManagementEdit'),
      page('integralRule', 'integralRule', '积分规则', 'marketingManagementEdit')
    ]),
    frame('Orders', '/orders', '单据', 'order', [
      page('AllOrders', 'allOrders', '全部单据', 'saleReportView'),
      page('NetSalesOrders', 'netSalesOrders', '销售单', 'saleReportView'),
      page('RefundOrders', 'refundOrders', '退款单', 'saleReportView')
    ]),
    frame('Report', '/report', '报表', 'report', [
      page('salesOverview', 'salesOverview', '销售概览', 'saleReportView'),
      page('soldGoodsReport', 'soldGoodsReport', '已售商品', 'saleReportView'),
      page('staffPerformance', 'staffPerformance', '员工业绩', 'achievementView')
    ]),
    frame('setting', '/setting', '设置', 'setting', [
      page('cashierSetting', 'cashierSetting', '收银设置'),
      page('companyConfig', 'companyConfig', '系统配置', 'systemConfigEdit'),
      page('printSetting', 'printSetting', '打印设置', 'printTemplateEdit'),
      page('deviceConnect', 'deviceConnect', '设备连接'),
      page('storehouseManagement', 'storehouseManagement', '仓库管理', 'storehouseManView'),
      page('supplierListManagement', 'supplierListManagement', '供应商管理', 'supplierView')
    ]),
    { name: 'AccountInfo', path: '/accountInfo', meta: { title: '账号信息' } }
  ]
}

export type RouteName =
  | 'Main'
  | 'Login'
  | 'Home'
  | 'CashRegister'
  | 'AccountInfo'
  | 'Goods'
  | 'goodsList'
  | 'storeList'
  | 'purchaseList'
  | 'purchaseReturnList'
  | 'storeTransferList'
  | 'priceSearch'
  | 'member'
  | 'memberList'
  | 'memberLevel'
  | 'integralRule'
  | 'Orders'
  | 'AllOrders'
  | 'NetSalesOrders'
  | 'RefundOrders'
  | 'Report'
  | 'salesOverview'
  | 'soldGoodsReport'
  | 'staffPerformance'
  | 'setting'
  | 'cashierSetting'
  | 'companyConfig'
  | 'printSetting'
  | 'deviceConnect'
  | 'storehouseManagement'
  | 'supplierListManagement'

/** Every name of the tree, depth first. */
export const routeNames = (route: AppRoute = mainRoute): RouteName[] => [
  route.name,
  ...(route.children ?? []).flatMap((child) => routeNames(child))
]
