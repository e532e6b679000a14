import { debounce } from 'es-toolkit'
import { computed, ref } from 'vue'
import { getUserSelectFilterComStore } from '@/api/company'
import type { ListOption } from '@/api/replies'
import { appStore } from '@/core/store'
import { useSearchedList } from './useSearchedList'

/** Staff, as the backend pages and searches them: the operators of stock documents. */
export function useSalerOptions() {
  const people = useSearchedList((query) => getUserSelectFilterComStore({ ...query, isSearchParam: 1 }, undefined))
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

/** People whom the store holds all at once: search narrows the list, and it follows the store. */
function useHeldPeople(all: () => ListOption[]) {
  const searchKey = ref('')
  const list = computed(() =>
    all()
      .filter(({ text }) => text.includes(searchKey.value))
      .map((person) => ({ ...person, id: person.val, name: person.text }))
  )
  /** What lh-select asks of its screen: v-bind="select". */
  const select = computed(() => ({
    list: list.value,
    isSearch: true,
    inputModel: searchKey.value,
    'onUpdate:inputModel': (text: string) => void (searchKey.value = text)
  }))
  return { searchKey, list, select }
}

/** The salespeople of the store's list, or of those who hold an access right. */
export function useStoreSalerList({ filterDisabled = false, resourceEnName = '' } = {}) {
  const people = useHeldPeople(() => {
    const { salerList, resourceEnNameSalerListObj } = appStore.state.saler
    const source = resourceEnName ? (resourceEnNameSalerListObj[resourceEnName] ?? []) : salerList
    return source.filter(({ status }) => !filterDisabled || status === 1)
  })
  const getSalerList = (key = '') => void (people.searchKey.value = key)
  return { select: people.select, salerList: people.list, getSalerList, searchSalerList: debounce(getSalerList, 200) }
}

/** All staff, for the 业务员 of recharges; can be pulled to refresh. */
export function useBusinessUserOptions() {
  const people = useHeldPeople(() => appStore.state.businessUser.businessUserList)
  const refreshingUser = ref(false)
  const getUserFail = ref(false)
  async function refreshUserList() {
    getUserFail.value = false
    refreshingUser.value = true
    try {
      await appStore.dispatch('businessUser/setBusinessUserList')
    } catch {
      getUserFail.value = true
    } finally {
      refreshingUser.value = false
    }
  }
  const select = computed(() => ({
    ...people.select.value,
    isRefresh: true,
    refreshing: refreshingUser.value,
    onRefresh: refreshUserList
  }))
  return {
    select,
    businessUserList: people.list,
    userSearchKey: people.searchKey,
    refreshingUser,
    getUserFail,
    refreshUserList
  }
}
