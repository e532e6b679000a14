import { isEqual } from 'es-toolkit'
import type { Member } from '@/api/members'
import type { CartLine } from '@/core/trade/types'
import { whenOnShow } from '@/core/base/pages/navigation'
import { wantsNewPrices } from '@/terms/newPrices'
import type { Priced } from './bundles/priced'
import { goodsSnsOf } from './cartPrices'

/** Whatever of a member's record can change what goods cost them. */
const termsOf = ({
  discount,
  clientPointDiscount,
  paidMember,
  priceTypeId,
  clientItem,
  clientLevelId
}: Partial<Member>) => [discount, clientPointDiscount, paidMember, priceTypeId, clientItem, clientLevelId]

/**
 * In the middle of a sale its member may rise a level, or get a card that was paid for. Whether what is in the cart
 * follows is the customer's and the cashier's business: they are asked, once for each new discount.
 */
export function useNewDiscount({ customer, cart, prices, cartPrices, lookups }: Priced) {
  const costOf = (lines: CartLine[]) =>
    lines.flatMap(({ goodsSn, clientPointState, retailPriceArea, skuList }) =>
      skuList
        .filter(({ setByHand }) => !setByHand)
        .map(
          (sku) =>
            prices.getSkuPrice({ ...sku, goodsSn, clientPointState, retailPriceArea }, { silent: true }).truePrice
        )
    )

  async function ask(lines: CartLine[], before: unknown[]) {
    // Levels may have prices of their own for some goods. A failure is told by whoever needs them.
    await prices.updateAllGoodsPrice(goodsSnsOf(lines)).catch(() => {})
    if (isEqual(before, costOf(lines)) || !(await whenOnShow('CashRegister'))) return
    if (await wantsNewPrices('会员折扣有变化', () => !cart.isEmpty.value)) await cartPrices.refreshCart()
  }
  let asking: Promise<unknown> = Promise.resolve()

  return {
    /** The same member's record anew. Whoever waits for it waits for the answer, too. */
    async renew(take: () => void) {
      const lines = cart.cartList.value
      const [terms, before] = [termsOf(customer.clientDetail.value), costOf(lines)]
      take()
      if (lines.length && !isEqual(terms, termsOf(customer.clientDetail.value)))
        asking = lookups.track(ask(lines, before))
      await asking
    }
  }
}
