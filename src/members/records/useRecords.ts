import { shallowRef } from 'vue'
import type { Id } from '@/api/replies'
import { asOfToday, type DateRange } from '@/widgets/dates/ranges'
import { useSummedList, type SummedKind } from '@/widgets/lists/useSummedList'

/** One kind of a member's records: what is asked for at first, and then whatever the screen around them adds to it. */
export function useRecords<Row extends object, Filter extends RecordFilter, Totals extends object = object>(
  first: Filter,
  kind: SummedKind<Row, RecordQuery<Filter>, Totals>
) {
  const filter = shallowRef(first)
  const query = () => {
    const { days, ...asked } = filter.value
    const [beginTime, endTime] = asOfToday(days)
    return { ...asked, beginTime, endTime }
  }
  const records = useSummedList<Row, RecordQuery<Filter>, Totals>(query, { keepsTotals: true, ...kind })
  void records.restart()
  return {
    ...records,
    search(more: Partial<Filter> = {}) {
      filter.value = { ...filter.value, ...more }
      void records.restart()
    }
  }
}
/** What all of them are narrowed by. */
export interface RecordFilter {
  days: DateRange
  sidx?: string
  sord?: 'asc' | 'desc' | ''
}
type RecordQuery<Filter> = Omit<Filter, 'days'> & { beginTime: Date; endTime: Date }
/** What was sold to the member, at this till and elsewhere. */
export interface SoldFilter extends RecordFilter {
  clientId: Id
  sourceTerminal: number | ''
}
