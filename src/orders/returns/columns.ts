import { centred, type TableColumn } from '@/widgets/table/columns'
import type { NamedLine } from './namedLine'
import type { FreeReturnLine } from './useFreePrices'
import type { SaleLine } from './useSaleReturnGoods'

/** What comes back from a sale. */
export const returnedColumns = centred<SaleLine>([
  { type: 'index', label: '序号', span: 2 },
  { prop: 'goodsSn', label: '货号', span: 4 },
  { prop: 'goodName', label: '商品名称', span: 4, ellipsis: true },
  { prop: 'colorName', label: '颜色', span: 2 },
  { prop: 'sizeName', label: '尺码', span: 2 },
  { prop: 'truePrice', label: '实收单价', span: 3, figure: true },
  { prop: 'quantity', label: '数量', span: 4 },
  { prop: 'trueAmount', label: '退货小计', span: 3, figure: true }
])

/** Lines whose prices the cashier may change: what tells them apart comes first, what is done with them last. */
const pricedColumns = <Line extends NamedLine>(first: TableColumn<Line>, ...more: TableColumn<Line>[]) =>
  centred<Line>([
    first,
    { prop: 'goodsSn', label: '货号', span: 2 },
    { prop: 'goodsName', label: '商品名称', span: 3, ellipsis: true },
    { prop: 'colorName', label: '颜色', span: 2 },
    { prop: 'sizeName', label: '尺码', span: 2 },
    { prop: 'price', label: '单价', span: 4 },
    { prop: 'discount', label: '折扣(%)', span: 2 },
    ...more,
    { prop: 'actions', label: '操作', span: 2, slot: true }
  ])

/** What is taken instead. */
export const exchangeColumns = pricedColumns<NamedLine>(
  { type: 'index', label: '序号', span: 1 },
  { prop: 'truePrice', label: '折后价', span: 3 },
  { prop: 'quantity', label: '数量', span: 4 },
  { prop: 'trueAmount', label: '小计', span: 3, figure: true }
)

/** Of a return without its sale. */
export const freeReturnColumns = pricedColumns<FreeReturnLine>(
  { prop: 'type', label: '类型', span: 2 },
  { prop: 'truePrice', label: '折后价', span: 3 },
  { prop: 'quantity', label: '数量', span: 4 }
)
