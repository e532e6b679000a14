// What every scanned piece waits for in the rules alone.
import { measureCart } from '../../src/core/trade/bench.ts'

export const measure = () => [['A cart of 500 lines: groups, totals, tips', measureCart(500), 'wanted: under 5 ms']]
