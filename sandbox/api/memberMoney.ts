import { omit } from 'es-toolkit'
import type { MemberCardChargeConfig, PointRecordQuery, RechargeRequest } from '../../src/api/members.ts'
import { needs, ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { askTrade, recharge } from '../shop/books.ts'
import { isOver } from '../shop/coupons.ts'
import { cents, nextId } from '../shop/papers.ts'
import type { PointRecord, RechargeOffer, Shop } from '../shop/types.ts'
import { tradeRecord } from './sales.ts'

/* What members pay in, and how their points came about. */

/** 1 received already, 2 none left, 3 expired. */
function whyNot({ coupons }: Shop, memberId: number, offered: NonNullable<RechargeOffer['coupons']>[number]) {
  const isOwn = (coupon: (typeof coupons)[number]) =>
    coupon.memberId === memberId && coupon.couponId === offered.couponId
  if (coupons.some(isOwn)) return 1
  if (!offered.left) return 2
  return isOver(offered) ? 3 : 0
}

const offerFor = (shop: Shop, memberId: number, { coupons, ...offer }: RechargeOffer): MemberCardChargeConfig => ({
  ...offer,
  couponList: coupons?.map((coupon) => ({
    id: Number(coupon.couponId),
    couponName: coupon.couponName,
    shareTitle: coupon.couponName,
    validBegin: coupon.validBegin,
    validEnd: coupon.validEnd,
    couponStatus: whyNot(shop, memberId, coupon)
  }))
})

/** The coupons of an offer that this member can have. */
function couponsOf(shop: Shop, memberId: number, { coupons = [] }: RechargeOffer) {
  const given = coupons.filter((coupon) => !whyNot(shop, memberId, coupon))
  for (const coupon of given) coupon.left--
  return given.map((coupon) => ({ ...omit(coupon, ['left']), memberId, couponCode: `CZ${nextId(shop)}` }))
}

function readRecharge({ shop, user, body }: Call<RechargeRequest>) {
  const { clientId, accountId, rechargeId, giftScoreEnable, giftCouponEnable, businessUserId } = body
  const memberId = Number(clientId)
  const account = shop.accounts.find(({ id }) => id === Number(accountId)) ?? refuse('结算账户不存在')
  const { settlementMethod } = account
  if (settlementMethod === 'balance') refuse('不能使用余额充值')
  const isDiscount = shop.settings.discountAndGiftAmountState !== '1'
  if ((isDiscount ? body.giftAmount : body.discountAmount) !== undefined) refuse('充值优惠信息有误')
  const gift = cents(isDiscount ? body.discountAmount : body.giftAmount)
  if (gift < 0) refuse('赠送金额不能小于0')
  const offer = Number(rechargeId) ? shop.rechargeOffers.find(({ id }) => id === Number(rechargeId)) : undefined
  if (Number(rechargeId) && !offer) refuse('充值活动已结束')
  const amount = cents(body.amount)
  return {
    code: settlementMethod === 'onlinePay' ? body.payReqParam.authCode || refuse('请扫描付款码') : undefined,
    given: {
      kind: 'recharge' as const,
      userId: user.id,
      salerId: Number(businessUserId),
      memberId,
      amount,
      gift,
      isDiscount,
      points: offer && giftScoreEnable ? (offer.giftScore ?? 0) : 0,
      coupons: offer && giftCouponEnable ? couponsOf(shop, memberId, offer) : [],
      payments: [{ accountId: account.id, amount }]
    }
  }
}

/** As the ledger of points shows it. */
function pointRecord({ documents }: Shop, { sn, time, points, type }: PointRecord) {
  const document = documents.find((one) => one.sn === sn)
  const amounts = { sale: 'due', return: 'due', recharge: 'amount' } as const
  const paid = document && document.kind in amounts && (document as { due?: number; amount?: number })
  return {
    createTime: time,
    updateTime: time,
    businessType: type,
    promotionType: type === 12 ? 2 : undefined,
    businessSn: sn,
    payAmount: paid ? (paid.due ?? paid.amount ?? 0) / 100 : 0,
    point: points
  }
}

export const memberMoney: Endpoints = {
  '/admin/inner/client/member/card/config/getMemberCardChargeConfigListByClientId.ac': answers(
    'getMemberCardChargeConfigListByClientId',
    ({ shop, query }: Call) => ok(shop.rechargeOffers.map((offer) => offerFor(shop, Number(query.clientId), offer)))
  ),
  '/admin/inner/pay/fastReceipt.ac': needs(
    'clientFinanceManReceipt',
    answers('saveFastReceipt', (call: Call<RechargeRequest>) => {
      const { given, code } = readRecharge(call)
      const { document, trade } = recharge(call.shop, given, code)
      return ok({
        fastReceiptVO: { receiptSn: document.sn, state: document.state },
        salePayTradeVO: trade && tradeRecord(trade)
      })
    })
  ),
  '/admin/inner/pay/getTrade.ac': answers('getTrade', ({ shop, query }: Call) =>
    ok({ salePayTradeVO: tradeRecord(askTrade(shop, query.tradeSn ?? '')) })
  ),
  '/bms/is/clientPoint/record/clientPointRecordListJSON.ac': answers(
    'getClientPointRecordList',
    (call: Call<PointRecordQuery>) => {
      const { clientId, businessTypeList = [], businessSn = '', createTimeBegin, createTimeEnd } = call.body
      const from = createTimeBegin ? Date.parse(createTimeBegin) : 0
      const to = createTimeEnd ? Date.parse(createTimeEnd) : Infinity
      const found = call.shop.pointRecords.filter(
        ({ memberId, sn, time, type }) =>
          memberId === Number(clientId) &&
          (!businessTypeList.length || businessTypeList.includes(type)) &&
          sn.includes(businessSn) &&
          time >= from &&
          time <= to
      )
      return rows(
        found.map((record) => pointRecord(call.shop, record)),
        call
      )
    }
  )
}
