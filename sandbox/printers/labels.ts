import type { GoodsSku } from '../../src/api/goods.ts'
import type { LabelPrintRequest } from '../../src/api/printing.ts'
import type { LabelElement, LabelLayout } from '../../src/core/trade/labels/template.ts'
import { refuse } from '../refusal.ts'
import { attributes } from '../shop/goodsAttributes.ts'
import { priceFor } from '../shop/prices.ts'
import type { Price, Shop, User } from '../shop/types.ts'
import { CUSTOM_LABEL, labelTemplateInUse } from './templates.ts'

const DOTS = 8
type Entry = LabelPrintRequest['goodsInfos'][number]

/** That of the shop before the usual one, that of the SKU before that of its goods. */
function retailPrice(prices: Price[], sku: GoodsSku | undefined, storeId: number) {
  const one = { colorId: Number(sku?.colorId), sizeId: Number(sku?.sizeId) }
  const cases = [...(storeId ? [{ ...one, storeId }, { storeId }] : []), ...(sku ? [one] : [])]
  return cases.map((wanted) => priceFor(prices, wanted)).find((price) => price !== null)
}

/** What a label can say of a piece, by the keys of the label templates. */
function dataOf(shop: Shop, { goodsSn, colorId, sizeId }: Entry, storeId?: unknown): Record<string, unknown> {
  const goods = shop.goods.find((one) => one.goodsSn === goodsSn) ?? refuse(`找不到商品${goodsSn}`)
  const sku = goods.skus.find((one) => one.colorId === Number(colorId) && one.sizeId === Number(sizeId))
  const nameIn = (list: { id: number; name?: string }[], id: unknown) => list.find((row) => row.id === id)?.name
  const names = (field: 'colorName' | 'sizeName') => [...new Set(goods.skus.map((one) => one[field]))].join(' ')
  const prices = shop.prices.filter((price) => price.goodsSn === goodsSn)
  return {
    ...goods,
    comName: shop.company.comName,
    goodsName: goods.name,
    barCode: sku?.skuBarCode || goods.barCode,
    color: sku?.colorName ?? names('colorName'),
    size: sku?.sizeName ?? names('sizeName'),
    retailPriceArea: retailPrice(prices, sku, Number(storeId)) ?? goods.retailPriceArea,
    blandName: nameIn(shop.brands, goods.blandId),
    seasonName: nameIn(shop.seasons, goods.seasonId),
    materialName: nameIn(shop.materials, goods.materialId),
    styleName: nameIn(shop.styles, goods.styleId),
    categoryName: nameIn(shop.categories, goods.categoryId),
    supplierName: shop.suppliers.find(({ id }) => id === goods.supplierId)?.supplierName,
    ...Object.fromEntries(attributes.map(({ columnName, valueOf }) => [columnName, valueOf(goods)])),
    weChatShopURL: `https://shop.example/${shop.company.id}/${goodsSn}`,
    ...Object.fromEntries(prices.map(({ memberCategoryId, price }) => [`clientItemPrice_${memberCategoryId}`, price]))
  }
}
type Data = ReturnType<typeof dataOf>

/** Sizes in mm. */
interface Label {
  width: number
  height: number
  gap: number
  isMarked: boolean
  drawing: (data: Data) => string[]
}

const command = (name: string, ...values: (string | number)[]) =>
  `${name} ${values.map((value) => JSON.stringify(value)).join()}`
const block = (
  x: number,
  y: number,
  width: number,
  height: number,
  value: string,
  { font = 24, scale = 1, align = 1, rotation = 0, space = 0 } = {}
) => command('BLOCK', x, y, width, height, `TSS${font}.BF2`, rotation, scale, scale, space, align, value)
const barcode = (
  x: number,
  y: number,
  height: number,
  type: string,
  isReadable: boolean,
  code: string,
  { rotation = 0, bar = 2 } = {}
) =>
  command(
    'BARCODE',
    x,
    y,
    type === 'EAN13' && /^\d{13}$/.test(code) ? 'EAN13' : '128',
    height,
    isReadable ? 1 : 0,
    rotation,
    bar,
    bar,
    code
  )

const ALIGN: Record<string, number> = { left: 1, center: 2, right: 3 }
const SIZES: Record<string, [number, number]> = { normal: [40, 30], cloth: [40, 50] }
const PREFIX: Record<string, string> = { price: '售价 ￥', goodsSn: '货号 ', blandName: '品牌 ', materialName: '材质 ' }

interface Basic {
  printObj: {
    labelType: string
    width: number
    height: number
    gap: number
    paperType: string
    barCodeType: string
    textAlign: string
  }
  checkColumns: string[]
}
/** The chosen fields one below the other, colour and size in one line, the bar code last. */
function basicLabel({ printObj, checkColumns }: Basic): Label {
  const [width, height] = SIZES[printObj.labelType] ?? [Number(printObj.width), Number(printObj.height)]
  const has = (column: string) => checkColumns.includes(column)
  return {
    width,
    height,
    gap: Number(printObj.gap),
    isMarked: printObj.paperType === 'BLINE',
    drawing(data) {
      const inner = width * DOTS - 24
      const valueOf = (column: string) =>
        (PREFIX[column] ?? '') + String((column === 'price' ? data.retailPriceArea : data[column]) ?? '')
      const rows = checkColumns.filter((column) => !['barCode', 'color', 'size'].includes(column)).map(valueOf)
      const sku = [has('color') && data.color, has('size') && data.size].filter(Boolean).join(' / ')
      if (sku) rows.splice(1, 0, sku)
      const bottom = height * DOTS - (has('barCode') ? 84 : 8)
      const space = Math.min(32, (bottom - 10) / rows.length)
      const font = space < 26 ? 16 : 24
      const texts = rows.map((row, index) =>
        block(12, Math.round(10 + index * space), inner, font, row, { font, align: ALIGN[printObj.textAlign] })
      )
      return has('barCode')
        ? [...texts, barcode(12, bottom + 4, 48, printObj.barCodeType, true, String(data.barCode))]
        : texts
    }
  }
}

