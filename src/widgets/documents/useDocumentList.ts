import { debounce, isEqual, omit } from 'es-toolkit'
import { computed, ref, shallowRef, toRaw, watch, type Ref } from 'vue'
import type { ServerReply } from '@/api/replies'
import { ORDER_STATE } from '@/core/base/constants'
import type { WorkKey } from '@/core/base/kept/storedKeys'
import { whileBusy } from '@/core/base/messages'
import { pageOnShow } from '@/core/base/pages/navigation'
import { includeAuthority } from '@/core/store/rights'
import { currentUserId } from '@/core/store/userSettings'
import { useScanGun } from '@/devices/scanner/receivers'
import { draftsOf } from './editor/drafts'
import { asOfToday, rangeOf } from '../dates/ranges'
import { useSummedList, type SummedKind } from '../lists/useSummedList'
import type { SortChange } from '../table/columns'
import { revokeOrder } from './revokeOrder'

const { SOLD, UNDONE } = ORDER_STATE
/** A list shows valid documents or undone ones. */
type OrderStatus = typeof SOLD | typeof UNDONE

const PAUSE = 200

/** What every list of documents is asked by; the kinds add filters of their own. */
interface Common {
  beginTime: Date
  endTime: Date
  /** A number, or a part of one. */
  searchKey: string
  orderStatus: OrderStatus
  sidx: string
  sord: 'asc' | 'desc'
}
export type DocumentQuery<Filter> = Common & Filter
/** What the kind's own panel has chosen. */
export const ownFilters = <Query extends Common>(query: Query) =>
  omit(query, ['beginTime', 'endTime', 'searchKey', 'orderStatus', 'sidx', 'sord'])

export interface DocumentKind<Row extends object, Filter extends object, Totals extends object> extends SummedKind<
  Row,
  DocumentQuery<Filter>,
  Totals
> {
  /** What the panel over the list chooses from, before anything is chosen. */
  noFilter: () => Filter
  /** The newest first, by this field. */
  sidx: string
  /** 查看已撤销单据 is one of the filters: 清除 switches it off too. */
  undoneIsFilter?: boolean
  /** New ones are written here. */
  add?: { text: string; right: string; draft: WorkKey }
  /** How long nothing has been typed, in ms, before a number is searched for. */
  typingPause?: number
  /** While the panel is open, scanned codes go into this filter. */
  scannedFilter?: keyof Filter
  /** Filters that each visit begins with, whatever they were before. */
  onVisit?: () => Partial<Filter>
  /** 查询 has put these in force. */
  onFilter?: (filter: Filter) => void
  /** Whether this user has the right; one who hasn't is told so. */
  mayOpen?: (row: Row) => boolean
}

/**
 * The list behind every page of documents: dates, filters, a number to search by, totals, the document on show. A reply
 * counts only for the query that asked.
 *
 *   const documents = useDocumentList({ noFilter, sidx: 'businessTime', getPage, getTotals })
 *   const { opened, form } = documents
 *   <document-list :documents :column><template #filters>… v-model="form.storehouseId"</template></document-list>
 *   <purchase-detail v-if="opened" :row="opened" @close="opened = undefined" />
 */
