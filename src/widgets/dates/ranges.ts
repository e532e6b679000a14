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

/** The range of a preset as of today; none for a range of the user's own. */
export const rangeOf = (key: PresetKey): DateRange | undefined => PRESETS.find((preset) => preset.id === key)?.range?.()
