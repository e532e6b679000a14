import { isEqual, pick, pickBy } from 'es-toolkit'
import { computed } from 'vue'
import type { Id } from '@/api/replies'
import { priceSettings } from '@/core/store/companySettings'
import type { MemberPriceSettings } from '@/core/trade/priceTypes'
import type { PricedMember } from '@/core/trade/types'

/** What prices and promotions depend on besides the goods. When it changes, every price is asked for anew. */
export interface PriceContext extends MemberPriceSettings {
  /** Without an id: a walk-in customer, or nobody. */
  member: PricedMember & { clientItem?: Id }
  /** Somebody has been chosen, if only the walk-in customer: promotions count. */
  isChosen: boolean
  memberPointDiscountOn: boolean
  /** SKUs of the same goods may differ in price. */
  skuPrice: boolean
  storehouse: { val: Id; storeId?: Id | null } | null
}

/** Who buys, as documents know it. */
interface Buyer {
  member?: PriceContext['member'] | null
  isChosen?: boolean
  pointRule?: { discountState?: number } | null
  storehouse?: PriceContext['storehouse']
}

/** What a member's balance does changes no price. */
const PRICED_BY: Record<keyof PriceContext['member'], true> = {
  id: true,
  discount: true,
  clientPointDiscount: true,
  paidMember: true,
  priceTypeId: true,
  clientItem: true
}

/** Whose prices are asked for, from which shop: the same record as long as nothing in it has changed, to be watched. */
export const usePriceContext = (buyer: () => Buyer) =>
  computed<PriceContext>((before) => {
    const { member, isChosen = true, pointRule, storehouse } = buyer()
    const now = {
      ...priceSettings(),
      member: pickBy(member ?? {}, (_value, field) => field in PRICED_BY),
      isChosen,
      memberPointDiscountOn: pointRule?.discountState === 1,
      storehouse: storehouse ? pick(storehouse, ['val', 'storeId']) : null
    }
    return before && isEqual(before, now) ? before : now
  })
