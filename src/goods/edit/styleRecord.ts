import { cloneDeep, mapValues, sum, uniq } from 'es-toolkit'
import type { GoodsPicture, GoodsVO } from '@/api/goods'
import type { Id } from '@/api/replies'
import type { MaybeId } from '@/core/base/ids'
import { isGiven } from '@/core/base/money'
import { findShade, KINDS, type KindName, type Shade } from '@/widgets/colorSize/kinds'
import type { CodedSku, MadeCode } from './barcodes'
import type { Chosen, GoodsDetailForm, GoodsEditProps, HideMap } from './goodsForm'

/** First stock: by warehouse, colour and size. "" and nothing at all are no stock; 0 is counted and none. */
export type StockGrids = Record<string, Record<string, Record<string, number | ''>>>

export interface StylePicture extends Partial<GoodsPicture> {
  titleImgUrl?: string
  /** The small one. */
  zipUrl?: string | null
}

/** What goods are described with besides their own fields, and the field that holds its id. */
export const ATTRIBUTES = {
  blandVO: 'blandId',
  supplierVO: 'supplierId',
  materialVO: 'materialId',
  styleVO: 'styleId',
  seasonVO: 'seasonId'
} as const
type Attribute = keyof typeof ATTRIBUTES | 'UnitVo' | 'categoryobj'

/** One style as it is edited: made here, changed by the forms, saved by savePayload. */
export interface StyleRecord extends Record<Attribute, Chosen> {
  goodsVO: GoodsVO
  /** The style's colours, those that are stopped for it too. */
  colorData: Shade[]
  sizeData: Shade[]
  colorCanHideMap: HideMap
  sizeCanHideMap: HideMap
  goodsSkuList: CodedSku[]
  /** The goods' own bar code, and their number, as long as nobody has typed another. */
  made?: MadeCode
  madeNumber?: string
  submitGoodsStoredMap: StockGrids
  imgList: StylePicture[]
  /** Whether its stock is watched. */
  hasLimits: boolean
  /** New goods were sent under this number, and nobody has answered. */
  sentAs?: string
}

const defaultShade = (kind: KindName) =>
  KINDS[kind]
    .inUse()
    .filter(({ isDefault }) => isDefault === 1)
    .slice(0, 1)

export const newStyle = (): StyleRecord => ({
  goodsVO: { name: '', goodsSn: '', barCode: '', factoryPrice: 0, retailPriceArea: 0, tradePrice: 0 },
  categoryobj: { id: -1, name: '未分类' },
  blandVO: {},
  supplierVO: {},
  materialVO: {},
  styleVO: {},
  seasonVO: {},
  UnitVo: {},
  colorData: defaultShade('color'),
  sizeData: defaultShade('size'),
  colorCanHideMap: {},
  sizeCanHideMap: {},
  goodsSkuList: [],
  submitGoodsStoredMap: {},
  imgList: [],
  hasLimits: true
})

const idsIn = (text?: string) =>
  String(text ?? '')
    .split(',')
    .filter(Boolean)

/** All that the goods have, in their order: also what the lists of this device don't know, so that nothing gets lost. */
function shadesOf(kind: KindName, ids: Id[], given: Shade[] = [], skus: CodedSku[] = []) {
  return uniq(ids.map(String)).map((id): Shade => {
    const known = given.find((row) => String(row.id) === id) ?? findShade(kind, id)
    const sku = skus.find((row) => String(row[`${kind}Id`]) === id)
    return known ?? { id: sku?.[`${kind}Id`] ?? id, name: sku?.[`${kind}Name`] ?? '' }
  })
}

/** Saved goods. What the detail couldn't find the record of keeps its id. */
export function savedStyle(given: GoodsEditProps): StyleRecord {
  const { goodsVO: loaded, ...records }: GoodsDetailForm = given.form ?? { goodsVO: newStyle().goodsVO }
  const { categoryobj, ...goodsVO } = loaded
  const { goodsSkuList = [], originalColorIds = [], originalSizeIds = [] } = given
  const kept = (record: Chosen | null | undefined, id: MaybeId): Chosen =>
    isGiven(record?.id) ? record! : isGiven(id) ? { id } : {}
  return cloneDeep({
    goodsVO,
    categoryobj: kept(categoryobj, goodsVO.categoryId),
    ...mapValues(ATTRIBUTES, (field, name) => kept(records[name], goodsVO[field])),
    UnitVo: records.UnitVo?.name ? records.UnitVo : goodsVO.unit ? { name: goodsVO.unit } : {},
    colorData: shadesOf('color', [...idsIn(goodsVO.colorIds), ...originalColorIds], given.colorList, goodsSkuList),
    sizeData: shadesOf('size', [...idsIn(goodsVO.sizeIds), ...originalSizeIds], given.sizeList, goodsSkuList),
    colorCanHideMap: given.colorCanHideMap ?? {},
    sizeCanHideMap: given.sizeCanHideMap ?? {},
    goodsSkuList,
    submitGoodsStoredMap: {},
    imgList: given.imgArr ?? [],
    hasLimits: goodsVO.warnNumberLow != null || goodsVO.warnNumberTop != null
  })
}

export const enabledColors = ({ colorData, colorCanHideMap }: StyleRecord) =>
  colorData.filter(({ id }) => colorCanHideMap[id] !== false)
export const enabledSizes = ({ sizeData, sizeCanHideMap }: StyleRecord) =>
  sizeData.filter(({ id }) => sizeCanHideMap[id] !== false)

export const placeOf = ({ colorId, sizeId }: Pick<CodedSku, 'colorId' | 'sizeId'>) => `${colorId}-${sizeId}`

/**
 * One for each colour and size in use; those that were there keep their codes, and so do those that come back, unless
 * somebody else has got them meanwhile.
 */
export function skusOf(style: StyleRecord, takenOff: ReadonlyMap<string, CodedSku> = new Map()): CodedSku[] {
  const before = new Map(style.goodsSkuList.map((sku) => [placeOf(sku), sku]))
  const codes = new Set([style.goodsVO.barCode, ...style.goodsSkuList.map(({ skuBarCode }) => skuBarCode)])
  function held(place: string) {
    const back = takenOff.get(place)
    return before.get(place) ?? (back && codes.has(back.skuBarCode) ? { ...back, skuBarCode: '' } : back)
  }
  return enabledColors(style).flatMap((color) =>
    enabledSizes(style).map((size) => ({
      ...held(placeOf({ colorId: color.id, sizeId: size.id })),
      colorId: color.id,
      sizeId: size.id,
      colorName: color.name,
      sizeName: size.name,
      colorCode: color.code,
      sizeCode: size.code
    }))
  )
}

/** Pieces in one warehouse: of what is there, not of what was typed for a colour or size that has been taken off since. */
export const stockIn = (grids: StockGrids, storehouseId: Id, colors: Shade[], sizes: Shade[]) =>
  sum(colors.flatMap((color) => sizes.map((size) => Number(grids[storehouseId]?.[color.id]?.[size.id]) || 0)))
