import { debounce } from 'es-toolkit'
import { computed, reactive, ref, shallowRef } from 'vue'
import { getClientList, queryRetailClientTotalBalance, type ClientLevel, type MemberListRow } from '@/api/members'
import type { Id, PageQuery } from '@/api/replies'
import { foundBy, tellMissing } from '@/core/base/backend/answer'
import { accepted } from '@/core/base/backend/reply'
import { isSameId } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { showText } from '@/core/base/messages'
import { heldBalance, isNewMember } from '@/core/trade/memberFigures'
import { fromOptions, usePagedList } from '@/widgets/lists/usePagedList'
import type { SortChange } from '@/widgets/table/columns'
import { showLevels } from '../levels/showLevels'

export type MemberLine = MemberListRow & { isNew: boolean }

const NO_FILTER = {
  clientLevelId: '' as Id,
  clientItem: '' as Id,
  userId: '' as Id,
  /** 0 are the members of all shops. */
  storeId: '' as Id,
  priceTypeId: '' as Id,
  area: '',
  searchValue: ''
}
const queryOf = (filter: typeof NO_FILTER, level?: ClientLevel) => ({
  ...filter,
  likeSearchKey: filter.searchValue,
  searchDefaultClientLevel: level?.isDefault === 1
})
/** As long as nobody knows. */
const NO_TOTALS = { totalClientCount: '-' as number | '-', totalBalance: '-', totalScore: '-' as number | '-' }

/** The company's members and their totals, both by one query. */
export function useMemberList() {
  /** The filter as it stands in the fields. */
  const filter = reactive({ ...NO_FILTER })
  /** The filter as it was last applied, with the order of the table. */
  const query = shallowRef<Partial<ReturnType<typeof queryOf>> & Pick<PageQuery, 'sidx' | 'sord'>>({})

  const levels = shallowRef<ClientLevel[]>([])

  /** Levels give discounts in this company. */
  const levelsCount = ref(false)
  const members = usePagedList<MemberLine>(async (page, isNewest) => {
    const object = accepted(await getClientList({ page, status: 1, ...query.value })).object!
    const found = fromOptions(object)
    if (isNewest()) levelsCount.value = Boolean(object.enableClientLevelDiscount)
    return {
      ...found,
      rows: found.rows
        .filter(({ id, clientId }) => Number(id) || Number(clientId))
        .map((row) => ({ ...row, isNew: isNewMember(row.createTime, object.currentDate) }))
    }
  })

  const totals = ref(NO_TOTALS)
  const totalsLoading = ref(false)
  const newestTotals = latest()
  async function loadTotals(isRenewal = false) {
    const isNewest = newestTotals()
    totalsLoading.value = !isRenewal
    let isAnswered = false
    const asked = queryRetailClientTotalBalance({ status: 1, ...query.value }).then((reply) => {
      isAnswered = true
      return reply
    })
    const found = await foundBy(asked, '获取会员统计失败', showText)
    if (!isNewest()) return
    if (found) totals.value = { ...found, totalBalance: heldBalance(found.totalBalance) }
    // After a refusal, which has been told, those on show stay.
    else if (!isAnswered) totals.value = NO_TOTALS
    totalsLoading.value = false
  }

  function reload() {
    void members.restartList()
    void loadTotals()
  }
  function search() {
    searchSoon.cancel()
    const { sidx, sord } = query.value
    const level = levels.value.find(({ id }) => id === filter.clientLevelId)
    query.value = { ...queryOf(filter, level), ...(sidx && { sidx, sord }) }
    reload()
  }
  /** Once nothing has been typed for a moment. */
  const searchSoon = debounce(search, 500)

  /** What members hold is below zero to the backend, so it sorts balances the other way round. */
  const ledgerOrder = { asc: 'desc', desc: 'asc' } as const
  function sort({ prop, order }: SortChange) {
    const { sidx: _field, sord: _order, ...unsorted } = query.value
    query.value = order
      ? { ...unsorted, sidx: prop, sord: prop === 'banlance' ? ledgerOrder[order] : order }
      : { ...unsorted, sidx: '', sord: '' }
    void members.restartList()
  }

  /** 清除 leaves the list alone until 查询. */
  const resetForm = () => Object.assign(filter, NO_FILTER)

  const isFiltered = computed(() => {
    const { searchValue: _text, clientLevelId: _level, ...others } = filter
    return Object.values(others).some((value) => value !== '')
  })

  return {
    filter,
    /** Something is chosen in the panel. */
    isFiltered,
    /** All members are asked for. */
    isWhole: computed(() => !isFiltered.value && !filter.searchValue && filter.clientLevelId === ''),
    levels,
    loadLevels: () =>
      showLevels((found) => void (levels.value = found)).catch((failure: unknown) => tellMissing('会员等级', failure)),
    levelsCount,
    members,
    totals: computed(() => totals.value),
    totalsLoading,
    loadTotals,
    reload,
    search,
    searchSoon,
    sort,
    resetForm,
    /** The page is opened again, or this member has changed. */
    renew(savedId?: Id) {
      void members.renewList(({ id }) => isSameId(id, savedId))
      void loadTotals(true)
    },
    /** As on the first day. */
    startAnew() {
      query.value = {}
      resetForm()
      search()
    }
  }
}
export type MemberList = ReturnType<typeof useMemberList>
