import { type Amount, Decimal, money, sum } from '@/core/base/money'

/** Percent of a sale that counts as this salesperson's; texts and numbers alike. */
interface Shared {
  rate?: Amount
}

/** The same salespeople with equal rates; what cutting to two decimals leaves over goes to the first. */
export function splitSalerRatesEvenly<Saler extends Shared>(salers: Saler[]) {
  const rate = new Decimal(100).div(salers.length || 1).toDecimalPlaces(2, Decimal.ROUND_DOWN)
  const rest = new Decimal(100).minus(rate.times(salers.length))
  return salers.map((saler, index) => ({ ...saler, rate: (index ? rate : rate.plus(rest)).toNumber() }))
}

/** Why the rates can't stand, if they can't. */
export function validateSalerRates(salers: Shared[]): string | undefined {
  if (salers.some(({ rate }) => money(rate).isZero())) return '销售员业绩占比必须大于0'
  if (!sum(salers.map(({ rate }) => rate)).eq(100)) return '请确保全部销售员的业绩\n相加等于100%'
}
