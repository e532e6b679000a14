import { type Amount, isGiven, money } from '@/core/base/money'
import { isSamePromotion } from './cart'
import { promotionTraits } from './promotionKinds'
import type { CartSku, SalesPromotionDTO } from './types'

const isSpecialPrice = (promotion: SalesPromotionDTO) => Boolean(promotionTraits(promotion)?.setsPrice)

/** A special price that the SKU can't leave (固定参与). */
export const isFixedSpecialPrice = (promotion?: SalesPromotionDTO | null) =>
  Boolean(promotion && isSpecialPrice(promotion) && promotion.orderFixedJoinStatus === 1)

export const hasFixedSpecialPrice = (candidates?: SalesPromotionDTO[] | null) =>
  Boolean(candidates?.some(isFixedSpecialPrice))

export const isSalesPromotionSku = (sku: Pick<CartSku, 'promotionActivity'>) =>
  Boolean(promotionTraits(sku.promotionActivity)?.isSalesPromotion)

interface OpeningPrices {
  storePrice?: Amount
  clientItemPrice?: Amount
  retailPriceArea?: Amount
}

/** 开单价为0: the first price there is comes to nothing. The number 0 stands for no price, the text "0.00" for a price. */
export function isZeroOpeningPrice(prices?: OpeningPrices | null) {
  const known = [prices?.storePrice, prices?.clientItemPrice, prices?.retailPriceArea].filter(isGiven)
  return known.length > 0 && money(known.find((price) => price !== 0)).isZero()
}

/** Why a SKU can't change to another promotion, or to none; nothing where it can. */
export function promotionRefusal(
  sku: OpeningPrices & Pick<CartSku, 'lstSalesPromotionDTO' | 'promotionActivity'>,
  wanted?: SalesPromotionDTO
) {
  if (!wanted?.id) return undefined
  const isFree = isZeroOpeningPrice(sku)
  if (isFree && hasFixedSpecialPrice(sku.lstSalesPromotionDTO))
    return '当前商品开单价为0（商品单价为0或无开单默认价权限等），且其特价活动已设置固定参与，不能参与任何营销活动'
  if (isFree && isSpecialPrice(wanted)) return '开单价为0，不能参与限时特价活动'
  if (isFixedSpecialPrice(sku.promotionActivity) && !isSamePromotion(sku.promotionActivity, wanted))
    return '该限时特价活动为固定参与，不可切换其他活动'
  return undefined
}

type Choice = (pool: SalesPromotionDTO[], chosen?: SalesPromotionDTO) => SalesPromotionDTO | undefined

const fixedSpecialPrice: Choice = (pool) => pool.find(isFixedSpecialPrice)
const specialPrice: Choice = (pool) => pool.find(isSpecialPrice)
const chosenBefore: Choice = (pool, chosen) => pool.find((candidate) => isSamePromotion(candidate, chosen))
const firstOfAll: Choice = (pool) => pool[0]

/** What a SKU joins of what it is offered, at these prices: an empty record for none. */
export type JoinRule = (offered: SalesPromotionDTO[], prices: OpeningPrices) => SalesPromotionDTO

/** What a SKU joins unless the cashier says otherwise: an empty record for none. */
const picker =
  (...choices: Choice[]) =>
  (
    candidates?: SalesPromotionDTO[] | null,
    chosen?: SalesPromotionDTO,
    prices?: OpeningPrices | null
  ): SalesPromotionDTO => {
    const isFree = isZeroOpeningPrice(prices)
    if (!candidates || (isFree && hasFixedSpecialPrice(candidates))) return {}
    const pool = isFree ? candidates.filter((candidate) => !isSpecialPrice(candidate)) : candidates
    for (const choose of choices) {
      const found = choose(pool, chosen)
      if (found) return found
    }
    return {}
  }

export const pickDefaultPromotion = picker(fixedSpecialPrice, specialPrice, chosenBefore, firstOfAll)
export const pickChosenPromotionFirst = picker(fixedSpecialPrice, chosenBefore, specialPrice, firstOfAll)
/** For a SKU that is new in the cart: the promotion picked on the goods panel comes first. */
export const pickPromotionKeepingChosen = pickChosenPromotionFirst
