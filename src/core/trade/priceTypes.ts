import { isSameId, type MaybeId } from '@/core/base/ids'
import { isGiven } from '@/core/base/money'
import { type CustomPrice, isSet, type Price, type PriceRow } from './priceRows'
import type { Id } from './types'

/*
 * The company's price types (member price levels) and what goods cost under them: a price type's price stands in a
 * price row under the type's id, or in one of the row's lists.
 */

export interface PriceType {
  id: Id
  name: string
  /** 0: one of the company's own, the only kind that members are given. */
  type?: number
  /** 1 or empty while it is in use. */
  status?: number | '' | null
}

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
  return list.filter((type) => isGiven(type?.id))
}

export const buildPriceTypeQuery = <T extends object>(extra?: T) => ({ typeList: [0], status: 1 as const, ...extra })

export const isPriceTypeEnabled = (type?: PriceType | null) =>
  Boolean(type) && (!isGiven(type?.status) || type?.status === 1)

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
    .filter((type) => isNamed(type) && type.type === 0 && isPriceTypeEnabled(type))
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

/** Which of their own prices members pay in this company. */
export interface MemberPriceSettings {
  /** The price for their category. Wins over the next. */
  isClientItemPriceEnabled: boolean
  /** The price of the price type that they were given. */
  isClientApplyPriceEnabled: boolean
}

/** What this member pays by the rows of the goods and of the SKU; null when the member has no price of their own. */
export function resolveClientPrice(
  { isClientItemPriceEnabled, isClientApplyPriceEnabled }: MemberPriceSettings,
  client: { id?: MaybeId; priceTypeId?: MaybeId } | null | undefined,
  { goodsRow, skuRow }: { goodsRow?: PriceRow | null; skuRow?: PriceRow | null }
): NonNullable<Price> | null {
  if (!isGiven(client?.id)) return null
  const ownPrices = Number(skuRow?.enableSkuPrice) === 1 ? skuRow : undefined
  const row = { ...goodsRow, ...ownPrices }
  if (isClientItemPriceEnabled) return firstSet(ownPrices && row.skuClientItemPrice, row.clientItemPrice) ?? null

  const type = client?.priceTypeId
  if (!isClientApplyPriceEnabled || !isGiven(type)) return null
  return firstSet(ownPrices && skuPrice(row, type), goodsPrice(row, type)) ?? null
}
