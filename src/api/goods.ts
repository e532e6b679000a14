import type { CategoryRow } from '@/core/base/categoryTree'
import type { Amount } from '@/core/base/money'
import type { CustomPrice, PriceRow } from '@/core/trade/priceRows'
import type { PriceType } from '@/core/trade/priceTypes'
import type { AttributeRow } from './attributes'
import type { CompanyConfig, Shop } from './company'
import type {
  Listed,
  Id,
  NameCheck,
  OptionListPage,
  PageQuery,
  ReplyWith,
  RowsPage,
  SearchQuery,
  ServerReply
} from './replies'
import { as, cachedPost, type Extra, get, post, write } from './rows'

export type { CustomPrice, PriceType }

/** What every row about goods has; ids of several colours or sizes are one text, separated by commas. */
interface GoodsText {
  goodsSn: string
  name: string
  barCode?: string
  imagine?: string
}

/** One style in grids and searches. */
export interface GoodsRow extends GoodsText {
  id: Id
  goodId?: Id
  goodsId?: Id
  /** Some searches call name and picture so. */
  goodsName?: string
  goodName?: string
  imgUrl?: string
  goodsImg?: string
  skuImgUrl?: string
  categoryId?: Id
  categoryName?: string
  colorIds?: string
  sizeIds?: string
  /** Without those hidden for these goods. */
  colorIdNoHiddens?: string
  sizeIdNoHiddens?: string
  /** In searches for SKUs. */
  colorId?: Id
  sizeId?: Id
  colorName?: string
  sizeName?: string
  skuBarCode?: string
  /** Of the SKU whose barcode was searched for. */
  skuColorId?: Id
  skuSizeId?: Id
  skuColorName?: string
  skuSizeName?: string
  /** 1: the SKU's own price is in force. */
  enableSkuPrice?: number | string | boolean | null
  retailPrice?: Amount
  skuRetailPrice?: Amount
  factoryPrice?: Amount
  retailPriceArea?: Amount
  supplierName?: string
  number?: number | null
  currentNumber?: number | null
  availableNumber?: number | null
  warnNumberLow?: number | null
  warnNumberTop?: number | null
}

/** One colour and size of a style in the goods list. */
export interface SkuStockRow {
  goodsId: Id
  goodsSn: string
  goodsName: string
  barCode?: string
  colorName?: string
  sizeName?: string
  imagine?: string
  factoryPrice?: Amount
  retailPriceArea?: Amount
  /** The SKU's own, in force while enableSkuPrice is 1. */
  retailPrice?: Amount
  enableSkuPrice?: number
  number?: number | null
  warnNumberLow?: number | null
  warnNumberTop?: number | null
}

/** The goods record. An edited one goes back whole, with the fields that only the backend knows. */
export interface GoodsVO {
  id?: Id
  name: string
  goodsSn: string
  barCode?: string
  factoryPrice?: Amount
  retailPriceArea?: Amount
  tradePrice?: Amount
  categoryId?: Id
  colorIds?: string
  sizeIds?: string
  /** The unit's name. */
  unit?: string
  supplierId?: Id | null
  blandId?: Id
  materialId?: Id
  styleId?: Id
  seasonId?: Id
  /** Both empty: no stock warning. */
  warnNumberTop?: number | string | null
  warnNumberLow?: number | string | null
  imgUrl?: string
  showOrder?: number
  isOnSale?: number
  sex?: number
  packetNumber?: number
}

export interface GoodsSku {
  id?: Id
  goodId?: Id
  colorId: Id
  colorName?: string
  sizeId: Id
  sizeName?: string
  /** Codes of the colour and the size, for bar codes that are made of them. */
  colorCode?: string
  sizeCode?: string
  skuBarCode?: string
  skuSn?: string
}

export interface GoodsDetail {
  goodsVO: GoodsVO
  blandVO: AttributeRow | null
  materialVO: AttributeRow | null
  styleVO: AttributeRow | null
  seasonVO: AttributeRow | null
  goodsSkuList: Listed<GoodsSku>
  /** isHidden 1: not offered for these goods any more. */
  goodsColorList: Listed<{ colorId: Id; colorName: string; isHidden?: number }>
  goodsSizeList: Listed<{ sizeId: Id; sizeName: string; isHidden?: number }>
}

