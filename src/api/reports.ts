import { httpRequest } from '@/core/base/backend/request'
import type { Amount } from '@/core/base/money'
import type { Id, PageQuery, ReplyWith, RowsPage, ServerReply } from './replies'
import { as, post } from './rows'

/** What reports count. Neither null nor an empty text filters. */
export interface ReportQuery {
  beginTime?: string | Date | number
  endTime?: string | Date | number
  /** 2 valid, 9 undone. */
  orderStatus?: number
  /** 1 management side, 2 this app. */
  sourceTerminal?: number | ''
  storeId?: Id
  salerId?: Id | null
  /** 0: customers who are no members. */
  clientId?: Id | null
  storehouseId?: Id
  accountId?: Id | null
  payType?: string
  /** 1 sales, 2 returns. */
  orderType?: number | ''
  blandId?: Id | null
  categoryId?: Id | null
  searchKey?: string
  goodsSn?: string
  isStoreNumber?: number
  resourceEnName?: string
}

export interface SoldGoodsRow {
  goodsId: Id
  goodsSn: string
  goodsName: string
  imgUrl?: string
  quantity: number
  trueAmount: Amount
  currentNumber?: number | null
}

export interface SoldSkuRow extends SoldGoodsRow {
  businessTime: number
  colorName?: string
  sizeName?: string
  clientId?: Id
  clientName?: string
  price?: Amount
  accountNames?: string
  /** JSON text of a list of { payType }. */
  payTypes?: string
  salerName?: string
  storehouseName?: string
  itemType?: number
  orderAlreadyPaid?: Amount
  orderSaleAmount?: Amount
}

export interface SaleFigures {
  saleOrdersCount: number
  goodsQuantity: number
  saleAmount: Amount
  wipeZeroTotalAmount: Amount
  reFundAmount: Amount
  grossProfit: Amount
  grossProfitRate: Amount
}

export interface SaleDayRow extends SaleFigures {
  businessDate: number | string
}

/** A document in the overview of a day. */
export interface DayOrderRow {
  businessDate: number | string
  ordersSn: string
  itemType: number
  clientId?: Id
  clientName?: string
  cellphone?: string
  goodsQuantity: number
  saleAmount: Amount
  promotionAmount?: Amount
  accountNames?: string
  orderAlreadyPaid?: Amount
  orderSaleAmount?: Amount
  salerName?: string
  grossProfit?: Amount
  grossProfitRate?: Amount
  storehouseName?: string
}

export interface PerformanceRow {
  salerName: string
  userName?: string
  quantity: number
  trueAmount: Amount
  salePercent?: Amount
  grossProfit?: Amount
  grossProfitRate?: Amount
}

export interface PerformanceQuery extends ReportQuery {
  /** Of the salespeople, not of the sale. 0: those who belong to no shop. */
  salerComStoreId?: Id | null
  salerComStoreIdList?: Id[]
}

/** Where a spreadsheet takes several files, its address answers with a page of links to them. */
export const getExportPage = (url: string) => httpRequest<string>({ url, responseType: 'text' })

const SALE = '/admin/inner/report/retail/sale/'

/** The home page's figures. */
export const getSaleDetailListSumSimple = post<
  ReplyWith<{ todaySaleNumber: number; todaySumTrueAmount: Amount; thisMonthSumTrueAmount: Amount }>,
  ReportQuery & { beginTimeMonth: Date; endTimeMonth: Date }
>(`${SALE}saleDetailListSumSimple.ac`, as.body)

export const getSoldGoodsList = post<RowsPage<SoldSkuRow>, PageQuery, ReportQuery>(
  `${SALE}soldGoodsListJSON.ac`,
  as.queryBody
)
export const getSoldGoodsGroupByGoodsList = post<RowsPage<SoldGoodsRow>, PageQuery, ReportQuery>(
  `${SALE}soldGoodsGroupByGoodsListJSON.ac`,
  as.queryBody
)
export const getSoldGoodsSum = post<ServerReply<{ quantity: number; trueAmount: Amount }>, ReportQuery>(
  `${SALE}soldGoodsSum.ac`,
  as.body
)

export const getSaleGroupByBusinessDateList = post<RowsPage<SaleDayRow>, PageQuery, ReportQuery>(
  `${SALE}saleGroupByBusinessDateList.ac`,
  as.queryBody
)
export const getSaleSum = post<ServerReply<SaleFigures>, ReportQuery>(`${SALE}saleSum.ac`, as.body)
export const getSaleOrdersByBusinessDateList = post<RowsPage<DayOrderRow>, PageQuery, ReportQuery>(
  `${SALE}saleOrdersByBusinessDateList.ac`,
  as.queryBody
)
export const getSaleOrdersSum = post<ServerReply<{ saleOrdersCount: number; grossProfit: Amount }>, ReportQuery>(
  `${SALE}saleOrdersSum.ac`,
  as.body
)

export const getPerformanceGroupByEmployeeList = post<
  ServerReply<{
    performanceList: RowsPage<PerformanceRow>
    performanceSum?: { quantity: number; totalAmount: Amount }
  }>,
  PageQuery,
  PerformanceQuery
>(`${SALE}performanceGroupByEmployeeList.ac`, as.queryBody)