const numberIn = (text = '') => Number(/\d+$/.exec(text)?.[0] ?? 0)

/** The printer turns about the corner where it begins, the designer about the middle, except for bar codes. */
function corner({ x, y, width, height }: LabelElement, rotation: number, below = 0): [number, number] {
  const [sin, cos] = { 0: [0, 1], 90: [1, 0], 180: [0, -1], 270: [-1, 0] }[rotation] ?? [0, 1]
  const up = height / 2 - below
  const left = x + width / 2 - (width / 2) * cos! + up * sin!
  const top = y + height / 2 - (width / 2) * sin! - up * cos!
  return [Math.round(left * DOTS), Math.round(top * DOTS)]
}

/** A bar code of so many bars fills its width when the thinnest bar has one dot, two dots, and so on. */
const BARS = { CODE128: 123, EAN13: 95 }
const thinnestBar = ({ width, codeType = 'CODE128' }: LabelElement) =>
  Math.max(Math.floor((width * DOTS + 4) / BARS[codeType]), 1)

function drawElement(element: LabelElement, data: Data) {
  const { labelName, param, content = '', paramList, width, height } = element
  const rotation = numberIn(element.rotation)
  const value = param ? String(data[param.trim()] ?? '') : content
  const [x, y] = corner(element, rotation)
  switch (labelName) {
    case 'barcode': {
      const isReadable = element.readabel !== 'DISABLE'
      const bars = { rotation, bar: thinnestBar(element) }
      return barcode(element.x * DOTS, element.y * DOTS, height * DOTS, element.codeType!, isReadable, value, bars)
    }
    case 'qrcode':
      return command('QRCODE', x, y, 'Q', numberIn(element.cellWidth), 'A', rotation, value)
    case 'image':
      return command('PUTBMP', x, y, element.src ?? '', width * DOTS, height * DOTS, rotation)
    case 'text': {
      const items = paramList?.length ? paramList : param ? [element] : []
      const texts = items.map(
        (item) => `${item.param_pre ?? ''}${data[item.param!.trim()] ?? ''}${item.param_suffix ?? ''}`
      )
      const font = element.font === 'SIMPLIFIED_CHINESE_16' ? 16 : 24
      const scale = numberIn(element.xMultiplication) || 1
      // Lines are half as far apart as they are high; a quarter of it stands above the first.
      const space = (font * scale) / 2
      const [left, top] = corner(element, rotation, space / 2 / DOTS)
      return block(left, top, width * DOTS, height * DOTS, texts.join('') || content, {
        font,
        scale,
        space,
        align: ALIGN[element.paperAlign?.toLowerCase() ?? ''],
        rotation
      })
    }
  }
}

const customLabel = ({ document, content }: LabelLayout): Label => ({
  ...document,
  gap: document.paperType === 'bline' ? document.bLine : document.gap,
  isMarked: document.paperType === 'bline',
  drawing: (data) => content.map((element) => drawElement(element, data))
})

/** Nothing but a code that a phone can read. */
const QRCODE_LABEL: Label = {
  width: 40,
  height: 30,
  gap: 3,
  isMarked: false,
  drawing: (data) => [
    command('QRCODE', 70, 10, 'Q', 6, 'A', 0, String(data.weChatShopURL)),
    block(8, 208, 304, 24, String(data.goodsSn), { align: ALIGN.center })
  ]
}

function labelOf(shop: Shop, user: User, orderType: number): Label {
  if (orderType === 401) return QRCODE_LABEL
  const { orderType: kind, jsonContent } = labelTemplateInUse(shop, user)
  return kind === CUSTOM_LABEL ? customLabel(JSON.parse(jsonContent)) : basicLabel(JSON.parse(jsonContent))
}

/** Labels in the language of label printers. */
export function renderLabels(shop: Shop, user: User, { orderType, goodsInfos, storeId }: LabelPrintRequest) {
  const { width, height, gap, isMarked, drawing } = labelOf(shop, user, Number(orderType))
  const wanted = goodsInfos.filter(({ times }) => Number(times) > 0)
  if (!wanted.length) refuse('请选择打印份数')
  return [
    `SIZE ${width} mm,${height} mm`,
    `${isMarked ? 'BLINE' : 'GAP'} ${gap} mm,0 mm`,
    'DIRECTION 1',
    ...wanted.flatMap((entry) => ['CLS', ...drawing(dataOf(shop, entry, storeId)), `PRINT 1,${Number(entry.times)}`])
  ].join('\r\n')
}
