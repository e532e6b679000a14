import { shallowReactive, watch } from 'vue'
import type { RowsPage, ServerReply } from '@/api/replies'
import { tellMissing } from '@/core/base/backend/answer'
import { accepted } from '@/core/base/backend/reply'
import { unsay } from '@/core/base/backend/request'
import { latest } from '@/core/base/latest'
import { useOnShow } from '@/widgets/lists/openings'
import { fromRows, type Page } from '@/widgets/lists/usePagedList'
import { useQueriedList } from '@/widgets/lists/useQueriedList'

interface Asked<Row, Totals> {
  rows: Promise<Page<Row>>
  /** Of all rows, not only of this page. */
  totals?: Promise<Totals | undefined>
}

/**
 * A report: its rows page by page, and their totals, both of the query that is in force. No totals are totals that
 * didn't come: a failure must not look like a day without sales.
 */
export function useReport<Row, Totals, Query extends object>(
  query: () => Query,
  ask: (page: number, query: Query) => Asked<Row, Totals>,
  /** A hidden report stays as it is: whoever shows it calls catchUp. */
  isOnShow = () => true
) {
  const state = shallowReactive({ totals: undefined as Totals | undefined, gettingTotals: false })
  const newest = latest()
  async function show(totals: Promise<Totals | undefined>) {
    const isNewest = newest()
    // Where rows stay until there are fresh ones, their totals do too.
    if (!list.tableOption.pagination.page) state.totals = undefined
    state.gettingTotals = !state.totals
    const found = await totals.catch(() => undefined)
    if (isNewest()) Object.assign(state, { totals: found, gettingTotals: false })
  }

  const list = useQueriedList<Row, Query>(query, (page, asked) => {
    const { rows, totals } = ask(page, asked)
    if (totals) void show(totals)
    return rows
  })
  watch([useOnShow(), query], ([isPageShown], [wasPageShown]) => {
    if (!isPageShown) return
    // Whoever comes back in the evening wants more than the sales of noon.
    if (!wasPageShown) list.age()
    if (isOnShow()) list.catchUp()
  })
  return { list, state }
}

/** For reports whose totals are a request of their own, sent along with each first page. */
export const rowsAndTotals =
  <Row, Totals, Query>(
    askRows: (paging: { page: number; pageSize: number }, query: Query) => Promise<RowsPage<Row>>,
    askTotals: (query: Query) => Promise<ServerReply<Totals>>
  ) =>
  (page: number, query: Query): Asked<Row, Totals> => ({
    rows: askRows({ page, pageSize: PAGE_SIZE }, query).then(fromRows),
    // Days without sales may come without figures.
    totals:
      page === 1
        ? askTotals(query)
            .then((reply) => accepted(reply).object ?? ({} as Totals))
            .catch((failure: unknown) => {
              // Strokes in their place say so.
              unsay(failure)
              tellMissing('合计', failure)
              return undefined
            })
        : undefined
  })

export const PAGE_SIZE = 18
