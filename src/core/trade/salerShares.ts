import { isSameId } from '@/core/base/ids'
import { type Amount, Decimal, money, sum } from '@/core/base/money'
import { fromJson } from '@/core/base/text'
import type { Id } from './types'

/** A salesperson of a document and the percentage of it that is theirs. */
export interface SelectedSaler {
  id: Id
  name: string
  rate: number | string
}

/** As the backend keeps it. */
interface SalerShare {
  salerId: Id
  salerName: string
  rate: number | string
}

/** Who shares a document, the main one first; nobody when its text says nothing. */
export function salersIn(salerInfo?: string): SelectedSaler[] {
  const shares = fromJson<SalerShare[]>(salerInfo)
  return Array.isArray(shares)
    ? shares.map(({ salerId, salerName, rate }) => ({ id: salerId, name: salerName, rate }))
    : []
}
export const salerInfoOf = (salers: SelectedSaler[]) =>
  JSON.stringify(salers.map(({ id, name, rate }): SalerShare => ({ salerId: id, salerName: name, rate })))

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

/** The first salesperson alone, with all of the sale. */
export const mainSaler = (salers: SelectedSaler[]) => salers.slice(0, 1).map((saler) => ({ ...saler, rate: 100 }))

const MOST = 10

/** Whoever is tapped joins the others or leaves them, and all have equal shares. There may be a reason why not. */
export function tapSaler(salers: SelectedSaler[], tapped: Omit<SelectedSaler, 'rate'>) {
  const others = salers.filter(({ id }) => !isSameId(id, tapped.id))
  const joins = others.length === salers.length
  if (joins && salers.length >= MOST) return { salers, refusal: `最多选择${MOST}个销售员` }
  return { salers: splitSalerRatesEvenly(joins ? [...salers, { ...tapped, rate: 0 }] : others) }
}
