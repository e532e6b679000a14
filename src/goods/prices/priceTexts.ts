import type { MultiPriceRow } from '@/api/goods'
import { isGiven, moneyText, type Amount } from '@/core/base/money'
import { isSet } from '@/core/trade/priceRows'
import { fillCustomPriceMap, getGoodsCustomPrice, getSkuCustomPrice } from '@/core/trade/priceTypes'

export const NONE = '-'
export const UNSET = '未设置'

/** Two decimals, or a dash for what is no price. */
export const formatPriceText = (value: unknown) =>
  isSet(value) && Number.isFinite(Number(value)) ? moneyText(value as Amount) : NONE

/** Prices that every style has; one that is missing is 0. */
const OF_EVERY_STYLE = ['retailPriceArea', 'retailPriceFactory', 'tradePrice', 'factoryPrice'] as const
/** Prices that have been set for the shop or the customers' category, or not. */
const IF_SET = ['storePrice', 'clientItemPrice'] as const
const among = <Field extends string>(fields: readonly Field[], prop: string) => fields.find((field) => field === prop)

/** The price of a type of the company's own: a SKU's counts before that of its style. */
function customPrice(row: MultiPriceRow, type: string, isSku: boolean) {
  const own = isSku ? getSkuCustomPrice({ ...row, customPriceList: null }, type) : undefined
  if (isSet(own)) return own
  const ofStyle: Record<string, unknown> = {}
  fillCustomPriceMap(ofStyle, row.customPriceList)
  return ofStyle[type] ?? getGoodsCustomPrice(row, type)
}

/** What stands in the cell of a price; the columns of the company's own types are named by their ids. */
export function priceText(row: MultiPriceRow, prop: string, of: { isSku: boolean; clientCategory: unknown }) {
  const fixed = among(OF_EVERY_STYLE, prop)
  if (fixed) return isGiven(row[fixed]) ? formatPriceText(row[fixed]) : '0.00'
  const settable = among(IF_SET, prop)
  if (!settable) return formatPriceText(customPrice(row, prop, of.isSku))
  if (settable === 'clientItemPrice' && !isGiven(of.clientCategory)) return NONE
  return isGiven(row[settable]) ? formatPriceText(row[settable]) : UNSET
}
