import { isSameId, type MaybeId } from '@/core/base/ids'
import { isGiven } from '@/core/base/money'
import type { Id } from './types'

/*
 * The company's price types (member price levels) and what goods cost under them. Price rows come from the backend,
 * one for goods or for a SKU; a price type's price stands in a row under the type's id, or in one of its lists.
 */

/** Returned as it was found, never converted. */
export type Price = number | string | null | undefined

export interface PriceType {
  id: Id
  name: string
  /** 0: one of the company's own, the only kind that members are given. */
  type?: number
  /** 1 or empty while it is in use. */
  status?: number | string | null
}

export interface CustomPrice {
  /** The price type. */
  clientItemId?: MaybeId
  id?: MaybeId
  colorId?: MaybeId
  sizeId?: MaybeId
  price?: Price
}

/** Besides these, a row holds prices under "<type id>", a SKU's own also under "<type id>-customPrice". */
export interface PriceRow {
  goodsSn?: MaybeId
  colorId?: MaybeId
  sizeId?: MaybeId
  /** The member it was worked out for. */
  clientId?: MaybeId
  /** Prices for the member's category. */
  clientItemPrice?: Price
  skuClientItemPrice?: Price
  customPriceList?: CustomPrice[] | null
  skuCustomPriceList?: CustomPrice[] | null
  /** The SKU has prices of its own. */
  enableSkuPrice?: boolean | number | string | null
}

/** The company's settings, as the backend lists them. */
export type Configs = readonly { configKey: string; configValue?: unknown }[] | null | undefined
type Rows = readonly PriceRow[] | null | undefined

/** Tables of prices have words for none. */
export const isSet = (price: unknown) => isGiven(price) && price !== '-' && price !== '未设置'
const firstSet = (...prices: Price[]) => prices.find(isSet)
const sameIfBoth = (a: MaybeId, b: MaybeId) => (a ?? null) === null || (b ?? null) === null || isSameId(a, b)

const inField = (row: PriceRow, field: string) => (row as Record<string, Price>)[field]
const inList = (list: PriceRow['customPriceList'], type: Id, { colorId, sizeId }: PriceRow = {}) =>
  list?.find(
    (entry) =>
      isSameId(entry.clientItemId, type) &&
      sameIfBoth(entry.colorId, colorId) &&
      sameIfBoth(entry.sizeId, sizeId) &&
      isSet(entry.price)
  )?.price

const skuPrice = (row: PriceRow, type: Id) =>
  firstSet(inField(row, `${type}-customPrice`), inField(row, `${type}`), inList(row.skuCustomPriceList, type, row))
const goodsPrice = (row: PriceRow, type: Id) => firstSet(inList(row.customPriceList, type), inField(row, `${type}`))

interface PriceTypeReply {
  statusCode: number
  object?: PriceType[] | { rows?: PriceType[]; list?: PriceType[] } | null
}
export function normalizePriceTypeList(reply?: PriceTypeReply | null): PriceType[] {
  if (reply?.statusCode !== 1 || !reply.object) return []
  const { object } = reply
  const list = Array.isArray(object) ? object : (object.rows ?? object.list ?? [])
  return list.filter(({ id }) => isGiven(id))
}

export const buildPriceTypeQuery = <T extends object>(extra?: T) => ({ typeList: [0], status: 1 as const, ...extra })

const isOn = (configs: Configs, key: string) =>
  Number(configs?.find(({ configKey }) => configKey === key)?.configValue) === 1
/** Members pay the price for their category. Wins over the next. */
export const isClientItemPriceEnabled = (configs: Configs) => isOn(configs, 'clientItemPriceStatus')
/** Members pay the price of the price type that they were given. */
export const isClientApplyPriceEnabled = (configs: Configs) => isOn(configs, 'clientApplyPriceStatus')

export const isPriceTypeEnabled = (type?: PriceType | null) =>
  Boolean(type) && (!isGiven(type?.status) || Number(type?.status) === 1)

const isNamed = ({ id, name }: PriceType) => isGiven(id) && Boolean(name)

/** Columns for tables that show each price type. */
export const toCustomPriceColumns = (types: readonly PriceType[]) =>
  types.filter(isNamed).map(({ id, name }) => ({
    id,
    label: name,
    prop: String(id),
    fieldKey: String(id),
    span: 2,
    align: 'center' as const,
    isCustomPrice: true
  }))

/** Puts the prices into the record that a table row shows, each under its price type's id. */
export function fillCustomPriceMap(target: Record<string, unknown>, prices?: readonly CustomPrice[] | null) {
  for (const { clientItemId, id, price } of prices ?? []) {
    const key = isGiven(clientItemId) ? clientItemId : id
    if (isGiven(key) && isSet(price)) target[String(key)] = price
  }
}

