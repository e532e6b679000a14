import type { MultiPriceRow } from '@/api/goods'
import type { toCustomPriceColumns } from '@/core/trade/priceTypes'
import type { TableColumn } from '@/widgets/table/columns'

type Column = TableColumn<MultiPriceRow>

/** Field, title, width for goods and for SKUs. */
const COLUMNS = [
  ['name', '商品', 5, 5],
  ['color', '颜色/尺码', 0, 2],
  ['retailPriceArea', '', 3, 2],
  ['retailPriceFactory', '厂家建议零售价', 3, 3],
  ['storePrice', '门店销售价', 3, 3],
  ['clientItemPrice', '客户分类价', 3, 3],
  ['tradePrice', '批发价', 2, 2],
  ['factoryPrice', '采购价', 2, 2],
  ['number', '当前库存', 3, 2]
] as const
const UNSORTED = ['name', 'color', 'storePrice']
const isText = (prop: string) => prop === 'name' || prop === 'color'
/** The columns that share the room of one that isn't there. */
const WIDER_FOR_SKUS = ['color', 'retailPriceArea', 'factoryPrice']

interface Shown {
  isSku: boolean
  retailPriceText: string
  customPriceColumns: ReturnType<typeof toCustomPriceColumns>
  /** The company has prices for categories of customers. */
  hasClientItemPrice: boolean
  storePriceView: boolean
  clientItemPriceView: boolean
}

/** The prices side by side, as far as this user may see them. Customers' prices go only where shop prices show. */
export function priceColumns(shown: Shown): Column[] {
  const { isSku, storePriceView, clientItemPriceView } = shown
  const left = storePriceView ? (clientItemPriceView ? '' : 'clientItemPrice') : 'storePrice'
  const columns = COLUMNS.flatMap(([prop, label, forGoods, forSkus]): Column[] => {
    const span = isSku ? forSkus : forGoods
    if (!span || prop === left || (prop === 'clientItemPrice' && !shown.hasClientItemPrice)) return []
    const sortable = !UNSORTED.includes(prop) && !(isSku && prop === 'number')
    const column: Column = {
      ...(prop === 'color' ? { prop, slot: true } : { prop }),
      label: label || shown.retailPriceText,
      span,
      sortable,
      ...(isText(prop) ? { align: 'center' } : { figure: true })
    }
    return prop === 'retailPriceArea'
      ? [column, ...shown.customPriceColumns.map((own) => ({ ...own, figure: true, slot: true as const }))]
      : [column]
  })
  if (!left) return columns
  return columns.map((column) => {
    if (!isSku) return { ...column, span: column.prop === 'name' ? 6 : 3 }
    return WIDER_FOR_SKUS.includes(column.prop!) ? { ...column, span: 3 } : column
  })
}
