import type { ComputedRef } from 'vue'
import type { Cart } from '../cart'
import type { CartPrices } from '../cartPrices'
import type { Customer } from '../customer'
import type { Identity } from '../identity'
import type { Lookups } from '@/terms/lookups'
import type { Header } from '../header'
import type { Panels } from '../panels'
import type { Promotions } from '../promotions'
import type { PriceContext } from '@/terms/priceContext'
import type { SkuPrices } from '@/terms/useSkuPrice'

/** Which sale it is, its goods and what they cost. */
export interface Priced {
  identity: Identity
  panels: Panels
  header: Header
  customer: Customer
  lookups: Lookups
  context: ComputedRef<PriceContext>
  cart: Cart
  prices: SkuPrices
  promotions: Promotions
  cartPrices: CartPrices
}
