// What every scanned piece waits for in the rules alone.
import { cartTotals, evaluateGroup, groupCart } from '../../src/core/trade/promotionGroup.ts'
import { promotionTraits } from '../../src/core/trade/promotionKinds.ts'
import { randomCart } from '../../src/test/carts.ts'

/** Milliseconds to group a cart, total it and work out its tips. */
function measureCart(lines, rounds = 200) {
  const cart = randomCart(1, lines)
  const times = Array.from({ length: rounds }, () => {
    const start = performance.now()
    const groups = groupCart(cart).map(evaluateGroup)
    cartTotals(groups)
    groups.forEach((group) => promotionTraits(group.promotion)?.tip(group))
    return performance.now() - start
  })
  return times.sort((a, b) => a - b)[Math.floor(rounds / 2)]
}

export const measure = () => [['A cart of 500 lines: groups, totals, tips', measureCart(500), 'wanted: under 5 ms']]
