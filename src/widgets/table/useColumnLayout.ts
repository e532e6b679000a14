import { computed } from 'vue'
import type { TableColumn } from './columns'

/** How the columns share a row, and what the cells of each have in common. */
export function useColumnLayout<R>(table: { column: TableColumn<R>[]; report?: boolean }) {
  /** A row is as wide as its spans, and never narrower than the table. */
  const spans = computed(() =>
    Math.max(
      24,
      table.column.reduce((total, { span = 0 }) => total + span, 0)
    )
  )

  const columns = computed(() =>
    table.column.map((column, index) => {
      const { prop, span, className, ellipsis, scrollX } = column
      const { align = table.report ? 'center' : 'left', headerAlign = align } = column
      const isFixed = span !== undefined && (table.report || span <= 12)
      const flex = isFixed ? `0 0 ${(span / spans.value) * 100}%` : '1 1 0'
      return {
        column,
        slot: prop || `column${index}`,
        cell: { class: typeof className === 'string' ? className : '', style: { flex, textAlign: align } },
        header: { class: typeof className === 'function' ? '' : className, style: { flex, textAlign: headerAlign } },
        text: {
          class: [
            Array.isArray(className) && className,
            {
              'lh-table__text--line': ellipsis === true,
              'lh-table__text--lines': typeof ellipsis === 'number',
              'lh-table__text--scroll': scrollX
            }
          ],
          style: typeof ellipsis === 'number' ? { '-webkit-line-clamp': ellipsis } : undefined
        }
      }
    })
  )
  return { spans, columns }
}
