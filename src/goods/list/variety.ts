import type { GoodsRow } from '@/api/goods'
import { hasSeveralSkus, usableColors, usableSizes } from '@/widgets/sku/skuOptions'

/** The size and colour of goods that come in one only. */
export function variety({ colorIds, sizeIds }: Pick<GoodsRow, 'colorIds' | 'sizeIds'>) {
  const goods = { colorIds, sizeIds }
  if (hasSeveralSkus(goods)) return '多规格'
  return `${usableSizes(goods)[0]?.name ?? ''}/${usableColors(goods)[0]?.name ?? ''}`
}
