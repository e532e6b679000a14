import { computed, ref, watch } from 'vue'

/** A list that is already here, searched and shown page by page like one that isn't. */
export function useLocalPages<T>(
  all: () => T[],
  matches: (entry: T, searchKey: string) => boolean = () => true,
  pageSize = 10
) {
  const page = ref(1)
  const searchKey = ref('')
  const found = computed(() => (searchKey.value ? all().filter((entry) => matches(entry, searchKey.value)) : all()))
  const shown = computed(() => found.value.slice(0, page.value * pageSize))
  const finished = computed(() => page.value >= Math.ceil(found.value.length / pageSize))
  // Synchronously, so that whoever sets both gets the page that they set last.
  watch(searchKey, () => (page.value = 1), { flush: 'sync' })

  /** Everything that lh-select asks of its screen: v-bind="select". */
  const select = computed(() => ({
    list: shown.value,
    finished: finished.value,
    onLoad: () => void page.value++,
    isSearch: true,
    inputModel: searchKey.value,
    'onUpdate:inputModel': (text: string) => void (searchKey.value = text)
  }))

  return {
    select,
    page,
    searchKey,
    found,
    shown,
    finished,
    reset() {
      searchKey.value = ''
      page.value = 1
    }
  }
}
