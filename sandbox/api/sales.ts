import type { Trade } from '../shop/types.ts'
import { ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { askTrade, hold, settle, settleByScan, ship } from '../shop/books.ts'
import { findMember } from '../shop/ledgers.ts'
import { cents } from '../shop/papers.ts'
import { COUPON, CASHBACK, rebateCoupon, rebatesFor } from '../shop/rebates.ts'
import { giftLimit } from '../shop/sales.ts'
import { orderHeader } from './documentRecords.ts'
import { calculateShares, readSale, type SaleForm } from './saleForm.ts'

const SALE = '/admin/inner/sale/'

export const tradeRecord = ({ sn, status }: Trade) => ({
  tradeSn: sn,
  tradeStatus: status,
  errorMsg: status === 'close' ? '交易已关闭' : undefined
})

interface BalanceOrder {
  clientId: unknown
  /** 2: a return, whose customer pays what is negative. */
  orders: { totalRealAmount?: unknown; orderType?: number }
}

interface RebateOrder {
  order: { finalTotalAmount: unknown }
  goods: { goodsSn: string; colorId: number; sizeId: number; quantity: number; trueAmount: unknown }[]
}

/** How the register is paid. */
export const sales: Endpoints = {
  [`${SALE}calcOrderGoodsPromotionAmount.ac`]: answers(
    'calcOrderGoodsPromotionAmount',
    ({ shop, body }: Call<SaleForm>) =>
      ok({
        goods: calculateShares(shop, body).map(({ line, sales: ofSales, all }) => ({
          goodsSn: line.goodsSn,
          colorId: line.colorId,
          sizeId: line.sizeId,
          showOrder: line.showOrder,
          salesPromotionAmount: ofSales / 100,
          promotionAmount: all / 100
        }))
      })
  ),
  '/admin/inner/clientBalanceUseBaseConfig/getClientOrdersAvailableBalance.ac': answers(
    'getClientOrdersAvailableBalance',
    ({ shop, body }: Call<BalanceOrder>) => {
      const member = findMember(shop, Number(body.clientId)) ?? refuse('会员不存在')
      const { principal, gift } = member
      const { totalRealAmount, orderType } = body.orders
      const due = Math.max(0, cents(totalRealAmount) * (orderType === 2 ? -1 : 1))
      const usableGift = giftLimit(member, due)
      return ok({
        // 0 would say that this order's offers rule balances out.
        status: 1,
        unusableDescription: '',
        balance: (principal + usableGift) / 100,
        notGiftBalance: principal / 100,
        trueBalance: Math.min(due, principal + usableGift) / 100,
        trueNotGiftBalance: Math.min(due, principal) / 100,
        capitalBalance: principal / 100,
        giftBalance: usableGift / 100,
        priorityBalanceType: 1,
        banlanceClient: { giftBalance: gift / 100 }
      })
    }
  ),
  '/admin/inner/consumeBackPromotion/getConsumeBackResult.ac': answers(
    'getConsumeBackResult',
    ({ body }: Call<RebateOrder>) => {
      const consumeAmount = Number(body.order.finalTotalAmount)
      const { cashback, coupons } = rebatesFor(cents(consumeAmount))
      return ok({
        ...(cashback > 0 && {
          consumeBackAmountResult: {
            consumeAmount,
            consumeBackAmount: cashback / 100,
            ruleMinConsume: CASHBACK.from / 100,
            consumeBackPromotion: { type: 2, backPercentage: CASHBACK.percent, orderAmountRoundingMethod: 'floor' },
            wholesaleOrdersDtVOList: body.goods.map(({ trueAmount, ...sku }, id) => ({
              id,
              goodsSn: sku.goodsSn,
              colorId: sku.colorId,
              sizeId: sku.sizeId,
              quantity: sku.quantity,
              actualPayment: Number(trueAmount)
            }))
          }
        }),
        ...(coupons > 0 && {
          consumeBackCouponResult: {
            consumeAmount,
            ruleMinConsume: COUPON.from / 100,
            couponRuleVO: { ruleType: 6 },
            couponList: [{ ...rebateCoupon(), id: 3 }]
          }
        })
      })
    }
  ),

  [`${SALE}wholesaleOrdersSaveDraft.ac`]: answers('saveWholesaleOrdersDraft', (call: Call<SaleForm>) => {
    hold(call.shop, readSale(call, true))
    return ok()
  }),
  [`${SALE}approvalConfirmWholesaleOrders.ac`]: answers('confirmWholesaleOrders', (call: Call<SaleForm>) =>
    ok({ ordersSn: settle(call.shop, readSale(call)).sn })
  ),
  [`${SALE}barpayWholesaleOrders.ac`]: answers('barpayWholesaleOrders', (call: Call<SaleForm>) => {
    const { shop, body } = call
    const { document, trade } = settleByScan(shop, readSale(call), body.authCode || refuse('请扫描付款码'))
    const { id, sn: ordersSn, version: optimisticLockVersion } = document
    const object = {
      id,
      ordersSn,
      optimisticLockVersion,
      order: orderHeader(shop, document),
      trade: { tradeSn: trade.sn }
    }
    return trade.status === 'wait' ? { statusCode: 10003, content: '等待用户付款', object } : ok(object)
  }),
  [`${SALE}queryTrade.ac`]: answers('queryTrade', ({ shop, query }: Call) =>
    ok(tradeRecord(askTrade(shop, query.tradeSn ?? '')))
  ),
  [`${SALE}outStoreByOneTime.ac`]: answers('outStoreByOneTime', ({ shop, query }: Call) =>
    ok(ship(shop, query.ordersSn ?? ''))
  )
}