/** For display: "" when there is none. What is charged looks into the lists first: see resolveClientPrice. */
export function getGoodsCustomPrice(row: PriceRow | null | undefined, type: MaybeId) {
  if (!row || !isGiven(type)) return ''
  return firstSet(inField(row, `${type}`), inList(row.customPriceList, type)) ?? ''
}
export function getSkuCustomPrice(row: PriceRow | null | undefined, type: MaybeId) {
  if (!row || !isGiven(type)) return ''
  return (
    firstSet(inField(row, `${type}`), inList(row.skuCustomPriceList, type, row), inList(row.customPriceList, type)) ??
    ''
  )
}

export function findGoodsPriceRow<R extends PriceRow>(rows: readonly R[] | null | undefined, goodsSn: MaybeId) {
  const own = (rows ?? []).filter((row) => isSameId(row.goodsSn, goodsSn))
  return own.find(({ customPriceList }) => customPriceList?.length) ?? own[0] ?? null
}

/** The SKU's row, else one of its colour, else the only one of its goods. */
export function findSkuPriceRow<R extends PriceRow>(
  rows: readonly R[] | null | undefined,
  goodsSn: MaybeId,
  colorId?: MaybeId,
  sizeId?: MaybeId
) {
  if (!isGiven(goodsSn)) return null
  const own = (rows ?? []).filter((row) => isSameId(row.goodsSn, goodsSn))
  const ofColor = isGiven(colorId) ? own.filter((row) => isSameId(row.colorId, colorId)) : []
  const exact = isGiven(sizeId) ? ofColor.find((row) => isSameId(row.sizeId, sizeId)) : undefined
  return exact ?? ofColor[0] ?? (own.length === 1 ? own[0]! : null)
}

/** What the register offers to choose from: every price type of the company's own, with its price for this SKU. */
export function buildPriceTypeOptions(wanted: {
  priceTypeList: readonly PriceType[]
  goodsPriceObject?: PriceRow | null
  skuPriceObject?: PriceRow | null
  clientPriceTypeId?: MaybeId
}) {
  const { priceTypeList, skuPriceObject, clientPriceTypeId } = wanted
  const goodsRow = wanted.goodsPriceObject ?? skuPriceObject
  return priceTypeList
    .filter((type) => isNamed(type) && String(type.type) === '0' && isPriceTypeEnabled(type))
    .map(({ id, name }) => {
      const price = (skuPriceObject && skuPrice(skuPriceObject, id)) ?? (goodsRow && goodsPrice(goodsRow, id))
      return {
        id,
        name,
        price,
        hasPrice: price !== undefined && price !== null,
        isApplyPrice: isGiven(clientPriceTypeId) && isSameId(clientPriceTypeId, id)
      }
    })
}

/** What this member pays for the goods or the SKU; null when the member has no price of their own. */
export function resolveClientPrice(wanted: {
  companyConfigList: Configs
  client?: { id?: MaybeId; priceTypeId?: MaybeId } | null
  goodsPriceList: Rows
  goodsSkuPriceList: Rows
  goodsSn: MaybeId
  colorId?: MaybeId
  sizeId?: MaybeId
  skuPriceEnabled?: boolean
  clientId?: MaybeId
}): NonNullable<Price> | null {
  const { companyConfigList, client, goodsSkuPriceList, goodsSn, colorId, sizeId, clientId } = wanted
  const byCategory = isClientItemPriceEnabled(companyConfigList)
  if (!isGiven(client?.id) || !(byCategory || isClientApplyPriceEnabled(companyConfigList))) return null

  // Colour or size 0 stands for goods without any: they have no SKU prices.
  const isSku = [colorId, sizeId].every((id) => isGiven(id) && !isSameId(id, 0))
  const skuRow =
    isSku && wanted.skuPriceEnabled
      ? (goodsSkuPriceList?.find(
          (row) =>
            isSameId(row.goodsSn, goodsSn) &&
            isSameId(row.colorId, colorId) &&
            isSameId(row.sizeId, sizeId) &&
            (!isGiven(clientId) || Number(row.clientId) === Number(clientId))
        ) ?? findSkuPriceRow(goodsSkuPriceList, goodsSn, colorId, sizeId))
      : null
  const ownPrices = Number(skuRow?.enableSkuPrice) === 1 ? skuRow : null
  const row: PriceRow = { ...findGoodsPriceRow(wanted.goodsPriceList, goodsSn), ...ownPrices }

  const type = client?.priceTypeId
  if (byCategory) return firstSet(ownPrices && row.skuClientItemPrice, row.clientItemPrice) ?? null
  if (!isGiven(type)) return null
  return firstSet(ownPrices && skuPrice(row, type), goodsPrice(row, type)) ?? null
}
