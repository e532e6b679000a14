import { partition } from 'es-toolkit'
import { PROMOTION_TYPE } from '@/core/base/constants'
import { isSamePromotion, skuKey } from './cart'
import { parseLadderRules } from './ladderRules'
import { type ByPromotion, isGoodsPromotion, promotionTraits } from './promotionKinds'
import { isZeroOpeningPrice, type JoinRule, pickDefaultPromotion } from './promotionPicker'
import type { CartSku, SalesPromotionDTO, SkuKey } from './types'

/** What the backend says a SKU may join. */
export interface SkuPromotionEntry extends SkuKey {
  lstSalesPromotionDTO?: SalesPromotionDTO[] | null
  lstFixedPricePromotionDTO?: SalesPromotionDTO[] | null
  lstSpecialPricePromotionDTO?: SalesPromotionDTO[] | null
}

/** A sales promotion as it is served: its tiers read, and a threshold of no kind counting pieces. */
export const readSalesPromotion = (record: SalesPromotionDTO) =>
  parseLadderRules({
    ...record,
    promotionType: PROMOTION_TYPE.SALES_PROMOTION,
    salesPromotionCondition: record.salesPromotionCondition ?? 0
  })

/** The promotions a SKU may join, in the order in which they are offered: special prices come first. */
export function skuCandidates(entry: SkuPromotionEntry): SalesPromotionDTO[] {
  const { lstSalesPromotionDTO, lstFixedPricePromotionDTO, lstSpecialPricePromotionDTO } = entry
  const isOn = ({ timeStatus }: SalesPromotionDTO) => timeStatus === 1
  const listed: ByPromotion<SalesPromotionDTO[] | undefined> = {
    SALES_PROMOTION: lstSalesPromotionDTO?.filter((record) => isOn(record) && !record.isGift).map(readSalesPromotion),
    FIXED_PRICE: lstFixedPricePromotionDTO
      ?.filter(isOn)
      .map((record) => ({ ...record, promotionType: PROMOTION_TYPE.FIXED_PRICE })),
    SPECIAL_PRICE: lstSpecialPricePromotionDTO?.map((record) => ({
      ...record,
      id: record.activityId,
      name: record.activityName,
      promotionType: PROMOTION_TYPE.SPECIAL_PRICE
    }))
  }
  const [first, others] = partition(
    Object.values(listed).flatMap((promotions) => promotions ?? []),
    (promotion) => Boolean(promotionTraits(promotion)?.setsPrice)
  )
  return [...first, ...others]
}

/** The candidates of a whole cart, to be looked up by skuKey. */
export const cartCandidates = (entries: SkuPromotionEntry[]) =>
  new Map(entries.map((entry) => [skuKey(entry), skuCandidates(entry)]))

/** The same promotion as far as it is still offered and may be joined, else the default. */
function joinAgain(wanted: SalesPromotionDTO, candidates: SalesPromotionDTO[], sku: CartSku) {
  const offered = candidates.find((candidate) => isSamePromotion(candidate, wanted))
  const isBarred = promotionTraits(offered)?.setsPrice && isZeroOpeningPrice(sku)
  return {
    isOffered: Boolean(offered),
    promotionActivity: offered && !isBarred ? offered : pickDefaultPromotion(candidates, {}, sku)
  }
}

/**
 * What changes on a SKU when its candidates were read again, and whether it then needs a new price. What the cashier has
 * taken out of all promotions, or set a price for, joins none by itself.
 */
export function rematchSku(
  sku: CartSku,
  lstSalesPromotionDTO: SalesPromotionDTO[] = [],
  join: JoinRule = (offered, prices) => pickDefaultPromotion(offered, {}, prices)
) {
  if (sku.promotionActivity?.id) {
    const { promotionActivity } = joinAgain(sku.promotionActivity, lstSalesPromotionDTO, sku)
    return { change: { lstSalesPromotionDTO, promotionActivity, promotionOptOut: false }, needsPrice: true }
  }
  const staysOut = Boolean(sku.promotionOptOut || sku.setByHand)
  return {
    change: { lstSalesPromotionDTO, promotionActivity: staysOut ? {} : join(lstSalesPromotionDTO, sku) },
    needsPrice: !staysOut && lstSalesPromotionDTO.length > 0
  }
}

/**
 * The same for a SKU of a held order, which knows only the kind and id of its promotion; tells when that is over. As long
 * as it runs, the piece costs what it did: the cashier may have taken something off.
 */
export function rematchHeldSku(sku: CartSku, lstSalesPromotionDTO: SalesPromotionDTO[] = []) {
  const { promotionType, promotionId } = sku
  if (!isGoodsPromotion(promotionType))
    return { change: { lstSalesPromotionDTO }, needsPrice: false, isReplaced: false }
  const wanted = { id: promotionId!, promotionType }
  const { isOffered, promotionActivity } = joinAgain(wanted, lstSalesPromotionDTO, sku)
  return {
    change: { lstSalesPromotionDTO, promotionActivity },
    needsPrice: !isSamePromotion(promotionActivity, wanted),
    isReplaced: !isOffered
  }
}
