import type { Id } from '@/core/base/ids'
import type { Amount } from '@/core/base/money'
import type { SkuKey, SkuPriceResult } from './types'

/** One colour and size as it was picked. How many there are stands under the name that its document has for it. */
interface PickedSkuEntry extends SkuKey, Partial<Omit<SkuPriceResult, 'retailPriceArea'>> {
  retailPriceArea?: Amount
  colorName?: string
  sizeName?: string
  /** The goods come in several colours or sizes. */
  multipleProp?: boolean
  factoryPrice?: Amount
  /** What the document's warehouse holds. */
  currentNumber?: number | string | null
  quantity?: number
  checkNumber?: number
  transferNumber?: number
}

/** One line for a document. All else that was known of the goods or of the document's own line goes along. */
export interface PickedGoodsLine extends PickedSkuEntry {
  id?: Id
  goodId?: Id
  name?: string
  goodsName?: string
  categoryName?: string
  supplierName?: string
  imagine?: string
  number?: number | string | null
  availableNumber?: number | string | null
  /** 1: the member's price and discount count for these goods; 2: they don't. */
  clientPointState?: number
  /** All that is picked of the same goods. */
  skuList?: PickedSkuEntry[]
}
