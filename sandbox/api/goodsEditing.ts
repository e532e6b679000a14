import type {
  BarcodeConfig,
  BarcodeInfo,
  GoodsPicture,
  GoodsSavePayload,
  GoodsSku,
  GoodsVO
} from '../../src/api/goods.ts'
import { needs, ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { library } from './images.ts'
import { refuse } from '../refusal.ts'
import { withCheckDigit } from '../shop/assortment.ts'
import { countStock } from '../shop/books.ts'
import { nextId } from '../shop/papers.ts'
import { findGoods } from '../shop/ranges.ts'
import type { Goods, Shop } from '../shop/types.ts'
import { warehouseKey } from '../shop/warehouses.ts'

/* Goods are made and changed. */

const GOODS = '/admin/inner/goods/'

/** Bar codes that other companies know. */
const KNOWN: BarcodeInfo[] = [
  {
    barcode: '6920000000014',
    goodName: '法兰绒格子衬衫',
    brand: '山野',
    spec: '均码',
    price: 169,
    img: 'shirt-8a2f3c'
  },
  { barcode: '6920000000021', goodName: '加绒运动裤', brand: '山野', spec: 'M', price: 139, img: 'trousers-2b2b2e' },
  { barcode: '6920000000038', goodName: '帆布腰带', brand: '', spec: '', price: 39, img: '' }
]

const skuIds = (goods: Goods, kind: 'colorId' | 'sizeId') => new Set(goods.skus.map((sku) => Number(sku[kind])))
const wasMoved = (shop: Shop, goodsSn: string, kind: 'colorId' | 'sizeId', id: unknown) =>
  shop.movements.some((movement) => movement.goodsSn === goodsSn && movement[kind] === Number(id))
const numbers = (ids: unknown) => String(ids).split(',').filter(Boolean).map(Number)

/** What has been in stock can't leave the goods: it is hidden. */
function withHidden(shop: Shop, goods: Goods, kind: 'colorId' | 'sizeId', wanted: number[]) {
  const hidden = [...skuIds(goods, kind)].filter(
    (id) => !wanted.includes(id) && wasMoved(shop, goods.goodsSn, kind, id)
  )
  return { all: [...wanted, ...hidden], hidden }
}

function save(shop: Shop, goods: Goods, form: GoodsSavePayload) {
  const { colorIds, sizeIds, ...fields } = JSON.parse(form.goodModel) as GoodsVO
  const coded = JSON.parse(form.skuModelList) as GoodsSku[]
  const pictures = JSON.parse(form.imgs) as GoodsPicture[]
  const main = JSON.parse(form.previewImg) as Partial<GoodsPicture>
  const colors = withHidden(shop, goods, 'colorId', numbers(colorIds))
  const sizes = withHidden(shop, goods, 'sizeId', numbers(sizeIds))
  const nameOf = (list: { id: number; name: string }[], id: number) => list.find((row) => row.id === id)?.name
  const isSku = (colorId: number, sizeId: number) => (sku: GoodsSku) =>
    Number(sku.colorId) === colorId && Number(sku.sizeId) === sizeId
  Object.assign(goods, fields, {
    id: goods.id,
    categoryId: Number(fields.categoryId || -1),
    colorIds: colors.all.join(),
    sizeIds: sizes.all.join(),
    hiddenColors: colors.hidden,
    hiddenSizes: sizes.hidden,
    pictures: pictures.map(({ imgId, imgUrl }) => ({
      id: goods.pictures.find((one) => one.imgId === imgId)?.id ?? nextId(shop),
      imgId,
      imgUrl,
      type: imgUrl === main.imgUrl ? 1 : 2
    })),
    skus: colors.all.flatMap((colorId) =>
      sizes.all.map((sizeId) => {
        const { skuBarCode, skuSn } = coded.find(isSku(colorId, sizeId)) ?? {}
        return {
          id: goods.skus.find(isSku(colorId, sizeId))?.id ?? nextId(shop),
          goodId: goods.id,
          colorId,
          colorName: nameOf(shop.colors, colorId),
          sizeId,
          sizeName: nameOf(shop.sizes, sizeId),
          skuBarCode,
          skuSn
        }
      })
    )
  })
  return ok(goods as GoodsVO)
}

const blank = (shop: Shop): Goods => ({
  id: nextId(shop),
  name: '',
  goodsSn: '',
  skus: [],
  pictures: [],
  hiddenColors: [],
  hiddenSizes: [],
  createTime: Date.now()
})

interface FirstStock {
  storehouseId: number
  colorId: number
  sizeId: number
  number: number | string
}
function book({ shop, user }: Call<unknown>, { goodsSn }: Goods, stored: FirstStock[]) {
  for (const id of new Set(stored.map(({ storehouseId }) => storehouseId))) {
    const lines = stored.filter(({ storehouseId }) => storehouseId === id)
    countStock(shop, {
      kind: 'stocktake',
      warehouse: warehouseKey(shop, id),
      whole: false,
      userId: user.id,
      lines: lines.map(({ colorId, sizeId, number }) => ({ goodsSn, colorId, sizeId, counted: Number(number) }))
    })
  }
}

const RULES: BarcodeConfig = { status: 1, barcodeItem: 1, skuBarcodeRuleType: 3, factoryCode: null }
/** The company's own codes begin with 20. */
function nextBarcode({ goods }: Shop) {
  const own = goods
    .flatMap(({ barCode, skus }) => [barCode, ...skus.map(({ skuBarCode }) => skuBarCode)])
    .filter((code) => /^20\d{11}$/.test(code ?? ''))
    .map((code) => Number(code!.slice(0, -1)))
  return withCheckDigit(String(Math.max(200_000_000_000, ...own) + 1))
}

const mayHide = ({ shop, body }: Call<{ goodsSn: string }>, kind: 'colorId' | 'sizeId', id: unknown) =>
  !wasMoved(shop, body.goodsSn, kind, id)

const album = (shop: Shop, id: unknown) =>
  shop.goods.find(({ pictures }) => pictures.some((picture) => Number(picture.id) === Number(id)))

export const goodsEditing: Endpoints = {
  [`${GOODS}goodsSkuInsert.ac`]: answers('insertGoodsSku', (call: Call<GoodsSavePayload>) => {
    const { shop, body } = call
    const goods = blank(shop)
    if (findGoods(shop, (JSON.parse(body.goodModel) as GoodsVO).goodsSn)) refuse('货号已存在')
    const reply = save(shop, goods, body)
    shop.goods.unshift(goods)
    book(call, goods, JSON.parse(body.goodsStoredList) as FirstStock[])
    return reply
  }),
  [`${GOODS}goodsSkuUpdate.ac`]: needs(
    'goodsManEdit',
    answers('updateGoodsSku', ({ shop, body }: Call<GoodsSavePayload>) => {
      const { id } = JSON.parse(body.goodModel) as GoodsVO
      return save(shop, shop.goods.find((goods) => goods.id === Number(id)) ?? refuse('商品不存在'), body)
    })
  ),
  [`${GOODS}getGoodsInfoByGoodsSn.ac`]: answers('getGoodsInfoByGoodsSn', ({ shop, query }: Call) =>
    ok(findGoods(shop, query.goodsSn ?? '') as GoodsVO | undefined)
  ),
  [`${GOODS}generateOneGoodsSn.ac`]: answers('generateOneGoodsSn', ({ shop }: Call) => {
    const rule = { prefix: '', length: 5, ...JSON.parse(shop.settings.goodsSngennerator ?? '{}') }
    const { prefix, length } = rule as { prefix: string; length: number }
    const taken = shop.goods.map(({ goodsSn }) =>
      goodsSn.startsWith(prefix) ? Number(goodsSn.slice(prefix.length)) : 0
    )
    return ok({
      nextGoodsSn: prefix + String(Math.max(0, ...taken.filter(Number.isInteger)) + 1).padStart(length, '0')
    })
  }),
  '/admin/system/barcodeconfig/getRetailNextBarcode.ac': answers('getRetailNextBarcode', ({ shop }: Call) =>
    ok({ nextBarcode: nextBarcode(shop), barcodeConfig: RULES })
  ),
  '/admin/system/barcodeconfig/getNextSkuBarcode.ac': answers('getNextSkuBarcode', ({ shop }: Call) =>
    ok({ nextBarcode: nextBarcode(shop), barcodeConfig: RULES })
  ),
  [`${GOODS}getBarcodeInfo.ac`]: answers('getBarcodeInfo', ({ query }: Call) => {
    const known = KNOWN.find(({ barcode: code }) => code === query.barcode)
    return ok(known && { ...known, img: known.img && `/sandbox/pictures/${known.img}.svg` })
  }),
  [`${GOODS}checkColorHide.ac`]: answers(
    'checkColorHide',
    (call: Call<{ goodsSn: string; colorList: { id: number }[] }>) =>
      ok({ properties: call.body.colorList.map(({ id }) => ({ colorId: id, canHide: mayHide(call, 'colorId', id) })) })
  ),
  [`${GOODS}checkSizeHide.ac`]: answers(
    'checkSizeHide',
    (call: Call<{ goodsSn: string; sizeList: { id: number }[] }>) =>
      ok({ properties: call.body.sizeList.map(({ id }) => ({ sizeId: id, canHide: mayHide(call, 'sizeId', id) })) })
  ),

  [`${GOODS}album/relateAlbum.ac`]: answers('relateAlbum', ({ shop, query }: Call) => {
    const goods = shop.goods.find(({ id }) => id === Number(query.goodsId)) ?? refuse('商品不存在')
    const id = nextId(shop)
    const imgId = Number(query.imgId)
    const picture = library(shop).find(({ sourceId }) => sourceId === imgId) ?? refuse('图片不存在')
    goods.pictures.push({ id, imgId, imgUrl: picture.titleImgUrl!, type: 2 })
    return ok({ id })
  }),
  [`${GOODS}album/deleteRelate.ac`]: answers('deleteAlbumRelate', ({ shop, query }: Call) => {
    const goods = album(shop, query.albumId) ?? refuse('图片不存在')
    goods.pictures = goods.pictures.filter(({ id }) => Number(id) !== Number(query.albumId))
    return ok()
  }),
  [`${GOODS}album/setPreviewImg.ac`]: answers('setPreviewImg', ({ shop, body }: Call) => {
    const goods = shop.goods.find(({ id }) => id === Number(body.goodId)) ?? refuse('商品不存在')
    for (const picture of goods.pictures) picture.type = picture.imgUrl === body.imgUrl ? 1 : 2
    goods.imgUrl = body.imgUrl
    return ok()
  })
}
