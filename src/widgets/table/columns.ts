export type Align = 'left' | 'center' | 'right'
/** A row as the table sees it: whatever the column's prop names. */
export type Row = Record<string, unknown>
export const fieldOf = (row: object, field: string) => (row as Row)[field]

/** What a column shows. Its prop is also the name of the cell's slot and, with _header behind it, of the header's. */
type Content<R> =
  /** A field of the rows. */
  | { prop?: keyof R & string; slot?: false }
  /** What the slot makes of the row. */
  | { prop: string; slot: true }

/** One column of lh-table, as its screen writes it. Further keys are the screen's own. */
export type TableColumn<R = Row> = Content<R> & ColumnLook<R>

interface ColumnLook<R> {
  label?: string
  /** A check box for each row, or the row's number. */
  type?: 'selection' | 'index'
  /** Width in twenty-fourths of the table; without one the column takes what is left. */
  span?: number
  align?: Align
  headerAlign?: Align
  /** Amounts and counts: they stand to the right, and wrap before anything of them is cut off. */
  figure?: boolean
  /** An amount or a price, which may be a range: two decimals, whatever the backend sends. */
  money?: boolean
  /** For the header and all cells; a list for the header and what is in the cells; a function for each cell. */
  className?:
    | string
    | string[]
    | ((cell: { row: R | null; rowIndex: number; column: TableColumn<never>; columnIndex: number }) => string)
  /** One line with an ellipsis, or that many lines. */
  ellipsis?: boolean | number
  /** The content stays on one line and scrolls sideways in its cell. */
  scrollX?: boolean
  sortable?: boolean
  /** On a selection column: which rows may be selected. */
  selectable?: (row: R, index: number) => boolean
}

/** The columns with their cells in the middle; figures stay to the right. */
export const centred = <R>(columns: TableColumn<R>[]) =>
  columns.map((column): TableColumn<R> => ({ ...column, align: 'center' }))

export type Order = 'asc' | 'desc' | ''
export interface SortChange {
  prop: string
  order: Order
}
