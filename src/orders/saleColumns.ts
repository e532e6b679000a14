import type { OrderListRow } from '@/api/documents'
import { SOURCE_TERMINAL } from '@/core/base/constants'
import { signed } from '@/core/trade/documentAmounts'
import { BALANCE_NAME } from '@/core/trade/paymentKinds'
import { centred, type TableColumn } from '@/widgets/table/columns'

const columns = (payments: TableColumn<OrderListRow>[]) =>
  centred<OrderListRow>([
    { prop: 'businessTime', label: '日期', span: 3, sortable: true },
    { prop: 'ordersSn', label: '单据编号', span: 4 },
    { prop: 'clientName', label: '会员', span: 3 },
    { prop: 'quantity', label: '数量', span: 2, sortable: true, figure: true },
    { prop: 'trueTotalAmount', label: '金额', span: 3, sortable: true, figure: true },
    ...payments
  ])

export const saleColumns = columns([
  { prop: 'accountNames', label: '结算账户', span: 3 },
  { prop: 'payTypes', label: '收款方式', span: 2 },
  { prop: 'salerName', label: '销售员', span: 2, ellipsis: 2 },
  { prop: 'operation', label: '操作', span: 3, slot: true }
])
export const returnColumns = columns([
  { prop: 'accountNames', label: '结算账户', span: 4 },
  { prop: 'payTypes', label: '退款方式', span: 3 },
  { prop: 'salerName', label: '销售员', span: 3, ellipsis: 2 }
])

/** The balance isn't named among the accounts: it has paid what they haven't. */
export function accountsOf(row: OrderListRow) {
  const rest = signed(row, row.trueTotalAmount).minus(signed(row, row.alreadyPaid))
  const isNamed = row.sourceTerminal !== SOURCE_TERMINAL.RETAIL || row.accountNames === BALANCE_NAME
  return !isNamed && rest.gt(0) ? `${row.accountNames}+${BALANCE_NAME}` : row.accountNames
}
