import { dayjs } from '@/core/base/time'

type Time = Date | number | undefined
/** A time as lists show it. */
export const minute = (time: Time) => (time ? dayjs(time).format('YYYY-MM-DD HH:mm') : '')

/** A range as lists are asked for it: whole days. */
export const wholeDays = ({ beginTime, endTime }: { beginTime: Date; endTime: Date }) => ({
  beginTime,
  endTime: dayjs(endTime).endOf('day').toDate()
})
export function wholeDayTexts(range: { beginTime: Date; endTime: Date }) {
  const { beginTime, endTime } = wholeDays(range)
  const text = (time: Date) => dayjs(time).format('YYYY-MM-DD HH:mm:ss')
  return { beginTime: text(beginTime), endTime: text(endTime) }
}
