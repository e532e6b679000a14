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
  { key: 'today', label: '今天', range: daysBack(0) },
  { key: 'yesterday', label: '昨天', range: daysBack(1, 1) },
  { key: 'week', label: '近7天', range: daysBack(6) },
  { key: 'month', label: '近30天', range: daysBack(29) },
  { key: 'custom', label: '自定义', range: undefined }
] as const
export type PresetKey = (typeof PRESETS)[number]['key']

/** The range of a preset as of today; none for a range of the user's own. */
export const rangeOf = (key: PresetKey): DateRange | undefined =>
  PRESETS.find((preset) => preset.key === key)?.range?.()
