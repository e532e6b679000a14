import type { ReportQuery } from '@/api/reports'
import { ORDER_STATE, SOURCE_TERMINAL, type SourceTerminal } from '@/core/base/constants'
import { asOfToday, type DateRange, type PresetKey, type PRESETS } from '@/widgets/dates/ranges'

export const SOURCES = [
  { id: '', name: '全部' },
  { id: SOURCE_TERMINAL.IS, name: '管理端' },
  { id: SOURCE_TERMINAL.RETAIL, name: '零售端' }
] as const

/** What the frame gives the report on show, and what this can ask of it: all reports share days and source. */
export interface ReportPage {
  /** From the first moment of the first day to the last one of the last day. */
  searchValue: DateRange
  sourceTerminal: SourceTerminal
  /** Rights. */
  showGross: boolean
  showGrossRate: boolean
  /** The shortcuts on offer, the one in force, and the range as a text. */
  dateFilter: typeof PRESETS
  dateFilterValue: PresetKey
  dateValue: string
  sourceTerminalList: typeof SOURCES
  /** Ranges like 近7天 move on to today. */
  onRefresh: () => void
  onOnChangeDate: (shortcut: PresetKey) => void
  onOnChangeSourceTerminal: (source: SourceTerminal) => void
  onShowCalendarPopup: () => void
}

/** Reports count valid documents only. */
export function reportQuery(
  days: readonly Date[],
  sourceTerminal: SourceTerminal
): Required<Pick<ReportQuery, 'beginTime' | 'endTime' | 'orderStatus' | 'sourceTerminal'>> {
  const [beginTime, endTime] = asOfToday(days)
  return { beginTime, endTime, orderStatus: ORDER_STATE.SOLD, sourceTerminal }
}
