import { computed } from 'vue'
import { appStore } from '@/core/store'
import { askIfMissing } from './heldLists'
import { useLocalPages } from './localPages'

/** The company's shops to choose from, ten more with each page; letter case doesn't matter. */
export function useComStoreOptions({ filterDisabled = false } = {}) {
  const allComStoreList = computed(() =>
    appStore.state.comStore.allComstore.filter(({ status }) => !filterDisabled || status === 1)
  )
  const pages = useLocalPages(
    () => allComStoreList.value,
    ({ storeName }, key) => String(storeName).toUpperCase().includes(key.toUpperCase())
  )
  return {
    select: computed(() => ({
      ...pages.select.value,
      onVisibleChange: (isOpen: boolean) => void (isOpen && askIfMissing('门店'))
    })),
    allComStoreList,
    filterComStoreList: pages.found,
    storeSearchKey: pages.searchKey,
    storePage: pages.page,
    comStoreList: pages.shown,
    nomorecomStore: pages.finished,
    resetComStoreList: pages.reset
  }
}