/** Five JSON texts: the goods record, pictures, SKUs with codes of their own, first stock. */
export interface GoodsSavePayload {
  goodModel: string
  previewImg: string
  imgs: string
  skuModelList: string
  goodsStoredList: string
}

/** Stock of one SKU in one warehouse. */
export interface GoodsStockRecord {
  storehouseId: Id
  storehouseName?: string
  colorId: Id
  colorName?: string
  sizeId: Id
  sizeName?: string
  number: number | null
  availableNumber?: number | null
}

/** The same, found by serialNo: warehouse, article number, colour and size, joined by "-". */
export interface StockCountRow {
  serialNo: string
  goodsSn?: string
  colorId?: Id
  sizeId?: Id
  number: number | null
  availableNumber?: number | null
}

/** What the goods list can be narrowed down by. */
export interface GoodsListQuery extends PageQuery {
  storehouseId?: Id
  categoryId?: Id
  blandId?: Id
  styleId?: Id
  materialId?: Id
  seasonId?: Id
  year?: Id
  existsNumber?: number | string
  operator?: number | string
  warnNumber?: number
  isOnSale?: number
  goodsName?: string
  goodsSn?: string
  barCode?: string
  skuSn?: string
  skuBarCode?: string
  /** 0: colours and sizes hidden for their goods are left out. */
  colorSizeHidden?: 0
  minNumber?: number | ''
  maxNumber?: number | ''
  zeroNumber?: number
  unit?: string
  supplierId?: Id
  colorId?: Id
  sizeId?: Id
  sex?: ''
  hasPic?: ''
  wechatShopOnsaleStatus?: ''
}

export interface LabelGoodsQuery extends GoodsListQuery {
  /** One style alone. */
  id?: Id
  goodsId?: Id
  lstGoodsSn?: string[]
  name?: string
  categoryIdsStr?: Id
  specs?: string
  /** 1: those without a bar code are left out. */
  existsBarcode?: number
  /** The shop whose prices the labels will carry. */
  storeId?: Id
  /** "2": one row for each SKU. */
  listModel?: number | string
  _search?: boolean
}

export interface GoodsPicture {
  /** Of the picture's place among those of the goods. */
  id: Id
  /** Of the picture in the company's library. */
  imgId?: Id
  imgUrl: string
  /** 1 for the main picture. */
  type?: number | null
}

/** A picture or video of the company's library. */
export interface MediaRow {
  sourceId: Id
  titleImgUrl?: string
  imgUrl?: string
  url?: string
  type?: string
}

export interface BarcodeConfig {
  /** 1: generated codes are on. */
  status?: number
  /** 1: one code for the goods, 2: one for each SKU. */
  barcodeItem?: number
  /** What a SKU's code is made of: 1 the codes of goods, colour and size, 2 its article number, 3 the next free number. */
  skuBarcodeRuleType?: number | string
  /** The last number that the company may use begins with it. */
  factoryCode?: number | string | null
}
export interface NextBarcode {
  nextBarcode: string
  barcodeConfig?: BarcodeConfig | null
}

/** What is known about a barcode beyond this company. */
export interface BarcodeInfo {
  img?: string
  goodName?: string
  barcode?: string
  brand?: string
  spec?: string
  price?: Amount
}

/** Goods or a SKU with its prices. */
export interface MultiPriceRow extends GoodsText, Omit<PriceRow, 'goodsSn'> {
  id?: Id
  goodId?: Id
  goodsId?: Id
  colorName?: string
  sizeName?: string
  retailPriceArea?: Amount
  retailPriceFactory?: Amount
  tradePrice?: Amount
  factoryPrice?: Amount
  number?: number | null
}

export interface MultiPriceQuery extends PageQuery {
  categoryIdsStr?: string
  blandId?: Id
  colorIds?: string
  sizeIds?: string
  styleId?: Id
  materialId?: Id
  unit?: string
  seasonId?: Id
  /** The search text stands in each of these four. */
  goodsSn?: string
  barCode?: string
  skuSn?: string
  name?: string
  storeId?: Id
  clientItem?: Id
  isOnSale?: number
  remark?: string
  year?: Id
  rangesId?: Id
  hasPic?: string
}

