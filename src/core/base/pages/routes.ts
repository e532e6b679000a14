interface Entry {
  title: string
  /** Of the menu entry; who has none isn't in the menu. */
  icon?: string
  /** The address, where it isn't the name with a small first letter. */
  path?: string
  /** The right that it takes to open it. */
  right?: string
  /** What the page is called in the tabs of its frame, where that isn't the title. */
  tab?: string
  /** The page's place among the tabs, from 1 on, where that isn't the one in this table. */
  place?: number
  /** The pages of a frame. Who may not see the first gets the next one that is open to them. */
  pages?: Record<string, Entry>
}

/** Every page of the app. Addresses, menu, tabs, rights and the names that the code knows follow from this table. */
const table = {
  Home: { title: '首页', icon: 'home' },
  CashRegister: { title: '收银', icon: 'sale', path: 'cash-register', right: 'approvalConfirmWholesaleOrders' },
  Goods: {
    title: '商品',
    icon: 'goods',
    pages: {
      goodsList: { title: '商品列表', right: 'goodsManView' },
      storeList: { title: '盘点单', right: 'storeOrderView', tab: '库存盘点', place: 4 },
      purchaseList: { title: '采购单', right: 'purchaseOrderView', tab: '采购入库', place: 2 },
      purchaseReturnList: { title: '退货单', right: 'purchaseRejectOrderView', tab: '采购退货', place: 3 },
      storeTransferList: { title: '调拨单', right: 'storeTransferOrderView', tab: '库存调拨' },
      priceSearch: { title: '价格查询', right: 'multiPriceReport' }
    }
  },
  member: {
    title: '会员',
    icon: 'member',
    pages: {
      memberList: { title: '会员列表', right: 'clientView' },
      memberLevel: { title: '会员等级', right: 'marketingManagementEdit' },
      integralRule: { title: '积分规则', right: 'marketingManagementEdit' }
    }
  },
  Orders: {
    title: '单据',
    icon: 'order',
    pages: {
      AllOrders: { title: '全部单据', right: 'saleReportView' },
      NetSalesOrders: { title: '销售单', right: 'saleReportView' },
      RefundOrders: { title: '退款单', right: 'saleReportView', tab: '退换货单' }
    }
  },
  Report: {
    title: '报表',
    icon: 'report',
    pages: {
      salesOverview: { title: '销售概览', right: 'saleReportView' },
      soldGoodsReport: { title: '已售商品', right: 'saleReportView' },
      staffPerformance: { title: '员工业绩', right: 'achievementView' }
    }
  },
  setting: {
    title: '设置',
    icon: 'setting',
    pages: {
      cashierSetting: { title: '收银设置' },
      companyConfig: { title: '系统配置', right: 'systemConfigEdit' },
      printSetting: { title: '打印设置', right: 'printTemplateEdit' },
      deviceConnect: { title: '设备连接' },
      storehouseManagement: { title: '仓库管理', right: 'storehouseManView' },
      supplierListManagement: { title: '供应商管理', right: 'supplierView' }
    }
  },
  AccountInfo: { title: '账号信息' }
} satisfies Record<string, Entry>

type Table = typeof table
export type FrameName = { [Name in keyof Table]: Table[Name] extends { pages: object } ? Name : never }[keyof Table]
type NameInFrame = { [Name in FrameName]: keyof Table[Name]['pages'] }[FrameName]
/** What has a screen of its own. */
export type PageName = 'Login' | Exclude<keyof Table, FrameName> | NameInFrame
export type RouteName = 'Main' | FrameName | PageName

export interface AppRoute {
  path: string
  name: RouteName
  redirect?: string
  meta: { title: string; icon?: string; authority?: string[] }
  children?: AppRoute[]
}

const routesOf = (entries: Record<string, Entry>, under = ''): AppRoute[] =>
  Object.entries(entries).map(
    ([name, { title, icon, right, pages, path = name[0]!.toLowerCase() + name.slice(1) }]) => {
      const route: AppRoute = {
        name: name as RouteName,
        path: under + path,
        meta: { title, ...(icon && { icon }), ...(right && { authority: [right] }) }
      }
      if (!pages) return route
      const children = routesOf(pages)
      return { ...route, redirect: `${route.path}/${children[0]!.path}`, children }
    }
  )

/** The table as the tree that router, guard and menu read. */
export const mainRoute: AppRoute = {
  name: 'Main',
  path: '/',
  redirect: '/home',
  meta: { title: '' },
  children: routesOf(table, '/')
}

/** Every name of the tree, depth first. */
export const routeNames = (route: AppRoute = mainRoute): RouteName[] => [
  route.name,
  ...(route.children ?? []).flatMap((child) => routeNames(child))
]

/** The tabs over the pages of a frame. */
export function tabsOf(frame: FrameName) {
  const pages: [string, Entry][] = Object.entries(table[frame].pages)
  return pages
    .map(([name, { title, tab = title, place }], index) => ({
      name: tab,
      routerName: name as PageName,
      value: place ?? index + 1
    }))
    .sort((one, other) => one.value - other.value)
}
