import { debounce } from 'es-toolkit'
import { computed, ref } from 'vue'
import { getUserSelectFilterComStore } from '@/api/company'
import { appStore } from '@/core/store'
import { useSearchedList } from './useSearchedList'

/** Staff, as the backend pages and searches them: the operators of stock documents. */
export function useSalerOptions() {
  const people = useSearchedList((query) => getUserSelectFilterComStore({ ...query, isSearchParam: 1 }, undefined))
  return {
    pagination: people.pagination,
    salerList: people.list,
    gettingSalerList: people.loading,
    getSalerListFail: people.fail,
    nomoreSaler: people.finished,
    getSalerList: people.more,
    searchSalerList: people.search
  }
}

/** A list that the store holds whole: search narrows it, and there is no further page. */
function useHeldPeople(all: () => { val: string | number; text: string; status?: unknown }[]) {
  const named = computed(() => all().map((person) => ({ ...person, id: person.val, name: person.text })))
  const searchKey = ref('')
  const shown = ref(false)
  return {
    list: computed(() => (shown.value ? named.value.filter(({ name }) => String(name).includes(searchKey.value)) : [])),
    searchKey,
    show(key = searchKey.value) {
      searchKey.value = key
      shown.value = true
    }
  }
}

/** The salespeople of the store's list, or of those who hold an access right. */
export function useStoreSalerList({ filterDisabled = false, resourceEnName = '' } = {}) {
  const people = useHeldPeople(() => {
    const { salerList, resourceEnNameSalerListObj } = appStore.state.saler
    const source = resourceEnName ? (resourceEnNameSalerListObj[resourceEnName] ?? []) : salerList
    return source.filter(({ status }) => !filterDisabled || status === 1)
  })
  const getSalerList = (key?: string) => people.show(key ?? '')
  return {
    pagination: ref({ page: 0, totalPage: 1 }),
    salerPagination: ref({ page: 0, totalPage: 1 }),
    gettingSalerList: ref(false),
    getSalerListFail: ref(false),
    salerList: people.list,
    nomoreSaler: computed(() => true),
    getSalerList,
    searchSalerList: debounce(getSalerList, 200)
  }
}

/** All staff, for the 业务员 of recharges; can be pulled to refresh. */
export function useBusinessUserOptions() {
  const people = useHeldPeople(() => appStore.state.businessUser.businessUserList)
  const refreshingUser = ref(false)
  const getUserFail = ref(false)
  const getUserList = () => people.show()
  return {
    businessUserList: people.list,
    userSearchKey: people.searchKey,
    refreshingUser,
    getUserFail,
    gettingListUser: ref(false),
    noMoreUser: true,
    getUserList,
    searchUserList: debounce(getUserList, 200),
    async refreshUserList() {
      getUserFail.value = false
      refreshingUser.value = true
      try {
        await appStore.dispatch('businessUser/setBusinessUserList')
        getUserList()
      } catch {
        getUserFail.value = true
      } finally {
        refreshingUser.value = false
      }
    }
  }
}