export interface LabelGoodsRow extends GoodsText {
  id?: Id
  goodId?: Id
  goodsId?: Id
  colorId?: Id
  sizeId?: Id
  colorName?: string
  sizeName?: string
  skuBarCode?: string
  currentNumber?: number | null
  updateTime?: number
  skuImgUrl?: string
}

export interface StockMovement {
  updateTime: number
  businessSn: string
  businessItem: string
  storehouseName: string
  number: number
  numberStored: number
}

export interface StockMovementQuery extends PageQuery {
  goodsSn: string
  storehouseIds?: Id[]
  updateTimeBegin?: number
  updateTimeEnd?: number
}

/** What searches for goods can be narrowed down by. */
export interface GoodsNarrowing {
  storehouseId?: Id
  categoryIdsStr?: string
  blandId?: Id
  styleId?: Id
  materialId?: Id
  seasonId?: Id
  year?: Id
  /** The unit's name. */
  unit?: Id
  supplierId?: Id
}

export interface GoodsSearch
  extends
    SearchQuery,
    GoodsNarrowing,
    Pick<GoodsListQuery, 'operator' | 'isOnSale' | 'warnNumber' | 'zeroNumber' | 'colorSizeHidden'> {
  /** The same as styleId and year. */
  patternId?: Id
  yearId?: Id
  orderType?: string
  /** Goods that these shops may sell. */
  visibleStoreIdList?: Id[]
}

export interface Category extends CategoryRow {
  /** The id above; empty at the top. */
  parent?: Id | null
  level?: number
  /** There are categories below this one. */
  expanded?: boolean
  count?: number
  isLeaf?: boolean | number | string
}

export interface PriceTypeQuery {
  applySaleStatus?: 1
  typeList?: number[]
  status?: 1
}

const GOODS = '/admin/inner/goods/'
const STOREHOUSE = '/admin/inner/storehouse/'

export const getGoodsSkuRetailList = post<RowsPage<SkuStockRow>, GoodsListQuery>(
  `${STOREHOUSE}getGoodsSkuRetailListJSON.ac`,
  as.query
)
export const getGoodsSkuRetailListSum = post<ServerReply<{ skuCount: number; totalNumber: number }>, GoodsListQuery>(
  `${STOREHOUSE}getGoodsSkuRetailListSum.ac`,
  as.query
)
export const getGoodsWithStoredList = post<RowsPage<GoodsRow>, GoodsListQuery>(
  `${GOODS}getGoodsWithStoredList.ac`,
  as.form
)
export const getGoodsSkuJsonById = post<ReplyWith<GoodsDetail>, { id: Id }>(`${GOODS}getGoodsSkuJsonById.ac`, as.query)
export const insertGoodsSku = write<ServerReply<GoodsVO>, GoodsSavePayload>(`${GOODS}goodsSkuInsert.ac`, as.form)
export const updateGoodsSku = write<ServerReply<GoodsVO>, GoodsSavePayload>(`${GOODS}goodsSkuUpdate.ac`, as.form)
/** All in one form; the register's panel asks in its own way. */
export const searchGoodsForApp = post<ServerReply<OptionListPage<GoodsRow>>, GoodsSearch>(
  `${GOODS}v2/searchGoodsForApp.ac`,
  as.form
)
export const getGoodsBusinessInfo = post<
  { resultCode: number; resultObject?: { supplierName?: string } },
  { goodsSn: string }
>('/report/goods/info/getGoodsBusinessInfo.ac', as.body, { base: 'cloudServer' })
export const getGoodsListForPrintBarcode = post<ServerReply<RowsPage<LabelGoodsRow>>, LabelGoodsQuery>(
  `${GOODS}getGoodsListForPrintBarcode.ac`,
  as.repeatingQuery
)

export const getGoodsStoredCountInfo = post<GoodsStockRecord[], { goodsSn: string; storehouseId?: Id }>(
  `${STOREHOUSE}getGoodsStoredCountInfo.ac`,
  as.queryBody
)
/** JSON text of the SKUs, each with its warehouse. */
export const getGoodsListStoredCount = post<StockCountRow[], { goodsList: string }>(
  `${STOREHOUSE}getGoodsListStoredCount.ac`,
  as.form
)
export const getGoodsStoredRecordListNew = post<RowsPage<StockMovement>, StockMovementQuery>(
  `${STOREHOUSE}record/goodsStoredRecordListJSONNew.ac`,
  as.bodyAndPage
)

