import type { SaleMember } from '../member'
import type { Vouchers } from '../settlement/vouchers'
import type { SkuPopup } from '../skuPopup'
import type { Priced } from './priced'

/** With who buys, what they have brought, and the goods that they are looking at. */
export interface Served extends Priced {
  member: SaleMember
  vouchers: Vouchers
  skuPopup: SkuPopup
}
