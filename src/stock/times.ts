import { dayjs, timeText } from '@/core/base/time'

type Time = Date | number | undefined
/** A time as lists show it. */
export const minute = (time: Time) => (time ? dayjs(time).format('YYYY-MM-DD HH:mm') : '')

/** The days of a query, as lists are asked for them. */
export const daysAsTexts = ({ beginTime, endTime }: { beginTime: Date; endTime: Date }) => ({
  beginTime: timeText(beginTime),
  endTime: timeText(endTime)
})
