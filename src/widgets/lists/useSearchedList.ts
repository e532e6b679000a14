import { debounce } from 'es-toolkit'
import { computed, ref, toRef } from 'vue'
import type { OptionListPage } from '@/api/replies'
import { fromOptions, usePagedList } from './usePagedList'

/** A list that the backend searches and pages: each use below says whom it asks and how its screens call it. */
export function useSearchedList<T>(
  ask: (query: { page: number; searchKey: string }) => Promise<OptionListPage<T>>,
  delay = 200
) {
  const searchKey = ref('')
  const list = usePagedList<T>((page) => ask({ page, searchKey: searchKey.value }).then(fromOptions))
  const restart = (key = '') => {
    searchKey.value = key
    return list.restartList()
  }
  /** The same once no more keys have come for a moment. */
  const search = debounce(restart, delay)

  /** Everything that lh-select asks of its screen: v-bind="select". */
  const select = computed(() => ({
    list: list.tableOption.list as T[],
    loading: list.tableOption.loading,
    finished: list.finished,
    onLoad: list.getList,
    // Somebody may have been added since.
    onVisibleChange: (isOpen: boolean) => void (isOpen && list.renewList()),
    error: list.tableOption.fail,
    'onUpdate:error': (fail: boolean) => void (list.tableOption.fail = fail),
    isSearch: true,
    inputModel: searchKey.value,
    'onUpdate:inputModel'(text: string) {
      searchKey.value = text
      search(text)
    }
  }))

  return {
    select,
    pagination: toRef(() => list.tableOption.pagination),
    list: toRef(() => list.tableOption.list as T[]),
    loading: toRef(() => list.tableOption.loading),
    fail: toRef(list.tableOption, 'fail'),
    finished: toRef(() => list.finished),
    searchKey,
    more: list.getList,
    restart,
    renew: list.renewList,
    search
  }
}
