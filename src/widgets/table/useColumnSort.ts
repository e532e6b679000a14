import { reactive } from 'vue'
import type { Order, SortChange, TableColumn } from './columns'

const NEXT: Record<Order, Order> = { '': 'asc', asc: 'desc', desc: '' }

/** The sort cycle of the header. Sorting itself is the screen's, on the backend. */
export function useColumnSort(changed: (sort: SortChange) => void) {
  const sort = reactive<SortChange>({ prop: '', order: '' })
  const set = (prop: string, order: Order) => {
    Object.assign(sort, { prop, order })
    changed({ prop, order })
  }
  return {
    sort,
    cycleSort: ({ prop = '', sortable }: Pick<TableColumn, 'prop' | 'sortable'>) => {
      if (sortable) set(prop, prop === sort.prop ? NEXT[sort.order] : 'asc')
    },
    clearSort: () => set('', '')
  }
}