/** The goods that have this article number already, if any. */
export const getGoodsInfoByGoodsSn = get<ServerReply<GoodsVO>, { goodsSn: string }>(
  `${GOODS}getGoodsInfoByGoodsSn.ac`,
  as.query
)
export const generateOneGoodsSn = post<ServerReply<{ nextGoodsSn: string }>>(`${GOODS}generateOneGoodsSn.ac`)
export const getRetailNextBarcode = post<ServerReply<NextBarcode>>(
  '/admin/system/barcodeconfig/getRetailNextBarcode.ac'
)
export const getNextSkuBarcode = post<ServerReply<NextBarcode>>('/admin/system/barcodeconfig/getNextSkuBarcode.ac')
export const getBarcodeInfo = get<ServerReply<BarcodeInfo>, string>(`${GOODS}getBarcodeInfo.ac`, as.value('barcode'))
/** The company's settings, fresh for one use of the goods screens. */
export const getGoodsCompanyConfig = get<ServerReply<CompanyConfig>>(
  '/admin/system/companyConfig/getCompanyConfigJson.ac'
)

export const getGoodsMedias = post<ReplyWith<{ goodsAlbumList: Listed<GoodsPicture> }>, { goodsId: Id }>(
  `${GOODS}goodsMedias.ac`,
  as.query
)
export const setPreviewImg = write<ServerReply, { goodId: Id; imgId: Id; imgUrl?: string }>(
  `${GOODS}album/setPreviewImg.ac`,
  as.form
)
export const getMediaList = post<RowsPage<MediaRow>, { page: number }>('/file/media/selectMediaList.ac', as.queryBody)
export const relateAlbum = write<ServerReply<{ id: Id }>, { goodsId: Id; imgId: Id }>(
  `${GOODS}album/relateAlbum.ac`,
  as.query
)
export const deleteAlbumRelate = write<ServerReply, { albumId: Id }>(`${GOODS}album/deleteRelate.ac`, as.query)

export const getMultiPriceGoodsList = post<ServerReply<RowsPage<MultiPriceRow>>, MultiPriceQuery>(
  `${GOODS}multiPriceGoodsList.ac`,
  as.form
)
export const getMultiPriceSkuList = post<ServerReply<RowsPage<MultiPriceRow>>, MultiPriceQuery>(
  `${GOODS}multiPriceSkuList.ac`,
  as.form
)
export const getComStoreList = get<
  RowsPage<Shop>,
  SearchQuery & { queryAll?: boolean; filterStorePriceView?: 1; 'storeStatusList[0]'?: 1 }
>('/admin/comstore/comStoreListJSON.ac', as.query)
export const getStorePriceStrategyList = post<ServerReply<{ records: number }>, PageQuery, { status: 1 }>(
  `${GOODS}storePriceStrategy/storePriceStrategyList.ac`,
  as.queryBody
)

export const getGoodsCategoryList = cachedPost<{ rows: Category[] }>(`${GOODS}category/categoryListJSON.ac`, as.form)
export const saveCategory = write<ServerReply, Partial<Category>>(`${GOODS}category/categorySaveOrUpdate.ac`, as.body)
export const checkCategoryNameUnique = post<NameCheck, { value: string }>(
  `${GOODS}category/categoryNameIsUnique.ac`,
  as.query
)
/** Whether the category may stand under that one: 0 is the top, categoryId is empty for a new one. */
export const validateCategoryPid = post<NameCheck, { value: string; parentCategoryId: Id; categoryId: Id }>(
  `${GOODS}category/categoryPidValidate.ac`,
  as.query
)
export const deleteCategory = write<ServerReply, { id: Id }>(`${GOODS}category/categoryDelete.ac`, as.query)
/** Positions among its neighbours, from 0. */
export const updateCategoryShowOrder = write<ServerReply, Partial<Category> & { usedSort: number; newSort: number }>(
  `${GOODS}category/updateCategoryShowOrder.ac`,
  as.body
)

export const queryPriceTypeList = (query: PriceTypeQuery = {}, extra?: Extra) =>
  post<ServerReply<PriceType[] | { rows?: PriceType[]; list?: PriceType[] }>>(
    `${GOODS}priceType/queryPriceTypeList.ac`,
    as.body
  )(query, extra)
