import { toRaw } from 'vue'
import { dayjs } from '@/core/base/time'

export type DateRange = [begin: Date, end: Date]

/** The ranges that a list offers at a tap, reckoned from the day on which they are asked for. */
const daysBack =
  (from: number, to = 0) =>
  (): DateRange => [
    dayjs().subtract(from, 'day').startOf('day').toDate(),
    dayjs().subtract(to, 'day').endOf('day').toDate()
  ]
export const PRESETS = [
  { id: 'today', name: '今天', range: daysBack(0) },
  { id: 'yesterday', name: '昨天', range: daysBack(1, 1) },
  { id: 'week', name: '近7天', range: daysBack(6) },
  { id: 'month', name: '近30天', range: daysBack(29) },
  { id: 'custom', name: '自定义', range: undefined }
] as const
export type PresetKey = (typeof PRESETS)[number]['id']

const presetOf = new WeakMap<readonly Date[], PresetKey>()

/** The range of a preset as of today; none for a range of the user's own. */
export function rangeOf(key: PresetKey): DateRange | undefined {
  const range = PRESETS.find((preset) => preset.id === key)?.range?.()
  if (range) presetOf.set(range, key)
  return range
}

/**
 * A range as it is asked for. A till runs for days: what was 近7天 when it was chosen may have moved on. A range of the
 * user's own stays.
 */
export function asOfToday<Range extends readonly Date[]>(range: Range) {
  const preset = presetOf.get(toRaw(range))
  return ((preset && rangeOf(preset)) ?? range) as Range
}
