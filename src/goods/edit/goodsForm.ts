import type { AttributeRow, ColorRow, SizeRow } from '@/api/attributes'
import type { GoodsPicture, GoodsRow, GoodsSku, GoodsVO } from '@/api/goods'
import type { Id } from '@/api/replies'
import type { CategoryNode } from '@/core/base/categoryTree'

/** What has been chosen from a list: an empty record is no choice. */
export type Chosen = Partial<AttributeRow>

/** Goods as the detail knows them. The backend's records come whole and go back whole. */
export interface GoodsDetailForm {
  goodsVO: GoodsVO & { categoryobj?: Chosen }
  blandVO?: Chosen | null
  materialVO?: Chosen | null
  styleVO?: Chosen | null
  seasonVO?: Chosen | null
  UnitVo?: Chosen | null
  supplierVO?: Chosen | null
}

/** Id to false for each colour or size that is stopped for these goods. */
export type HideMap = Record<string, boolean>

export interface GoodsEditProps {
  /** The row that is edited; without one, new goods are made. The rest is about these goods, and ignored for new ones. */
  selectObj?: Pick<GoodsRow, 'goodsId'> | null
  form?: GoodsDetailForm
  imgArr?: GoodsPicture[]
  /** With those that are stopped, for these goods or for the whole company. */
  colorList?: ColorRow[]
  sizeList?: SizeRow[]
  colorCanHideMap?: HideMap
  sizeCanHideMap?: HideMap
  /** What the goods had when they were loaded. */
  originalColorIds?: Id[]
  originalSizeIds?: Id[]
  goodsSkuList?: GoodsSku[]
  categoryTreeList?: CategoryNode[]
  /** Opens with the stock warning limits. */
  toDetail?: boolean
}
