import { fromJson } from '@/core/base/text'
import { Constants } from '@/core/base/constants'
import { parseLayout, readLayout } from './canvas'
import type { LabelLayout } from './template'

/** What printing has to know of the label template in use, the basic one or one of the company's own. */
export interface TemplateInUse {
  isCustom: boolean
  /** How many labels are printed of each piece unless told otherwise. */
  copies: { times?: number | string; printAsCurrentNum?: boolean }
  hasRetailPrice: boolean
  /** Which price the basic template prints. */
  price?: string
}

interface BasicText {
  printObj?: TemplateInUse['copies'] & { barCodePrice?: string }
  checkColumns?: string[]
}

/** None where the text of one of the company's own can't be read. Of the basic one the text only tells what differs. */
export function readTemplateInUse(orderType: unknown, jsonContent: unknown): TemplateInUse | undefined {
  if (orderType === Constants.PrintType.printLabelForCustom) {
    const layout = parseLayout(jsonContent)
    return layout && { isCustom: true, copies: layout.printObj ?? {}, hasRetailPrice: showsRetailPrice(layout) }
  }
  const { printObj, checkColumns } = fromJson<BasicText>(jsonContent) ?? {}
  return {
    isCustom: false,
    copies: printObj ?? {},
    hasRetailPrice: Boolean(checkColumns?.includes('price')),
    price: printObj?.barCodePrice
  }
}
const showsRetailPrice = (layout: LabelLayout) =>
  readLayout(layout).some(({ paramList }) => paramList?.some(({ param }) => param === 'retailPriceArea'))

export function defaultCopies({ times, printAsCurrentNum }: TemplateInUse['copies'], stock?: number | null) {
  return printAsCurrentNum ? Math.max(Number(stock ?? 0), 0) : Number(times) || 1
}

/** Why labels by this template can't carry the prices of a shop. */
export function storePriceFault({ isCustom, hasRetailPrice, price }: TemplateInUse) {
  if (isCustom) return hasRetailPrice ? undefined : '当前打印模板未设置"零售价"字段。'
  if (!hasRetailPrice) return '当前模板未设置售价。'
  return price === 'tradePrice' ? '当前模板售价为批发价。' : undefined
}
/** Whether the shop that was chosen last is chosen again. */
export const takesStorePrices = ({ isCustom, hasRetailPrice, price }: TemplateInUse) =>
  hasRetailPrice && (isCustom || price === 'retailPrice')
