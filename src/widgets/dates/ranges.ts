import { toRaw } from 'vue'
import { dayjs } from '@/core/base/time'

export type DateRange = [begin: Date, end: Date]

/** From the first moment of the first day to the last one of the last day. */
export const wholeDays = (first: dayjs.ConfigType, last = first): DateRange => [
  dayjs(first).startOf('day').toDate(),
  dayjs(last).endOf('day').toDate()
]

/** The ranges that a list offers at a tap, reckoned from the day on which they are asked for. */
const daysBack =
  (from: number, to = 0) =>
  () =>
    wholeDays(dayjs().subtract(from, 'day'), dayjs().subtract(to, 'day'))
export const PRESETS = [
  { id: 'today', name: '今天', range: daysBack(0) },
  { id: 'yesterday', name: '昨天', range: daysBack(1, 1) },
  { id: 'week', name: '近7天', range: daysBack(6) },
  { id: 'month', name: '近30天', range: daysBack(29) },
  { id: 'custom', name: '自定义', range: undefined }
] as const
export type PresetKey = (typeof PRESETS)[number]['id']

/** How the ranges that move on with the day are reckoned. */
const reckoned = new WeakMap<readonly Date[], () => DateRange>()
export function followsDay(reckon: () => DateRange) {
  const range = reckon()
  reckoned.set(range, reckon)
  return range
}
export const isFollowingDay = (range: readonly Date[]) => reckoned.has(toRaw(range))

/** The range of a preset as of today; none for a range of the user's own. */
export function rangeOf(key: PresetKey): DateRange | undefined {
  const reckon = PRESETS.find((preset) => preset.id === key)?.range
  return reckon && followsDay(reckon)
}

/**
 * A range as it is asked for, in whole days. A till runs for days: what was 近7天 when it was chosen may have moved on. A
 * range of the user's own stays.
 */
export const asOfToday = (range: readonly Date[]): DateRange =>
  reckoned.get(toRaw(range))?.() ?? wholeDays(range[0], range[1])
