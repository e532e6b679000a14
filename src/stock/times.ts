import { timeText } from '@/core/base/time'

/** The days of a query, as lists are asked for them. */
export const daysAsTexts = ({ beginTime, endTime }: { beginTime: Date; endTime: Date }) => ({
  beginTime: timeText(beginTime),
  endTime: timeText(endTime)
})
