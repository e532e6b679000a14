import { withZero } from '@/core/base/money'

/** What is left of a text that is typed into a field for whole percents. */
export function formatDiscount(text: string | number) {
  const digits = String(text).replace(/\D/g, '')
  return Number(digits) > 100 ? '100' : digits
}

/** A whole number: what is typed behind a 0 takes its place. */
export const wholeNumber = (text: string | number) =>
  String(text)
    .replace(/\D/g, '')
    .replace(/^0+(?=\d)/, '')

/** A whole number from 1 on. */
export const formatToNumber = (text: string | number) => wholeNumber(text).replace(/^0$/, '1')

/** From 0 to 100, with one digit behind the point. */
export function formatTimes(text: string | number) {
  if (Number(text) > 100) return '100'
  return withZero(/\d+(\.\d?)?|\.\d?/.exec(String(text))?.[0] ?? '')
}
