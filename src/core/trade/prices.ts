import { type Amount, money, moneyText } from '@/core/base/money'
import { discounted, skuAmounts } from './cart'
import { memberDiscount } from './memberFigures'
import { findGoodsPriceRow, findPriceRows, isSet, type Price, type PriceLists } from './priceRows'
import { type MemberPriceSettings, resolveClientPrice } from './priceTypes'
import { withHandPrices } from './manualPrices'
import { promotionTraits } from './promotionKinds'
import type {
  CartLine,
  CartSku,
  GroupEvaluation,
  PricedMember,
  SalesPromotionDTO,
  SkuKey,
  SkuPriceResult
} from './types'

/** What prices depend on besides the SKU: the rows of the last price reply, the company's settings, and whose sale it is. */
export interface PriceSources extends PriceLists, MemberPriceSettings {
  /** SKUs of the same goods may differ in price. */
  skuPrice: boolean
  member?: PricedMember | null
  /** The member's points give a discount. */
  memberPointDiscountOn: boolean
  /** Without one there are no store prices; an empty record is none. */
  storehouse?: object | null
}

interface PricedSku extends SkuKey {
  retailPriceArea?: Amount
  quantity?: number
  clientPointState?: number
  promotionActivity?: SalesPromotionDTO | null
}

/** The member's discount in percent on a piece of these goods; 100 = none. */
export function getClientDiscount(
  member: PricedMember | null | undefined,
  memberPointDiscountOn: boolean,
  { clientPointState, clientLevelFixedDiscount }: { clientPointState?: number; clientLevelFixedDiscount?: Amount }
): number {
  const ofLevel = money(clientLevelFixedDiscount).isZero() ? member?.clientPointDiscount : clientLevelFixedDiscount
  const clientPointDiscount = clientPointState === 1 ? ofLevel : 100
  return memberDiscount({ ...member, clientPointDiscount }, memberPointDiscountOn).percent
}

/** What the price rows say about the SKU; nothing when they don't know it. */
function findPrices(sku: PricedSku, sources: PriceSources) {
  const { member, skuPrice, goodsPriceList } = sources
  const rows = findPriceRows(sku, sources, { skuPrice, clientId: member?.id })
  if (!rows) return undefined
  const { goodsRow, skuRow, storeRow } = rows
  const own = Number(skuRow?.enableSkuPrice) === 1 ? skuRow : undefined
  return {
    retailPriceArea: own?.skuRetailPrice,
    clientItemPrice: resolveClientPrice(sources, member, {
      goodsRow: findGoodsPriceRow(goodsPriceList, sku.goodsSn),
      skuRow
    }),
    storePrice: isSet(own?.storePrice) ? own?.storePrice : storeRow?.storePrice,
    clientLevelFixedDiscount: (skuRow ?? goodsRow).clientLevelFixedDiscount
  }
}

const textOf = (price: Price) => (isSet(price) ? moneyText(price) : null)