export function useDocumentList<Row extends object, Filter extends object, Totals extends object = object>(
  kind: DocumentKind<Row, Filter, Totals>
) {
  const week = () => rangeOf('week')!
  const range = ref<Date[]>(week())
  const searchKey = ref('')
  /** By a tapped header; by none, the newest come first. */
  const sort = ref<SortChange>({ prop: '', order: '' })
  const orderStatus = ref<OrderStatus>(SOLD)
  /** The filters in force, and those in the panel, which 查询 puts in force. */
  const filter = shallowRef(kind.noFilter())
  const form = ref(kind.noFilter()) as Ref<Filter>
  /** 查看已撤销单据, in the panel and in force. orderStatus says what the rows on show are. */
  const showRevokeOrder = ref(false)
  const wantsUndone = ref(false)
  const filterPanelVisible = ref(false)

  const query = (): DocumentQuery<Filter> => {
    const [beginTime, endTime] = asOfToday(range.value)
    const { prop, order } = sort.value
    const { sidx, sord } = order ? { sidx: prop, sord: order } : { sidx: kind.sidx, sord: 'desc' as const }
    const common = { beginTime, endTime, searchKey: searchKey.value, orderStatus: orderStatus.value, sidx, sord }
    return { ...filter.value, ...common }
  }

  const { list, tip, totals, gettingTotals, restart, refresh, renew } = useSummedList<
    Row,
    DocumentQuery<Filter>,
    Totals
  >(query, kind)
  function search() {
    searchSoon.cancel()
    searchTyped.cancel()
    return restart()
  }
  /** Once nothing has been typed or chosen for a moment. */
  const searchSoon = debounce(search, PAUSE)
  const searchTyped = debounce(search, kind.typingPause ?? PAUSE)
  /** This document has changed, or is gone. */
  const renewFrom = (row: Row | undefined) => renew((one) => toRaw(one) === toRaw(row))

  const opened = shallowRef<Row>()
  const open = (row: Row) => {
    if (kind.mayOpen?.(row) ?? true) opened.value = row
  }
  const isAdding = ref(false)

  const drafts = kind.add && draftsOf(kind.add.draft)
  /** The next editor that opens begins with one. */
  const hasDraft = ref(false)
  const findDraft = async () => {
    hasDraft.value = Boolean((await drafts?.waiting(currentUserId()))?.length)
  }
  watch(isAdding, findDraft)
  drafts?.onChanged(findDraft)

  const page = pageOnShow.value
  /** Looked for, and not found yet. */
  let scanned = ''
  async function searchScanned() {
    const isDone = await search()
    const [only, another] = list.tableOption.list as Row[]
    if (!isDone || !only) return
    scanned = ''
    // Whoever has opened something else meanwhile wants to see that.
    if (!another && !opened.value && !isAdding.value && pageOnShow.value === page) open(only)
  }
  useScanGun((code) => {
    scanned = code
    if (filterPanelVisible.value && kind.scannedFilter) return void (form.value[kind.scannedFilter] = code as never)
    searchKey.value = code
    return searchScanned()
  })

  return {
    range,
    searchKey,
    form,
    showRevokeOrder,
    filterPanelVisible,
    orderStatus,
    tip,
    list,
    totals,
    gettingTotals,
    searchSoon,
    searchTyped,
    refresh,
    renewFrom,
    /** The document on show. */
    opened,
    open,
    /** A new one is being written. */
    isAdding,
    add: computed(() => (kind.add && includeAuthority(kind.add.right) ? kind.add : undefined)),
    hasDraft,
    findDraft,
    sort,
    sortBy(change: SortChange) {
      sort.value = change
      searchSoon()
    },
    isFiltered: computed(
      () => (kind.undoneIsFilter && wantsUndone.value) || Object.values(filter.value).some((value) => value !== '')
    ),
    filterHandler() {
      filter.value = { ...form.value }
      wantsUndone.value = showRevokeOrder.value
      orderStatus.value = wantsUndone.value ? UNDONE : SOLD
      filterPanelVisible.value = false
      kind.onFilter?.(filter.value)
      const asked = [searchKey.value, kind.scannedFilter && filter.value[kind.scannedFilter]]
      void (scanned && asked.includes(scanned) ? searchScanned() : search())
    },
    /** The page is shown again, with fresh rows. What 取消 has left in the panel still waits for 查询. */
    visit() {
      const before = [filter.value, orderStatus.value]
      const begun = kind.onVisit?.()
      form.value = { ...form.value, ...begun }
      filter.value = { ...filter.value, ...begun }
      orderStatus.value = wantsUndone.value ? UNDONE : SOLD
      void (isEqual(before, [filter.value, orderStatus.value]) ? renew() : search())
    },
    /** A new document is booked, or may be: whatever number was looked for, it can be seen. */
    booked() {
      searchKey.value = ''
      searchSoon.cancel()
      searchTyped.cancel()
      void refresh()
    },
    /** The list stays as it is until 查询. */
    resetFilterForm() {
      filter.value = kind.noFilter()
      form.value = kind.noFilter()
      if (kind.undoneIsFilter) showRevokeOrder.value = wantsUndone.value = false
    },
    /** As on the first day. */
    startAnew() {
      opened.value = undefined
      isAdding.value = false
      range.value = week()
      searchKey.value = ''
      sort.value = { prop: '', order: '' }
      orderStatus.value = SOLD
      filter.value = kind.noFilter()
      form.value = kind.noFilter()
      showRevokeOrder.value = wantsUndone.value = filterPanelVisible.value = false
      void search()
    },
    /** Undoes the document on show; it stays there when it can't be undone. */
    async revoke<Query>(destroy: (query: Query) => Promise<ServerReply>, asked: Query) {
      const document = opened.value
      const isUndone = await whileBusy('正在撤销...', () =>
        revokeOrder(destroy, asked, () => {
          if (opened.value === document) opened.value = undefined
        })
      )
      // Without an answer the list has to show what became of it.
      if (isUndone !== false) void renewFrom(document)
    }
  }
}
export type Documents<Row extends object, Filter extends object, Totals extends object> = ReturnType<
  typeof useDocumentList<Row, Filter, Totals>
>
