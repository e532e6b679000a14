import type { CustomerChoice } from '../customerChoice'
import type { Vouchers } from '../settlement/vouchers'
import type { SkuPopup } from '../skuPopup'
import type { Priced } from './priced'

/** With who buys, what they have brought, and the goods that they are looking at. */
export interface Served extends Priced {
  customerChoice: CustomerChoice
  vouchers: Vouchers
  skuPopup: SkuPopup
}