/** What a piece costs this customer: the shop's price before the member's before the retail price. */
export function getSkuPrice(sku: PricedSku, sources: PriceSources): SkuPriceResult {
  const found = findPrices(sku, sources)
  const retailPriceArea = textOf(found?.retailPriceArea) ?? moneyText(sku.retailPriceArea)
  const clientItemPrice = textOf(found?.clientItemPrice)
  const storePrice = Object.keys(sources.storehouse ?? {}).length ? textOf(found?.storePrice) : null

  const promotion: SalesPromotionDTO = sku.promotionActivity?.id ? sku.promotionActivity : {}
  const { isSalesPromotion, isRatedByGroup, setsPrice } = promotionTraits(promotion) ?? {}
  const isRetailOnly = isSalesPromotion && promotion.retailPriceStatus
  const isWithoutMemberPrice = isSalesPromotion && !promotion.clientItemPriceStatus
  const ownPrice = storePrice ?? (isWithoutMemberPrice ? null : clientItemPrice)
  const price = (isRetailOnly ? null : ownPrice) ?? retailPriceArea

  const discountOf = () => {
    // Where the group brings the rate, see updateDiscount.
    const isForMembers = isSalesPromotion && !isRatedByGroup && promotion.clientDiscountStatus === 1
    if (promotion.id && !isForMembers) return 100
    const { clientPointState } = sku
    const { clientLevelFixedDiscount } = found ?? {}
    const { member, memberPointDiscountOn } = sources
    return getClientDiscount(member, memberPointDiscountOn, { clientPointState, clientLevelFixedDiscount })
  }
  const isSpecialPrice = setsPrice && money(price).gt(0)
  const specialPrice = moneyText(promotion.activityPrice)
  const discount = isSpecialPrice ? moneyText(money(specialPrice).times(100).div(price)) : discountOf()
  const truePrice = isSpecialPrice ? specialPrice : discounted(price, discount)
  const amounts = skuAmounts({ price, truePrice, quantity: sku.quantity ?? 1 })
  return { price, discount, truePrice, retailPriceArea, ...amounts, clientItemPrice, storePrice }
}

/** A SKU of the cart at today's prices for the promotion it joins, or as the cashier has set them. */
export function repricedSku(
  { goodsSn, clientPointState, retailPriceArea }: CartLine,
  sku: CartSku,
  sources: PriceSources
) {
  const prices = getSkuPrice({ ...sku, goodsSn, clientPointState, retailPriceArea }, sources)
  const priced = { ...sku, ...prices, retailPriceArea: sku.retailPriceArea }
  if (!sku.setByHand) return priced
  if (sku.promotionActivity?.id) return { ...priced, setByHand: undefined }
  const kept = withHandPrices(priced, sku.setByHand)
  return { ...kept, ...skuAmounts(kept) }
}

/**
 * The SKUs of a 满折 group whose discount has to change when the group is given this rate in percent, with what changes.
 */
export function updateDiscount(
  { promotion, bought }: GroupEvaluation,
  rate: number,
  member: PricedMember | null | undefined,
  memberPointDiscountOn: boolean
) {
  return bought.flatMap(({ line: { clientPointState }, sku }) => {
    const discount =
      promotion.clientDiscountStatus === 1
        ? discounted(rate, getClientDiscount(member, memberPointDiscountOn, { clientPointState }))
        : rate
    const truePrice = discounted(sku.price, discount)
    if (money(discount).eq(money(sku.discount)) && money(truePrice).eq(money(sku.truePrice))) return []
    const { trueAmount } = skuAmounts({ ...sku, truePrice })
    return { sku, change: { discount, truePrice, trueAmount } }
  })
}

type PickedPrice = Pick<
  CartSku,
  'price' | 'truePrice' | 'discount' | 'retailPriceArea' | 'clientItemPrice' | 'storePrice'
>

/** What the price change log keeps of a price that was picked without the cashier; nothing of a retail price. */
export function autoPriceSelect(
  { goodsSn, colorId, sizeId, promotionActivity }: PricedSku,
  { price, truePrice, discount, retailPriceArea, clientItemPrice, storePrice }: PickedPrice,
  source: 'getSkuPrice' | 'updateDiscount' = 'getSkuPrice'
) {
  if (money(price).eq(money(retailPriceArea))) return undefined
  const isPending = promotionActivity?.id && promotionTraits(promotionActivity)?.isRatedByGroup
  return {
    newSku: { goodsSn, colorId, sizeId, price, truePrice, discount },
    source,
    extra: {
      retailPriceArea,
      clientItemPrice: clientItemPrice || '',
      storePrice: storePrice || '',
      reason: storePrice ? 'storePrice' : clientItemPrice ? 'clientItemPrice' : 'unknown',
      ...(source === 'updateDiscount'
        ? { stage: 'final', discountSource: 'manZheUpdateDiscount' }
        : isPending && { stage: 'priceSelect', discountPending: true })
    }
  }
}
