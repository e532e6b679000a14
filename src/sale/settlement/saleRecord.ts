import { withPromotionShares } from '@/core/trade/offerQuestions'
import { buildSaleParts, type SaleToSend, type SaleParts } from '@/core/trade/saleRequest'
import type { SaleRequestKind } from '@/core/trade/saleRequestKinds'
import { correctPrices, priceCorrections } from '@/core/trade/saleRequestGoods'
import { balanceUse } from '@/core/trade/saleRequestForm'
import type { CartSku } from '@/core/trade/types'
import { appStore } from '@/core/store'
import { companySetting } from '@/core/store/companySettings'
import { recordPriceChange } from '@/terms/priceChangeLog'
import type { Balance } from './balance'
import type { Due } from './due'
import type { PayLines } from '@/payments/payLines'
import type { Salers } from './salers'

/** Prices didn't follow from their discounts. They do now: the cashier has to look at the amounts again. */
export class PriceAnomaly extends Error {
  constructor(readonly sku?: CartSku) {
    super('价格异常手动更改商品价格')
  }
}

/** The sale as it stands now, for whoever sends it or asks about it. */
export function useSaleRecord({
  cart,
  header,
  customer,
  coupons,
  amounts,
  vouchers,
  balance,
  payLines,
  salers,
  goodsForMulPromotion
}: Due & {
  balance: Balance
  payLines: PayLines
  salers: Salers
}) {
  function saleRecord(): SaleToSend {
    return {
      orderDetail: {
        ...header.orderDetail.value,
        finalTotalAmount: amounts.finalTotalAmount.value,
        ...salers.ofForm()
      },
      cartList: withPromotionShares(cart.cartList.value, goodsForMulPromotion.value),
      payAmountList: payLines.payAmountList.value,
      selectedCoupon: coupons.selectedCoupon.value,
      vouchers: vouchers.requested.value,
      clientId: customer.clientDetail.value.id,
      userId: appStore.state.user.userLoginInfo?.userVO?.id,
      defaultAccountId: appStore.state.user.defaultConfig?.account?.id,
      salesPromotionPointCashOffsetEnabled: companySetting('notUsePoints'),
      businessTime: Date.now()
    }
  }

  return {
    saleRecord,
    /** What a request says about the sale; throws a PriceAnomaly where prices had to be put right first. */
    saleParts(kind: SaleRequestKind, override: Partial<SaleToSend> = {}): SaleParts {
      const { parts } = buildSaleParts(kind, { ...saleRecord(), ...override })
      if (parts) return parts
      const corrections = priceCorrections(cart.cartList.value)
      for (const { sku, truePrice, reason } of corrections)
        recordPriceChange('autoFixPrice', {
          oldSku: sku,
          newSku: { ...sku, truePrice },
          source: 'submitValidation',
          extra: { fixReason: reason }
        })
      cart.change((list) => correctPrices(list, corrections))
      throw new PriceAnomaly(corrections.at(-1)?.sku)
    },
    /** What the sale takes from the member's balance; nothing where the company doesn't restrict that. */
    ordersUesBalance: () =>
      balance.clientBalanceUseRestrict.value
        ? balanceUse(payLines.payAmountList.value, balance.noUseGiftBalance.value)
        : undefined
  }
}
export type SaleRecord = ReturnType<typeof useSaleRecord>
