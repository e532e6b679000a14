import type { Amount } from '@/core/base/money'
import type { FreeLine } from '@/core/trade/returnGoods'

/** A line as the editors show it. All else that was known of the goods goes along. */
export interface NamedLine extends FreeLine {
  goodsName?: string
  colorName?: string
  sizeName?: string
  retailPriceArea?: Amount
  clientItemPrice?: Amount
  storePrice?: Amount
}
