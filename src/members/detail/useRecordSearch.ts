import { debounce } from 'es-toolkit'
import { reactive, ref, watch } from 'vue'

/** What narrows the list of the record tab on show: its filter pane, the text beside it and the order of its table. */
export function useRecordSearch(tab: () => number, apply: (filters: object) => void) {
  const filterPanelVisible = ref(false)
  const searchText = ref('')
  let filters = {}
  const applySoon = debounce(() => {
    filterPanelVisible.value = false
    apply(filters)
  }, 500)

  // Each visit to a tab starts anew; what was still to come for the last one is dropped.
  watch(
    tab,
    () => {
      applySoon.cancel()
      filters = {}
      searchText.value = ''
      filterPanelVisible.value = false
    },
    { flush: 'sync' }
  )

  return reactive({
    filterPanelVisible,
    searchText,
    /** Adds to what is already asked for. */
    search(more: object) {
      filters = { ...filters, ...more }
      applySoon()
    }
  })
}
