import type { GoodsRow } from '@/api/goods'
import { varietyOf } from '@/widgets/sku/skuOptions'

/** Of all colours and sizes, those included that aren't sold any more. */
export const variety = ({ colorIds, sizeIds }: GoodsRow) => varietyOf({ colorIds, sizeIds })
