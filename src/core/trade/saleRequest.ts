import { PAY_TYPE, SOURCE_TERMINAL } from '@/core/base/constants'
import { type Amount, cents, Decimal, money } from '@/core/base/money'
import type { CartTotals, ChosenCoupon } from './amountDue'
import { collectedBy, inOrder, methodTraits, type SentPay } from './paymentKinds'
import { paidAmount, type PayAmountLine } from './payments'
import { cartTotals, evaluateGroup, groupCart } from './promotionGroup'
import { goodsLines, priceCorrections } from './saleRequestGoods'
import { type SaleRequestKind, type Traits, traitsOf } from './saleRequestKinds'
import { salersIn } from './salerShares'
import { type DouYinVouchers, orderPromotions } from './saleRequestPromotions'
import type { CartLine, Id } from './types'

/** What requests read of the register's order header. */
export interface SaleHeader {
  /** Of a document that the backend holds already. */
  id?: Id
  ordersSn?: string
  optimisticLockVersion?: number
  /** Percent. */
  discount: Amount
  finalTotalAmount: Amount
  wipeZero: Amount
  otherCost?: Amount
  scoreAmount?: Amount
  depot?: { val?: Id; storeId?: Id | null } | null
  saler?: { id?: Id; name?: string } | null
  /** JSON text of the shares of several salespeople. */
  salerInfo?: string
  remark?: string
}

export interface SaleToSend {
  orderDetail: SaleHeader
  cartList: CartLine[]
  /** Of a quick payment, one line of scan pay for all that is due. */
  payAmountList: PayAmountLine[]
  selectedCoupon: ChosenCoupon[]
  vouchers?: DouYinVouchers
  clientId?: Id
  userId?: Id
  /** Books what has no payment, and every held order. */
  defaultAccountId?: Id
  /** Points may be taken for money on goods of a sales promotion. */
  salesPromotionPointCashOffsetEnabled: boolean
  /** In ms. */
  businessTime: number
}

/** What each line brings the shop: cash without the change, nothing from the member's balance. */
function keptPays(lines: PayAmountLine[], finalTotalAmount: Amount) {
  const change = paidAmount(lines).minus(money(finalTotalAmount))
  const kept = lines.map((line) => {
    if (methodTraits(line.payType).isBalance) return { ...line, amount: '0' }
    const isChanged = methodTraits(line.payType).givesChange && !line.isSystemManaged
    return isChanged ? { ...line, amount: Decimal.max(0, money(line.amount).minus(change)).toString() } : line
  })
  const chosen = kept.filter((line) => !line.isSystemManaged)
  // Of two accounts that the cashier chose, one that brings nothing isn't named; a single one is, even beside vouchers.
  const named = kept.filter(
    ({ amount, payType }) => money(amount).gt(0) || (chosen.length === 1 && !methodTraits(payType).isBalance)
  )
  return named.length ? named : chosen.slice(0, 1)
}

function combinedPays(says: Traits, { payAmountList, orderDetail }: SaleToSend) {
  const lines = says.onlyWhatIsKept ? keptPays(payAmountList, orderDetail.finalTotalAmount) : payAmountList
  const pays = lines.map(({ amount, accountId, payType, isSystemManaged }): SentPay => ({
    amount: cents(amount).toNumber(),
    type: isSystemManaged ? PAY_TYPE.CASH : collectedBy(payType),
    accountId
  }))
  return inOrder(pays)
}

function orderHeader(
  says: Traits,
  { orderDetail, payAmountList, clientId, userId, defaultAccountId, businessTime }: SaleToSend,
  firstAccountId: Id | undefined,
  { totalAmount, totalTrueAmount }: CartTotals
) {
  const { depot, saler, salerInfo, finalTotalAmount, wipeZero, id, ordersSn, optimisticLockVersion } = orderDetail
  const fromBalance = paidAmount(payAmountList.filter(({ payType }) => methodTraits(payType).isBalance))
  const salerId = saler?.id || userId || ''
  const hasSalerInfo = says.hasSalerInfo === 'shared' ? salersIn(salerInfo).length > 1 : says.hasSalerInfo
  return {
    accountId: (says.accountOfFirstPay ? firstAccountId : undefined) ?? defaultAccountId ?? '',
    alreadyPaid: cents(money(finalTotalAmount).minus(says.onlyWhatIsKept ? fromBalance : 0)).toNumber(),
    businessTime,
    clientId: clientId || 0,
    deliveryType: 1,
    deliveryDesc: '自提',
    depot: says.hasDepotRecord ? depot : undefined,
    depotId: depot?.val,
    storeId: says.hasStoreId ? (depot?.storeId ?? undefined) : undefined,
    discount: says.hasOrderDiscount ? orderDetail.discount : 100,
    finalTotalAmount,
    id,
    itemType: 1,
    ordersSn,
    optimisticLockVersion,
    otherCost: says.hasOtherCost ? orderDetail.otherCost : 0,
    salerId,
    salerName: says.hasSalerName ? saler?.name : undefined,
    state: 1,
    trueTotalAmount: totalTrueAmount,
    totalAmount,
    wipeZero,
    sourceTerminal: SOURCE_TERMINAL.RETAIL,
    remark: orderDetail.remark ?? '',
    salerInfo: hasSalerInfo ? salerInfo || JSON.stringify([{ salerId, rate: 100 }]) : undefined
  }
}

/** The parts as records; instead of them the prices that must be corrected first, in which case nothing may be sent. */
export function buildSaleParts(kind: SaleRequestKind, sale: SaleToSend) {
  const says = traitsOf(kind)
  const corrections = says.pricesMustFit ? priceCorrections(sale.cartList) : []
  if (corrections.length) return { corrections }

  const groups = groupCart(sale.cartList).map(evaluateGroup)
  const saleCombinedPays = combinedPays(says, sale)
  const { selectedCoupon, vouchers, orderDetail } = sale
  const parts = {
    order: orderHeader(says, sale, saleCombinedPays[0]?.accountId, cartTotals(groups)),
    goods: goodsLines(says, sale.cartList, sale.salesPromotionPointCashOffsetEnabled),
    saleCombinedPays,
    orderPromotions: orderPromotions(says, groups, { selectedCoupon, vouchers, scoreAmount: orderDetail.scoreAmount })
  }
  return { parts }
}
export type SaleParts = NonNullable<ReturnType<typeof buildSaleParts>['parts']>
