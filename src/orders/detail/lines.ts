import type { LinkedOrder, OrderLine } from '@/api/documents'
import { ORDER_TYPE } from '@/core/base/constants'
import { moneyText, sum } from '@/core/base/money'
import { withCodelessNames } from '@/core/trade/codelessNames'
import { promotionTraits } from '@/core/trade/promotionKinds'
import { centred, type TableColumn } from '@/widgets/table/columns'

/** Goods that the customer takes; anything else comes back. */
export const isSold = ({ type }: OrderLine) => type === 1
/** Given by a promotion. */
export const isGift = ({ promotionEffect, promotionType }: Pick<OrderLine, 'promotionEffect' | 'promotionType'>) =>
  promotionEffect === 'gift' &&
  Boolean(promotionTraits({ promotionType: promotionType ?? undefined })?.isSalesPromotion)

export const shownLine = (line: OrderLine): OrderLine => ({
  ...withCodelessNames(line),
  trueAmount: moneyText(line.trueAmount)
})

type Spans = [index: number, status: number, goodsSn: number, price: number, quantity: number, discount: number]
const columns = ([index, status, goodsSn, price, quantity, discount]: Spans): TableColumn<OrderLine>[] => {
  const all: TableColumn<OrderLine>[] = [
    { type: 'index', label: '序号', span: index },
    { prop: 'status', label: '销/退', span: status, slot: true },
    { prop: 'goodsSn', label: '货号', span: goodsSn },
    { prop: 'goodName', label: '商品名称', span: 4, ellipsis: true },
    { prop: 'colorName', label: '颜色', span: 2 },
    { prop: 'sizeName', label: '尺码', span: 2 },
    { prop: 'price', label: '单价', span: price, figure: true },
    { prop: 'quantity', label: '数量', span: quantity, figure: true },
    { prop: 'discount', label: '折扣(%)', span: discount, figure: true },
    { prop: 'trueAmount', label: '小计', span: 3, figure: true }
  ]
  return centred(all.filter(({ span }) => span))
}

/** Of a sale. */
export const orderGoodsColumns = columns([2, 0, 4, 3, 2, 2])
/** Of a return or an exchange, and of a cancelled debt. */
export const orderGoodsColumnsWithKind = [columns([1, 2, 3, 3, 2, 2]), columns([2, 0, 3, 3, 2, 3])] as const

export const isWithdrawal = (frontType?: number) => frontType === ORDER_TYPE.WITHDRAW_ORDER
export const columnsFor = (frontType?: number) => orderGoodsColumnsWithKind[isWithdrawal(frontType) ? 1 : 0]

/** Pieces and money of some lines. */
export const totalOf = (lines: OrderLine[]) => ({
  quantity: sum(lines.map(({ quantity }) => quantity)).toNumber(),
  amount: moneyText(sum(lines.map(({ trueAmount }) => trueAmount)))
})

type Summary = (string | string[])[]
/** The last row of a table of lines, cell by cell. */
const summary = (all: TableColumn<OrderLine>[], cells: Record<string, string | string[]>): Summary =>
  all.map(({ prop = 'index' }) => cells[prop] ?? '')

export function saleSummary(lines: OrderLine[]) {
  const { quantity, amount } = totalOf(lines)
  return summary(orderGoodsColumns, { index: '合计', quantity: String(Math.trunc(quantity)), trueAmount: amount })
}

/** What came back above what was taken instead. */
export function returnSummary({ frontType, lstWholesaleOrdersDt }: LinkedOrder) {
  const lines = lstWholesaleOrdersDt ?? []
  const back = totalOf(lines.filter((line) => !isSold(line)))
  const sold = totalOf(lines.filter(isSold))
  const both = sold.quantity > 0
  return summary(columnsFor(frontType), {
    index: '合计',
    price: both ? ['退货合计', '销售合计'] : '退货合计',
    quantity: both ? [String(back.quantity), String(sold.quantity)] : String(back.quantity),
    trueAmount: both ? [back.amount, sold.amount] : back.amount
  })
}
