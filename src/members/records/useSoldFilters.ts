import { ref, type Ref } from 'vue'
import { SOURCE_TERMINAL } from '@/core/base/constants'
import { useSourceTerminal } from './useSourceTerminal'
import { useTimeFilter } from './useTimeFilter'

/** What both panes over a member's purchases filter by; each has some filters of its own. */
export function useSoldFilters<Filter extends object>(
  visible: Ref<boolean | undefined>,
  preset: Parameters<typeof useTimeFilter>[0],
  noFilter: Filter
) {
  const time = useTimeFilter(preset)
  const { sourceTerminal, remember } = useSourceTerminal(visible)
  const searchForm = ref({ ...noFilter }) as Ref<Filter>
  return {
    time,
    sourceTerminal,
    searchForm,
    resetFormData() {
      time.resetTimeFilter()
      searchForm.value = { ...noFilter }
      sourceTerminal.value = SOURCE_TERMINAL.RETAIL
    },
    /** The filters as they are now; where the documents were made is remembered. */
    chosen() {
      remember()
      return { days: time.getTimeRange(), ...searchForm.value, sourceTerminal: sourceTerminal.value }
    }
  }
}
