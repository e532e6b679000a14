import type { GoodsRow } from '@/api/goods'
import type { Id } from '@/core/base/ids'
import { isGiven } from '@/core/base/money'
import { getListPictureUrl } from '@/core/base/pictures'
import type { SkuIds, ScannedStock, StockedWarehouse } from './scanStock'

export type SkuStockMode = 'sku' | 'all'

/** With the name and the picture to show, empty texts where there are none. */
export type FoundGoods = GoodsRow & { goodsName: string; imageURL: string }

/** The first list in the reply, whatever this search calls it. */
export function goodsFound(reply: object): FoundGoods[] {
  const parts = [(reply as { object?: object }).object, reply] as (Record<string, FoundGoods[]> | undefined)[]
  const lists = parts.flatMap((part) => [part?.optionList, part?.rows, part?.list])
  return (lists.find(Array.isArray) ?? []).map((goods) => ({
    ...goods,
    goodsName: goods.name || goods.goodsName || goods.goodName || '',
    imageURL:
      getListPictureUrl(goods.imagine || goods.imgUrl || goods.goodsImg || goods.skuImgUrl || goods.imageURL) ?? ''
  }))
}

/** All that the popup shows of a lookup. */
export interface ScanPopupState {
  visible: boolean
  loading: boolean
  /** What the code has found; the first is shown. */
  goodsList: FoundGoods[]
  /** None while the stock is on its way; without a number it isn't known. */
  stockInfo?: { number?: number; list: ScannedStock[] }
  barcode: string
  notFound: boolean
  albumImages: string[]
  /** The SKU on whose label the code stands. */
  highlightColorId?: Id
  highlightSizeId?: Id
  stockRawList: ScannedStock[]
  storehouseOptions: StockedWarehouse[]
  selectedStorehouseId?: Id
  mergeStock: boolean
  skuStockMode: SkuStockMode
  autoStorehouseTip: string
  stockLoadFailed: boolean
  stockErrorMessage: string
  searchLoadFailed: boolean
  searchErrorMessage: string
}
export const noResult = (): ScanPopupState => ({
  visible: false,
  loading: false,
  goodsList: [],
  stockInfo: undefined,
  barcode: '',
  notFound: false,
  albumImages: [],
  highlightColorId: undefined,
  highlightSizeId: undefined,
  stockRawList: [],
  storehouseOptions: [],
  selectedStorehouseId: undefined,
  mergeStock: false,
  skuStockMode: 'sku',
  autoStorehouseTip: '',
  stockLoadFailed: false,
  stockErrorMessage: '',
  searchLoadFailed: false,
  searchErrorMessage: ''
})

export const scannedSku = ({
  highlightColorId: colorId,
  highlightSizeId: sizeId
}: ScanPopupState): SkuIds | undefined => (isGiven(colorId) && isGiven(sizeId) ? { colorId, sizeId } : undefined)
