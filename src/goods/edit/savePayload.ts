import { mapValues, omit } from 'es-toolkit'
import type { GoodsSavePayload } from '@/api/goods'
import type { Id } from '@/api/replies'
import { isGiven } from '@/core/base/money'
import type { CodedSku } from './barcodes'
import { ATTRIBUTES, enabledColors, enabledSizes, type StylePicture, type StyleRecord } from './styleRecord'

/** Which of its fields a form has besides name, codes, prices and category. */
export interface SaveOptions {
  /** Brand, supplier and the like, and the limits of stock. */
  hasDetails: boolean
  /** Of saved goods. */
  goodsId?: Id
  /** The warehouses in use, which get the first stock of new goods. */
  storehouseIds: Id[]
}

const addressOf = ({ imgUrl, titleImgUrl }: StylePicture) => imgUrl || titleImgUrl
const ids = (rows: { id: Id }[]) => rows.map(({ id }) => id).join()

function skuModel(sku: CodedSku, goodId?: Id) {
  const skuSn = sku.skuSn?.trim() || null
  return {
    ...omit(sku, ['made', 'awaitsCode']),
    skuBarCode: sku.skuBarCode?.trim(),
    skuSn,
    ...(goodId !== undefined && { goodId })
  }
}

export function savePayload(style: StyleRecord, { hasDetails, goodsId, storehouseIds }: SaveOptions): GoodsSavePayload {
  const { goodsVO, categoryobj, UnitVo, imgList, goodsSkuList, submitGoodsStoredMap: grids } = style
  const isNew = goodsId === undefined
  const colors = enabledColors(style)
  const sizes = enabledSizes(style)
  const main = imgList.find(({ type }) => type === 1) ?? imgList[0]

  const details = {
    ...Object.fromEntries(Object.values(mapValues(ATTRIBUTES, (field, name) => [field, style[name].id ?? '']))),
    unit: UnitVo.name ?? '',
    ...(!style.hasLimits && { warnNumberTop: '', warnNumberLow: '' })
  }
  const goodModel = {
    ...goodsVO,
    barCode: goodsVO.barCode?.trim() ?? '',
    tradePrice: Number(goodsVO.tradePrice) ? goodsVO.tradePrice : 0,
    categoryId: categoryobj.id ?? '',
    colorIds: ids(colors),
    sizeIds: ids(sizes),
    ...(hasDetails && details),
    ...(main && { imgUrl: addressOf(main) }),
    ...(isNew && { showOrder: 100, isOnSale: 1, sex: 0, packetNumber: 1 })
  }

  const stored = storehouseIds.flatMap((storehouseId) =>
    colors.flatMap(({ id: colorId }) =>
      sizes.map(({ id: sizeId }) => ({
        storehouseId,
        colorId,
        sizeId,
        number: grids[storehouseId]?.[colorId]?.[sizeId]
      }))
    )
  )
  return mapValues(
    {
      goodModel,
      previewImg: main ? { imgId: main.imgId, imgUrl: addressOf(main) } : {},
      imgs: imgList.map((picture, showOrder) => ({ imgId: picture.imgId, imgUrl: addressOf(picture), showOrder })),
      skuModelList: goodsSkuList
        .filter(({ skuBarCode, skuSn }) => skuBarCode || skuSn)
        .map((sku) => skuModel(sku, goodsId)),
      goodsStoredList: isNew ? stored.filter(({ number }) => isGiven(number)) : []
    },
    (part) => JSON.stringify(part)
  )
}
