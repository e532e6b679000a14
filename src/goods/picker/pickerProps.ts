import type { Id } from '@/core/base/ids'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import type { PricedMember, SkuKey } from '@/core/trade/types'

/** What a document tells the goods picker about itself. */
export interface PickerProps {
  /** The document's lines, with which the picker begins. */
  selectionList?: readonly PickedGoodsLine[]
  /** The warehouse whose goods and stock are shown; without one, the user's own. */
  storehouseId?: Id
  /** The shop of that warehouse. */
  storeId?: Id | null
  /** The document's name for its quantities: "checkNumber", "transferNumber". */
  quantityAlias?: string
  /** The stock that counts: "availableNumber", "currentNumber" or "" for the plain one. */
  storedNumberJudgeWay?: string
  /** The retail price stands in place of the purchase price. */
  showRetailPrice?: boolean
  hideFactoryPrice?: boolean
  /** SKUs that may not be picked, and what is said when somebody tries. */
  disabledSelection?: readonly SkuKey[]
  disabledSelectionTips?: string
  /** Nothing that is out of stock, where the company sells no more than it has. */
  disableNegativeStore?: boolean
  /** Goods and stock are loaded anew at each opening: they are for every document now. */
  refreshGoodsList?: boolean
  /** The kind of document, for the goods search. */
  orderType?: string
  /** Hidden colours and sizes can be picked too. */
  notQueryHiddenColorSize?: boolean
  /** The most lines that the document takes; 0 for any number. */
  maxSelectionCount?: number
  /** Each SKU gets the price that this member pays in the shop of this warehouse. */
  enablePrice?: boolean
  clientDetail?: (PricedMember & { clientItemName?: string }) | null
  clientPointRule?: { discountState?: number } | null
  depot?: { val: Id; storeId?: Id | null } | null
}
