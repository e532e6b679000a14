import { PROMOTION_TYPE } from '@/core/base/constants'
import { skuKey } from './cart'
import { parseLadderRules } from './ladderRules'
import { isSamePromotion, isZeroOpeningPrice, pickDefaultPromotion } from './promotionPicker'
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

/** The promotions a SKU may join, in the order in which they are offered. */
export function skuCandidates(entry: SkuPromotionEntry): SalesPromotionDTO[] {
  const specialPrices = entry.lstSpecialPricePromotionDTO ?? []
  const salesPromotions = entry.lstSalesPromotionDTO ?? []
  const fixedPrices = entry.lstFixedPricePromotionDTO ?? []
  return [
    ...specialPrices.map((record) => ({
      ...record,
      id: record.activityId,
      name: record.activityName,
      promotionType: PROMOTION_TYPE.SPECIAL_PRICE
    })),
    ...salesPromotions.filter(({ timeStatus, isGift }) => timeStatus === 1 && !isGift).map(readSalesPromotion),
    ...fixedPrices
      .filter(({ timeStatus }) => timeStatus === 1)
      .map((record) => ({ ...record, promotionType: PROMOTION_TYPE.FIXED_PRICE }))
  ]
}

/** The candidates of a whole cart, to be looked up by skuKey. */
export const cartCandidates = (entries: SkuPromotionEntry[]) =>
  new Map(entries.map((entry) => [skuKey(entry), skuCandidates(entry)]))

/** The same promotion as far as it is still offered and may be joined, else the default. */
function joinAgain(wanted: SalesPromotionDTO, candidates: SalesPromotionDTO[], sku: CartSku) {
  const offered = candidates.find((candidate) => isSamePromotion(candidate, wanted))
  const isBarred = offered?.promotionType === PROMOTION_TYPE.SPECIAL_PRICE && isZeroOpeningPrice(sku)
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
  { pick = pickDefaultPromotion, chosen = {} }: { pick?: typeof pickDefaultPromotion; chosen?: SalesPromotionDTO } = {}
) {
  if (sku.promotionActivity?.id) {
    const { promotionActivity } = joinAgain(sku.promotionActivity, lstSalesPromotionDTO, sku)
    return { change: { lstSalesPromotionDTO, promotionActivity, promotionOptOut: false }, needsPrice: true }
  }
  const staysOut = Boolean(sku.promotionOptOut || sku.setByHand)
  return {
    change: { lstSalesPromotionDTO, promotionActivity: staysOut ? {} : pick(lstSalesPromotionDTO, chosen, sku) },
    needsPrice: !staysOut && lstSalesPromotionDTO.length > 0
  }
}

const PROMOTION_RECORDS: (number | null | undefined)[] = [
  PROMOTION_TYPE.SALES_PROMOTION,
  PROMOTION_TYPE.FIXED_PRICE,
  PROMOTION_TYPE.SPECIAL_PRICE
]

/**
 * The same for a SKU of a held order, which knows only the kind and id of its promotion; tells when that is over. As long
 * as it runs, the piece costs what it did: the cashier may have taken something off.
 */
export function rematchDraftSku(sku: CartSku, lstSalesPromotionDTO: SalesPromotionDTO[] = []) {
  const { promotionType, promotionId } = sku
  if (!PROMOTION_RECORDS.includes(promotionType))
    return { change: { lstSalesPromotionDTO }, needsPrice: false, isReplaced: false }
  const wanted = { id: promotionId!, promotionType: promotionType! }
  const { isOffered, promotionActivity } = joinAgain(wanted, lstSalesPromotionDTO, sku)
  return {
    change: { lstSalesPromotionDTO, promotionActivity },
    needsPrice: !isSamePromotion(promotionActivity, wanted),
    isReplaced: !isOffered && lstSalesPromotionDTO.length > 0
  }
}
