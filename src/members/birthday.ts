import { dayjs, dayText } from '@/core/base/time'

const PARTS = /^(\d{4}|\d\d)\s*[-/.。年\s]\s*(\d\d?)\s*[-/.。月\s]\s*(\d\d?)\s*[日号]?$/
const DIGITS = /^(\d{4}|\d\d)(\d\d)(\d\d)$/

/** The first and the last day on which a member may have been born, as of today. */
export const birthdays = () => ({ minDate: dayjs().subtract(100, 'year').toDate(), maxDate: new Date() })

/** 1990-3-5, 19900305, 900305, 1990年3月5日: as "1990-03-05". Nothing for what is no day of the last hundred years. */
export function readBirthday(typed: string): string | undefined {
  const text = typed.normalize('NFKC').trim()
  const [, year = '', month = '', day = ''] = PARTS.exec(text) ?? DIGITS.exec(text) ?? []
  const { minDate, maxDate } = birthdays()
  const [earliest, latest] = [dayText(minDate), dayText(maxDate)]
  return (year.length === 4 ? [year] : [`20${year}`, `19${year}`])
    .map((whole) => [whole, month.padStart(2, '0'), day.padStart(2, '0')].join('-'))
    .find((date) => date >= earliest && date <= latest && dayText(date) === date)
}
