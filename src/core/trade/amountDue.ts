import { type Amount, type Decimal, money, moneyText, sum } from '@/core/base/money'
import { typeOver } from './payments'

/** A member's coupon as an order sees it. */
export interface ChosenCoupon {
  couponCode?: string
  benifitAmount?: Amount
  isCanUse?: boolean | number
  /** What the picker made of the backend's verdict. */
  uiCanUse?: boolean | number
}

export const couponUiCanUse = (coupon?: ChosenCoupon) => Boolean(coupon?.uiCanUse ?? coupon?.isCanUse)

export function sumUsableCoupons(coupons: ChosenCoupon[]) {
  const usable = coupons.filter(couponUiCanUse)
  return { benifitAmount: sum(usable.map(({ benifitAmount }) => benifitAmount)), count: usable.length }
}

export interface CartTotals {
  totalAmount: string
  totalTrueAmount: string
}

/** What the order's amounts come from. */
export interface DueTerms {
  totals: CartTotals
  selectedCoupon: ChosenCoupon[]
  otherCost?: Amount
  scoreAmount?: Amount
  douYinPromotionAmount?: Amount
}

/** Line discounts and promotions together. */
export const orderDiscountAmount = ({ totalAmount, totalTrueAmount }: CartTotals) =>
  moneyText(money(totalAmount).minus(money(totalTrueAmount)))

/** What the customer owes before small change is wiped off. */
export const amountDue = ({ totals, selectedCoupon, otherCost, scoreAmount, douYinPromotionAmount }: DueTerms) =>
  money(totals.totalTrueAmount)
    .plus(money(otherCost))
    .minus(sumUsableCoupons(selectedCoupon).benifitAmount)
    .minus(money(scoreAmount))
    .minus(money(douYinPromotionAmount))

/** Two fields of the order header that together make the amount due. */
export interface OrderAmounts {
  wipeZero: Amount
  finalTotalAmount: Amount
}

export const calcFinalTotalAmount = (due: Decimal, wipeZero: Amount) => moneyText(due.minus(money(wipeZero)))
export const syncWipeZeroFromFinal = (due: Decimal, finalTotalAmount: Amount) =>
  moneyText(due.minus(money(finalTotalAmount)))

/** The keyboard's new text for one of them, and what the other becomes. */
export function typeOrderAmount(
  order: OrderAmounts,
  { field, text, isSelected = false }: { field: keyof OrderAmounts; text: string; isSelected?: boolean },
  due: Decimal,
  mayWipeZero: boolean
): OrderAmounts & { message?: string } {
  let typed = typeOver(String(order[field] ?? ''), text, isSelected)
  if (Number.isNaN(Number(typed))) typed = typed.slice(0, -1)
  typed = typed.replace(/(\.\d\d)\d+$/, '$1')

  if (field === 'finalTotalAmount')
    return mayWipeZero
      ? { wipeZero: syncWipeZeroFromFinal(due, typed), finalTotalAmount: typed }
      : { ...order, message: '暂无抹零权限，无法修改实收金额' }

  const message = typed && money(typed).gt(due) ? `抹零金额不能大于${due.toString()}` : undefined
  const wipeZero = message ? typed.slice(0, -1) : typed
  return { wipeZero, finalTotalAmount: calcFinalTotalAmount(due, wipeZero), message }
}

/** A term of the sum beside the received amount. */
export interface FormulaEntry {
  symbol: '' | '－' | '＋'
  number: string
  text: string
  color?: string
}

export function formulaList(
  { totals, selectedCoupon, scoreAmount }: DueTerms,
  wipeZero: Amount,
  { maxScore, mayWipeZero }: { maxScore: number; mayWipeZero: boolean }
): FormulaEntry[] {
  const less = (amount: Amount, text: string): FormulaEntry => ({ symbol: '－', number: moneyText(amount), text })
  const total: FormulaEntry = { symbol: '', number: totals.totalAmount, text: '总金额' }
  const discount = { ...less(orderDiscountAmount(totals), '折扣'), color: '#00C414' }
  const coupons = sumUsableCoupons(selectedCoupon)
  const offsets = [
    ...(maxScore > 0 ? [less(scoreAmount, '积分抵现')] : []),
    ...(coupons.count ? [less(coupons.benifitAmount, '优惠券')] : [])
  ]
  if (!mayWipeZero) return [total, ...offsets, discount]
  const wiped = money(wipeZero)
  return [total, discount, ...offsets, { ...less(wiped.abs(), '抹零'), symbol: wiped.lt(0) ? '＋' : '－' }]
}
