import { PROMOTION_TYPE } from '@/core/base/constants'
import { money } from '@/core/base/money'
import { methodTraits } from './paymentKinds'
import type { PayAmountLine } from './payments'
import type { SaleParts } from './saleRequest'

/* The form fields of each request, records as JSON texts. Fields that aren't set are not sent. */

const text = (part: object) => JSON.stringify(part)

const documentFields = ({ order, goods, saleCombinedPays, orderPromotions: promotions }: SaleParts) => ({
  order: text(order),
  goods: text(goods),
  delivery: text({ deliveryType: 1 }),
  saleCombinedPays: text(saleCombinedPays),
  synClientDelivery: false as const,
  orderPromotions: text(promotions),
  goodsActivityId: '' as const
})

/** What is asked for, for the remote log. Nobody finds there what pays: neither the customer's code nor vouchers. */
export const loggedSale = ({ order, goods, saleCombinedPays, orderPromotions: promotions }: SaleParts) => ({
  order,
  goods,
  delivery: { deliveryType: 1 },
  saleCombinedPays,
  synClientDelivery: false,
  orderPromotions: promotions.map((promotion) =>
    promotion.promotionType === PROMOTION_TYPE.DOUYIN_VOUCHERS ? { ...promotion, promotionParam: undefined } : promotion
  ),
  goodsActivityId: '',
  isWout: order.clientId !== 0
})

/** What a sale takes from the member's balance; `noUseGiftBalance` is this user's "不使用赠金" switch. */
export function balanceUse(lines: PayAmountLine[], noUseGiftBalance = false) {
  const line = lines.find(({ payType, amount }) => methodTraits(payType).isBalance && money(amount).gt(0))
  return {
    balance: money(line?.amount).toNumber(),
    capitalBalance: line?.deductCapitalBalance,
    giftBalance: line?.deductGiftBalance,
    noGiftBalanceStatus: noUseGiftBalance
  }
}

/** What a sale says beside its parts. */
export interface SaleOptions {
  /** Where the company restricts the use of balances. */
  ordersUesBalance?: ReturnType<typeof balanceUse>
  /** The customer's payment code, of a sale paid by scan. */
  authCode?: string
  /** The cashier's answers, as far as the sale earns cashback or coupons. */
  consumeBackBalanceStatus?: boolean
  consumeBackCouponStatus?: boolean
}

export const saleFields = (parts: SaleParts, { ordersUesBalance, authCode, ...rebates }: SaleOptions) => ({
  ordersUesBalance: ordersUesBalance && text(ordersUesBalance),
  ...documentFields(parts),
  authCode,
  isWout: parts.order.clientId !== 0,
  superimposedCoupon: true as const,
  ...rebates,
  verifyDouyinCoupon:
    (authCode !== undefined &&
      parts.orderPromotions.some(({ promotionType }) => promotionType === PROMOTION_TYPE.DOUYIN_VOUCHERS)) ||
    undefined
})

export const heldOrderFields = (parts: SaleParts) => ({ ...documentFields(parts), superimposedCoupon: true as const })

export const quickPayFields = (parts: SaleParts, authCode: string) => ({
  ...documentFields(parts),
  authCode,
  isWout: parts.order.clientId !== 0
})

export const calculationFields = ({ order, goods, orderPromotions: promotions }: SaleParts) => ({
  order: text(order),
  goods: text(goods),
  orderPromotions: text(promotions)
})
