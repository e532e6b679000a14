import type { OrderHeader, OrderLine, SaleOrderDetail } from '@/api/documents'
import type { OrderCoupon } from '@/api/members'
import { CODELESS_GOODS, PROMOTION_TYPE } from '@/core/base/constants'
import { isSameId } from '@/core/base/ids'
import { money, moneyText } from '@/core/base/money'
import { fromJson } from '@/core/base/text'
import { isGiftLine } from '@/core/trade/cart'
import { isSalesPromotionSku } from '@/core/trade/promotionPicker'
import type { CartLine, CartSku } from '@/core/trade/types'
import type { VoucherOrder } from '@/core/trade/vouchers'
import { registerCodeless } from '../codeless'
import type { OrderDetail } from '../header'

/* What the backend keeps of a held order, as the register had it. */

const { CLIENT_POINT_AS_AMOUNT, COUPON, DOUYIN_VOUCHERS } = PROMOTION_TYPE

function skuOf(entry: OrderLine, goodsSn: string): CartSku {
  const { promotionType = null, promotionId = null } = entry
  const isGift = entry.promotionEffect === 'gift'
  return {
    goodsSn,
    colorId: entry.colorId,
    colorName: entry.colorName,
    sizeId: entry.sizeId,
    sizeName: entry.sizeName,
    // The backend may send it as a text.
    quantity: Number(entry.quantity),
    price: moneyText(entry.price),
    discount: entry.discount ?? 100,
    truePrice: moneyText(entry.truePrice),
    amount: moneyText(entry.amount),
    trueAmount: moneyText(entry.trueAmount),
    retailPriceArea: moneyText(entry.retailPriceArea),
    packetNumber: 1,
    promotionType,
    promotionId,
    ...(isGift ? { isGift: 1 } : { promotionOptOut: !promotionId })
  }
}

function lineOf(entry: OrderLine): CartLine {
  if (entry.goodsSn === CODELESS_GOODS.GOODS_SN) {
    const goods = registerCodeless(entry.price)
    return { ...goods, skuList: [skuOf({ ...entry, retailPriceArea: entry.price }, goods.goodsSn)] }
  }
  const { goodsId, goodsSn, goodName, imgUrl, retailPriceArea, colorIds, sizeIds, clientPointState } = entry
  return {
    id: goodsId,
    goodId: goodsId,
    goodsSn,
    name: goodName,
    imagine: imgUrl,
    retailPriceArea,
    colorIds,
    sizeIds,
    colorIdNoHiddens: entry.colorIdNoHiddens ?? undefined,
    sizeIdNoHiddens: entry.sizeIdNoHiddens ?? undefined,
    clientPointState,
    skuList: [skuOf(entry, goodsSn)]
  }
}

/** One line for each goods, and behind them one for each goods given away by one promotion. */
export function cartOf(orderGoods: OrderLine[]): CartLine[] {
  const lines = new Map<string, CartLine>()
  for (const line of orderGoods.map(lineOf)) {
    const [sku] = line.skuList as [CartSku]
    const key = `${line.goodsSn}:${sku.isGift ? sku.promotionId : ''}:${sku.isGift ?? 0}`
    const before = lines.get(key)
    if (before) before.skuList.push(sku)
    else lines.set(key, line)
  }
  const all = [...lines.values()]
  return [...all.filter((line) => !isGiftLine(line)), ...all.filter(isGiftLine)]
}

/** The header without its accounts: who has sold it, from where, and what was taken off. */
export function headerOf(detail: SaleOrderDetail): OrderDetail {
  const { order, orderPromotions, salerInfo } = detail
  const points = orderPromotions?.find(({ promotionType }) => promotionType === CLIENT_POINT_AS_AMOUNT)
  const { id, ordersSn, optimisticLockVersion, state, remark, storeId, depotId, depotName = '' }: OrderHeader = order
  return {
    id,
    ordersSn,
    optimisticLockVersion,
    state,
    remark,
    discount: order.discount ?? 100,
    otherCost: order.otherCost ?? '',
    wipeZero: money(order.wipeZero).isZero() ? '' : moneyText(order.wipeZero),
    score: points?.promotionClientPoint ?? 0,
    scoreAmount: points?.promotionAmount ?? 0,
    draftSaveCouponCode: couponsOf(detail).map(({ couponCode }) => couponCode),
    payment: [],
    depot: depotId ? { val: depotId, text: depotName, storeId: storeId ?? 0 } : null,
    saler: { id: order.salerId ?? '', name: order.salerName ?? '' },
    ...(salerInfo && { salerInfo })
  }
}

const promotionOf = ({ orderPromotions }: SaleOrderDetail, kind: number) =>
  orderPromotions?.find(({ promotionType }) => promotionType === kind)
function paramsOf<T>(detail: SaleOrderDetail, kind: number) {
  const found = fromJson<T[]>(promotionOf(detail, kind)?.promotionParam)
  return Array.isArray(found) ? found : []
}
const heldCoupons = (detail: SaleOrderDetail) => paramsOf<{ couponCode: string }>(detail, COUPON)
/** The backend doesn't let the held order have its coupons any more. */
export const hasLostCoupons = (detail: SaleOrderDetail) =>
  !detail.extraData?.couponIsCanUse && heldCoupons(detail).length > 0
/** The order was settled before it was held, and had no coupon. */
export const isSettledWithoutCoupon = (detail: SaleOrderDetail) =>
  Boolean(detail.saleCombinedPays?.length) && !heldCoupons(detail).length
/** As far as the backend still allows them. What they take off together stands at the first. */
export function couponsOf(detail: SaleOrderDetail): OrderCoupon[] {
  if (!detail.extraData?.couponIsCanUse) return []
  const amount = promotionOf(detail, COUPON)?.promotionAmount
  return heldCoupons(detail).map(({ couponCode }, place) => ({
    couponCode,
    couponName: '',
    promotionType: 'reduce',
    benifitAmount: place ? 0 : amount,
    isCanUse: true
  }))
}
export const vouchersOf = (detail: SaleOrderDetail) => paramsOf<VoucherOrder>(detail, DOUYIN_VOUCHERS)

/** Gifts know their promotion by its id alone; the goods that have earned them know all of it. */
export function withGiftPromotions(cart: CartLine[]) {
  const joined = cart.flatMap(({ skuList }) =>
    skuList.filter(isSalesPromotionSku).map(({ promotionActivity }) => promotionActivity)
  )
  return cart.map((line) =>
    isGiftLine(line)
      ? {
          ...line,
          skuList: line.skuList.map((sku) => ({
            ...sku,
            promotionActivity: joined.find((promotion) => isSameId(promotion?.id, sku.promotionId))
          }))
        }
      : line
  )
}
