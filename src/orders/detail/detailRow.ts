import type { OrderListRow } from '@/api/documents'

/** What a document is opened with: a row of any list that names it. The rest shows until the document itself is there. */
export type DetailRow = Pick<OrderListRow, 'ordersSn'> & Partial<OrderListRow>
