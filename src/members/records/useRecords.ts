import { shallowRef } from 'vue'
import type { Id } from '@/api/replies'
import { useSummedList, type SummedKind } from '@/widgets/lists/useSummedList'

/** One kind of a member's records: what is asked for at first, and then whatever the screen around them adds to it. */
export function useRecords<Row extends object, Filter extends object, Totals extends object = object>(
  first: Filter,
  kind: SummedKind<Row, Filter, Totals>
) {
  const filter = shallowRef(first)
  const records = useSummedList<Row, Filter, Totals>(() => filter.value, { keepsTotals: true, ...kind })
  void records.restart()
  return {
    ...records,
    search(more: Partial<Filter> = {}) {
      filter.value = { ...filter.value, ...more }
      void records.restart()
    }
  }
}
/** What all of them are asked by. */
export interface RecordFilter {
  beginTime: Date
  endTime: Date
  sidx?: string
  sord?: 'asc' | 'desc' | ''
}
/** What was sold to the member, at this till and elsewhere. */
export interface SoldFilter extends RecordFilter {
  clientId: Id
  sourceTerminal: number | ''
}
