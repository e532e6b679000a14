import { debounce } from 'es-toolkit'
import { computed, ref } from 'vue'
import { getUserSelectFilterComStore, type StaffQuery } from '@/api/company'
import type { ListOption } from '@/api/replies'
import { tellFailure } from '@/core/base/backend/answer'
import { appStore } from '@/core/store'
import { askIfMissing } from './heldLists'
import { useSearchedList } from './useSearchedList'

/** Staff, as the backend pages and searches them; the query says which, and in what order. */
export function useSalerOptions(more: StaffQuery = {}) {
  const people = useSearchedList((query) =>
    getUserSelectFilterComStore({ ...query, isSearchParam: 1, ...more }, undefined)
  )
  return {
    select: people.select,
    pagination: people.pagination,
    salerList: people.list,
    gettingSalerList: people.loading,
    getSalerListFail: people.fail,
    nomoreSaler: people.finished,
    getSalerList: people.more,
    searchSalerList: people.search
  }
}

/** People whom the store holds all at once: search narrows the list, it follows the store, and a pull reloads that. */
function useHeldPeople<Person extends ListOption>(what: string, all: () => Person[], reload: () => Promise<unknown>) {
  const searchKey = ref('')
  const list = computed(() =>
    all()
      .filter(({ text }) => String(text).includes(searchKey.value))
      .map((person) => ({ ...person, id: person.val, name: person.text }))
  )
  const refreshing = ref(false)
  const fail = ref(false)
  async function refresh() {
    fail.value = false
    refreshing.value = true
    try {
      await reload()
    } catch (failure) {
      fail.value = true
      tellFailure(failure)
    } finally {
      refreshing.value = false
    }
  }
  /** What lh-select asks of its screen: v-bind="select". */
  const select = computed(() => ({
    list: list.value,
    onVisibleChange: (isOpen: boolean) => void (isOpen && askIfMissing(what, { list: all, load: reload })),
    isSearch: true,
    inputModel: searchKey.value,
    'onUpdate:inputModel': (text: string) => void (searchKey.value = text),
    isRefresh: true,
    refreshing: refreshing.value,
    onRefresh: refresh
  }))
  return { searchKey, list, refreshing, fail, refresh, select }
}

/** The salespeople of the store's list, or of those who hold an access right. */
export function useStoreSalerList({ filterDisabled = false, resourceEnName = '' } = {}) {
  const people = useHeldPeople(
    '销售员',
    () => {
      const { salerList, resourceEnNameSalerListObj } = appStore.state.saler
      const source = resourceEnName ? (resourceEnNameSalerListObj[resourceEnName] ?? []) : salerList
      return source.filter(({ status }) => !filterDisabled || status === 1)
    },
    // Afterwards all of them are on show, whatever was searched for.
    () =>
      appStore.dispatch('saler/setSalerList', resourceEnName ? { resourceEnName } : {}).finally(() => getSalerList())
  )
  const getSalerList = (key = '') => void (people.searchKey.value = key)
  return {
    select: people.select,
    salerList: people.list,
    getSalerList,
    searchSalerList: debounce(getSalerList, 200),
    refreshing: people.refreshing,
    refreshSalerList: people.refresh
  }
}

/** All staff, for the 业务员 of recharges. Who has left stands there, but can't be chosen. */
export function useBusinessUserOptions() {
  const people = useHeldPeople(
    '业务员',
    () => appStore.state.businessUser.businessUserList.map((one) => ({ ...one, disabled: one.status === 0 })),
    () => appStore.dispatch('businessUser/setBusinessUserList')
  )
  return {
    select: people.select,
    businessUserList: people.list,
    userSearchKey: people.searchKey,
    refreshingUser: people.refreshing,
    getUserFail: people.fail,
    refreshUserList: people.refresh
  }
}
