import { computed, ref } from 'vue'
import { dayjs, dayText } from '@/core/base/time'
import { type DateRange, followsDay, wholeDays } from '@/widgets/dates/ranges'

const daysBack = (days: number) => dayjs().subtract(days, 'day')
/** Weeks begin on Monday. */
const timeList = [
  { name: '本月', val: 1, begin: () => dayjs().startOf('month') },
  { name: '本周', val: 2, begin: () => daysBack((dayjs().day() + 6) % 7) },
  { name: '近30天', val: 3, begin: () => daysBack(29) },
  { name: '近7天', val: 4, begin: () => daysBack(6) }
] as const
type Preset = (typeof timeList)[number]['val']

/** The period that a filter pane asks for: a preset, which follows the day, or one of the user's own. */
export function useTimeFilter(defaultActiveTimeId: Preset = 3) {
  const activeTimeId = ref<Preset | ''>(defaultActiveTimeId)
  const selectDate = ref<DateRange>()
  const getTimeRange = (): DateRange => {
    const preset = timeList.find(({ val }) => val === activeTimeId.value)
    if (!preset && selectDate.value) return selectDate.value
    return followsDay(() => wholeDays((preset ?? timeList[2]).begin(), dayjs()))
  }
  const shown = ref(getTimeRange())
  const updateDateDisplay = () => void (shown.value = getTimeRange())
  const changSelectTime = (preset: Preset | '') => {
    activeTimeId.value = preset
    updateDateDisplay()
  }

  return {
    timeList,
    activeTimeId,
    computedDateRange: shown,
    dateValue: computed(() => shown.value.map((day) => dayText(day)).join('~')),
    changSelectTime,
    setDateFilterValue(range: DateRange) {
      selectDate.value = range
      changSelectTime('')
    },
    resetTimeFilter: () => changSelectTime(defaultActiveTimeId),
    updateDateDisplay,
    getTimeRange
  }
}
export type TimeFilterState = ReturnType<typeof useTimeFilter>
