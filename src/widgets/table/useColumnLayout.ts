import { computed } from 'vue'
import type { TableColumn } from './columns'

/** Narrower than this, a twenty-fourth of a row doesn't get: what doesn't fit then has to be scrolled to. */
const NARROWEST = 32

/** How the columns share a row, and what the cells of each have in common. */
export function useColumnLayout<R>(table: { column: TableColumn<R>[]; report?: boolean }) {
  const spans = computed(() =>
    Math.max(
      24,
      table.column.reduce((total, { span = 0 }) => total + span, 0)
    )
  )

  /** More than 24 spans come closer together as long as they can, before the row is wider than its table. */
  const width = computed(() => {
    const wanted = `${(spans.value / 24) * 100}%`
    return spans.value > 24 ? `max(100%, min(${wanted}, ${spans.value * NARROWEST} * var(--px)))` : wanted
  })

  const columns = computed(() =>
    table.column.map((column, index) => {
      const { prop, span, className, scrollX, figure } = column
      const align = figure ? 'right' : (column.align ?? (table.report ? 'center' : 'left'))
      const headerAlign = column.headerAlign ?? align
      const ellipsis = !figure && column.ellipsis
      const isFixed = span !== undefined && (table.report || span <= 12)
      const flex = isFixed ? `0 0 ${(span / spans.value) * 100}%` : '1 1 0'
      return {
        column,
        slot: prop || `column${index}`,
        cell: {
          class: [typeof className === 'string' ? className : '', { 'lh-table__cell--figure': figure }],
          style: { flex, textAlign: align }
        },
        header: {
          class: [typeof className === 'function' ? '' : className, { 'lh-table__cell--figure': figure }],
          style: { flex, textAlign: headerAlign }
        },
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
  return { width, columns }
}
