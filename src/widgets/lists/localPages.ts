import { computed, ref, watch } from 'vue'

const PAGE_SIZE = 10

/** A list that is already here, searched and shown ten by ten like one that isn't. */
export function useLocalPages<T>(all: () => T[], matches: (entry: T, searchKey: string) => boolean) {
  const page = ref(1)
  const searchKey = ref('')
  const found = computed(() => (searchKey.value ? all().filter((entry) => matches(entry, searchKey.value)) : all()))
  const shown = computed(() => found.value.slice(0, page.value * PAGE_SIZE))
  const finished = computed(() => page.value >= Math.ceil(found.value.length / PAGE_SIZE))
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
