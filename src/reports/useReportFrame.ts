import { isEqual } from 'es-toolkit'
import { computed, reactive } from 'vue'
import { dayText } from '@/core/base/time'
import { appStore } from '@/core/store'
import { includeAuthority } from '@/core/store/rights'
import { rememberSetting, userSetting } from '@/core/store/userSettings'
import { onNewDay } from '@/widgets/dates/newDay'
import { PRESETS, rangeOf, wholeDays, type DateRange, type PresetKey } from '@/widgets/dates/ranges'
import type { SourceTerminal } from '@/core/base/constants'
import { SOURCES, type ReportPage } from './reportPage'

const SOURCE = 'sourceTerminalSearchConfig'

/** The days and the source that all reports share. */
export function useReportFrame() {
  const state = reactive({
    dateFilterValue: 'week' as PresetKey,
    searchDate: rangeOf('week')!,
    sourceTerminal: '' as SourceTerminal,
    calendarVisible: false
  })

  function refresh() {
    const range = rangeOf(state.dateFilterValue)
    if (range && !isEqual(range, state.searchDate)) state.searchDate = range
  }
  onNewDay(refresh)
  function chooseShortcut(shortcut: PresetKey) {
    state.dateFilterValue = shortcut
    // Until the calendar is confirmed, the days stay.
    state.calendarVisible = !rangeOf(shortcut)
    refresh()
  }
  const chooseDays = (days: DateRange) => void (state.searchDate = wholeDays(...days))

  function chooseSource(source: SourceTerminal) {
    state.sourceTerminal = source
    const saved = appStore.state.user.userConfigs?.find(({ configKey }) => configKey === SOURCE)?.configValue ?? NaN
    if (Number(saved) === Number(source)) return
    void rememberSetting({ configKey: SOURCE, configValue: source, device: 2 })
  }

  /** Each visit begins with the last seven days and the source that the user has chosen last. */
  function enter() {
    chooseShortcut('week')
    state.sourceTerminal = (Number(userSetting(SOURCE)) || '') as SourceTerminal
  }

  const page = computed<ReportPage>(() => ({
    searchValue: state.searchDate,
    sourceTerminal: state.sourceTerminal,
    showGross: includeAuthority('saleReportGross'),
    showGrossRate: includeAuthority('saleReportGrossRate'),
    dateFilter: PRESETS,
    dateFilterValue: state.dateFilterValue,
    dateValue: state.searchDate.map((day) => dayText(day)).join(' - '),
    sourceTerminalList: SOURCES,
    onRefresh: refresh,
    onOnChangeDate: chooseShortcut,
    onOnChangeSourceTerminal: chooseSource,
    onShowCalendarPopup: () => void (state.calendarVisible = true)
  }))
  return { state, page, enter, chooseDays }
}
