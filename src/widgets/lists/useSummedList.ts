import { ref, shallowRef } from 'vue'
import type { ReplyWith, ServerReply } from '@/api/replies'
import { tellMissing } from '@/core/base/backend/answer'
import { accepted } from '@/core/base/backend/reply'
import { unsay } from '@/core/base/backend/request'
import { latest } from '@/core/base/latest'
import type { Page } from './usePagedList'
import { useQueriedList } from './useQueriedList'

export interface SummedKind<Row extends object, Query, Totals extends object> {
  getPage: (query: Query, page: number, isNewest: () => boolean, before: readonly Row[]) => Promise<Page<Row>>
  getTotals?: (query: Query) => Promise<ReplyWith<Totals>>
  /** Sums that can't be had leave the last ones there. */
  keepsTotals?: boolean
  /** Words of the list's own for refusals, by their number. */
  tips?: Readonly<Record<number, string>>
}

/** A list, and what all its rows come to. A reply counts only for the query that asked. */
export function useSummedList<Row extends object, Query, Totals extends object>(
  query: () => Query,
  kind: SummedKind<Row, Query, Totals>
) {
  const tip = ref('')
  const list = useQueriedList<Row, Query>(query, async (page, asked, isNewest, before) => {
    if (isNewest()) tip.value = ''
    if (page === 1 && areTotalsMissing) void getTotals()
    try {
      return await kind.getPage(asked, page, isNewest, before)
    } catch (error) {
      const { statusCode } = (error as { response?: { data?: Partial<ServerReply> } }).response?.data ?? {}
      if (isNewest()) tip.value = (statusCode && kind.tips?.[statusCode]) || ''
      throw error
    }
  })

  const totals = shallowRef<Partial<Totals>>()
  const gettingTotals = ref(false)
  const newestTotals = latest()
  /** They didn't come: whoever taps for the rows again gets them, too. */
  let areTotalsMissing = false
  async function getTotals(isRenewal = false) {
    if (!kind.getTotals) return
    const isNewest = newestTotals()
    areTotalsMissing = false
    // As the rows, the sums on show stay until there are others.
    gettingTotals.value = !isRenewal || !totals.value
    try {
      const found = await kind.getTotals(query())
      accepted(found)
      if (isNewest()) totals.value = found
    } catch (failure) {
      if (!isNewest()) return
      areTotalsMissing = true
      if (!kind.keepsTotals) totals.value = undefined
      // Strokes in their place say so, as the list does for its rows.
      if (!totals.value) unsay(failure)
      tellMissing('合计', failure)
    }
    if (isNewest()) gettingTotals.value = false
  }

  return {
    list,
    tip,
    totals,
    gettingTotals,
    /** The query has changed. */
    restart() {
      void getTotals()
      return list.restartList()
    },
    /** The same list from its beginning. */
    refresh() {
      void getTotals()
      return list.refreshList()
    },
    /** The list is opened again, or something in it has changed: it keeps its place. */
    renew(isSaved?: (row: Row) => boolean) {
      void getTotals(true)
      return list.renewList(isSaved)
    }
  }
}
export type SummedList<Row extends object, Totals extends object> = Omit<
  ReturnType<typeof useSummedList<Row, unknown, Totals>>,
  'restart' | 'renew'
>
