import { defaultRangeExtractor, useVirtualizer, type Range } from '@tanstack/vue-virtual'
import { computed, toRaw, type Ref } from 'vue'
import { fieldOf } from './columns'

interface Options<R> {
  data: R[]
  useVirtualScroll: boolean
  virtualMinItemSize: number
  virtualKeyField: string
  virtualBuffer: number
  virtualPrerender: number
}

/** The place of the row that somebody is writing in. */
function rowInUse(scroller: HTMLElement | null) {
  const field = document.activeElement
  if (!field?.matches('input, textarea') || !scroller?.contains(field)) return undefined
  return Number(field.closest<HTMLElement>('[data-index]')?.dataset.index)
}

/** The rows near the visible part of a long table, each measured once it stands there. */
export function useVirtualRows<R extends object>(table: Options<R>, scroller: Ref<HTMLElement | null>) {
  const virtualizer = useVirtualizer(
    computed(() => {
      // Rows are counted, not watched: watching ten thousand of them costs more than showing them.
      const rows = toRaw(table.data)
      return {
        count: table.useVirtualScroll ? table.data.length : 0,
        getScrollElement: () => scroller.value,
        estimateSize: () => table.virtualMinItemSize,
        getItemKey: (index: number) => (fieldOf(rows[index]!, table.virtualKeyField) ?? index) as string | number,
        overscan: Math.ceil(table.virtualBuffer / table.virtualMinItemSize),
        // A keyboard on the screen leaves room for few rows; without the field it would close at once.
        rangeExtractor(range: Range) {
          const near = defaultRangeExtractor(range)
          const inUse = rowInUse(scroller.value)
          if (inUse === undefined || !(inUse < range.count) || near.includes(inUse)) return near
          return inUse < near[0]! ? [inUse, ...near] : [...near, inUse]
        },
        initialRect: { width: 0, height: table.virtualPrerender * table.virtualMinItemSize }
      }
    })
  )
  return {
    near: computed(() =>
      virtualizer.value
        .getVirtualItems()
        .filter(({ index }) => index < table.data.length)
        .map(({ index, start, key }) => ({ index, start, key: key as string | number, row: table.data[index]! }))
    ),
    height: computed(() => virtualizer.value.getTotalSize()),
    /**
     * Brings a row into view, and its heading, if that is another row; what is there already stays where it is.
     * What stands above all rows takes room too.
     */
    showRow(index: number, headerHeight = 0, heading = index) {
      const { options, measurementsCache: sizes } = virtualizer.value
      options.scrollPaddingEnd = headerHeight
      options.scrollPaddingStart = (sizes[index]?.start ?? 0) - (sizes[heading]?.start ?? 0)
      virtualizer.value.scrollToIndex(index)
    },
    measure: (row: unknown) => virtualizer.value.measureElement(row as Element | null)
  }
}
