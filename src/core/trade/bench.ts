import { evaluateGroup, groupCart, cartTotals } from './promotionGroup'
import { promotionTraits } from './promotionKinds'
import { randomCart } from './testCarts'

/** Milliseconds to group a cart, total it and work out its tips: what every scanned piece waits for. */
export function measureCart(lines = 500, rounds = 200) {
  const cart = randomCart(1, lines)
  const times = Array.from({ length: rounds }, () => {
    const start = performance.now()
    const groups = groupCart(cart).map(evaluateGroup)
    cartTotals(groups)
    groups.forEach((group) => promotionTraits(group.promotion)?.tip(group))
    return performance.now() - start
  })
  return times.sort((a, b) => a - b)[Math.floor(rounds / 2)]!
}
