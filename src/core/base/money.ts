import Decimal from 'decimal.js'

// Amounts as texts are never in exponents, such as 1e-7.
Decimal.set({ toExpPos: 30, toExpNeg: -30, precision: 40, rounding: Decimal.ROUND_HALF_UP })

export type Amount = Decimal.Value | null | undefined

/** 0 is an amount, an empty text is none. */
export const isGiven = <T>(value: T): value is NonNullable<T> => value !== undefined && value !== null && value !== ''

/** An amount to reckon with. What is no number counts as 0, so that it never spoils a sum. */
export function money(value: Amount): Decimal {
  if (!isGiven(value)) return new Decimal(0)
  try {
    const amount = new Decimal(typeof value === 'string' ? value.trim() : value)
    return amount.isFinite() ? amount : new Decimal(0)
  } catch {
    return new Decimal(0)
  }
}

/** Rounded to whole cents, half away from zero. */
export const cents = (value: Amount) => money(value).toDecimalPlaces(2, Decimal.ROUND_HALF_UP).plus(0)

/** "12.30": how amounts are stored and shown. Never "-0.00". */
export function moneyText(value: Amount): string {
  const amount = cents(value)
  return amount.isZero() ? '0.00' : amount.toFixed(2)
}

/** A price in a list, which may be a range: "79.00-89.00". What is no price stays as it is. */
export const listPrice = (price: unknown) => String(price ?? '').replace(/\d+(\.\d+)?/g, moneyText)

export const sum = (values: Iterable<Amount>) => {
  let total = new Decimal(0)
  for (const value of values) total = total.plus(money(value))
  return total
}

/** Who begins with the point means less than 1. */
export const withZero = (typed: string) => (typed === '.' ? '0.' : typed)

/** So much of what was typed as is an amount: digits, with at most two decimals. ".5" is half a yuan. */
export const limitPriceDecimal = (typed: string) => withZero(/\d+(?:\.\d{0,2})?|\.\d{0,2}/.exec(typed)?.[0] ?? '')

export { Decimal }
